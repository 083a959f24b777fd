/*
 * Holds the state and rules of the demo account form. When first shown it reads the saved personal
 * data and the broker's offer side by side, and only then lets the fields appear. Input then
 * arrives through change, depositChange and onCommand, which update the fields and redraw. Account
 * type, leverage and currency depend on each other: a type narrows the leverages, and a currency
 * brings its own deposit. Finally registerDemo validates, sends the request and saves the personal
 * data for the next time.
 */
import { typedNumber } from "#/app/kit/inputs/typedNumber";
import type { FormProps } from "#/app/kit/root";
import { Screen } from "#/app/kit/Screen";
import { REG_SETTINGS_COMMON } from "#/connection/settings/names";
import {
  checkTextField,
  isEmailEditValid,
  isStringEditLimited,
  isStringEditValid,
  isTextValid,
  isVolumeFieldValid,
} from "#/core/checks";
import { type Country, loadCountries } from "#/core/countries";
import { messageBox } from "#/core/dialogs";
import { DIG_VOLUME, QB_ACCTYPE_ID_NONE, TAutoAccountType } from "#/core/enums";
import { fromNumber, sprintf } from "#/core/format";
import { stringcmp } from "#/core/nulls";
import { readDecimal, readInteger, trimAll } from "#/core/numbers";
import { loadCompany } from "#/core/resources";
import { getSettingInt, getSettingValue, setSettingValue } from "#/core/settings";
import { loadString } from "#/core/strings";
import { plainText } from "#/core/typedText";
import { type TAccountTypeInfo, TTTradeInfo } from "#/trading/accountTypes";

export const fieldLimit = 20;
export const fieldLimitEmail = 40;
export const fieldLimitPhone = 60;

/**
 * The steps offered in the menu, before takeType cuts them to the range of the account type. A
 * type that allows 10 to 100 leaves 10, 20, 25, 33, 50 and 100.
 */
const LEVERAGES = [1, 2, 10, 20, 25, 33, 50, 100, 200, 300, 400];
const USUAL_LEVERAGE = 100;
/**
 * Is used when no deposit is saved, and by takeValuta when the id is not among the offered
 * currencies.
 */
const USUAL_DEPOSIT = 10000;
/**
 * Lies below 0 because validate takes any id from 0 up as a chosen currency.
 */
const NO_CURRENCY = -1;

/** A balance currency that the broker offers. */
export interface Valuta {
  readonly id: number;
  readonly label: string;
  /** The deposit that comes with it. */
  readonly amount: number;
}

/**
 * Each name is both a field of the class and the name of a setting, which lets loading and saving
 * loop over the list. Renaming one also changes where its saved value is looked up.
 */
const personal = ["firstname", "lastname", "country", "email", "phone"] as const;
type Personal = (typeof personal)[number];

export type MenuKind = "country" | "accountType" | "leverage" | "valuta";

export interface NewDemoAccountProps extends FormProps {
  showReal: () => void;
}

/** What a user gives to open a demo account, within what the broker offers. */
export class NewDemoAccount extends Screen<NewDemoAccountProps> {
  /** Typed texts would be overwritten by a late answer, so the form shows when all is read. */
  loaded = false;
  firstname = "";
  lastname = "";
  /** Two letters. */
  country = "";
  email = "";
  phone = "";
  accountType = QB_ACCTYPE_ID_NONE;
  /** n of 1:n. */
  leverage = 0;
  valuta = NO_CURRENCY;
  /**
   * The number goes into the request, while depositStr is what the field shows. The two have to
   * change together, as setDeposit and depositChange do.
   */
  deposit = 0;
  depositStr = "";

  readonly countries: readonly Country[] = loadCountries();
  accountTypes: readonly TAccountTypeInfo[] = [];
  leverages: readonly number[] = [];
  valutas: readonly Valuta[] = [];
  menu: MenuKind | undefined;
  /** The name whose last change held a letter that names may not have. */
  refused: Personal | undefined;

  private readonly types = new TTTradeInfo();
  /**
   * Keeps the promise of the first load as a sign that loading has begun.
   */
  private loading: Promise<void> | undefined;
  private sending = false;

  /**
   * A repeated call starts no second load, which would overwrite what the user has typed since.
   */
  override shown(): void {
    this.loading ??= this.load();
  }

  private async load(): Promise<void> {
    try {
      await Promise.all([this.loadPersonal(), this.loadOffer()]);
    } catch {
      // Without the broker's offer nothing can be chosen, and the check of the form says what is missing.
    }
    this.loaded = true;
    this.redraw();
  }

  private async loadPersonal(): Promise<void> {
    // The names are read one after another; a setting that is not there leaves the field empty.
    for (const name of personal) this[name] = await getSettingValue(REG_SETTINGS_COMMON, name, "");
  }

  private async loadOffer(): Promise<void> {
    const { kernel } = this.owner.root;
    const tag = kernel.getLocale(kernel.getLanguage()).languageTag;
    const valutas = readValutas(await loadCompany("bal_currency_list_demo", tag));
    const offered = readIds(await loadCompany("new_acc_types_demo", tag));
    const setting = (name: string, otherwise: number) => getSettingInt(REG_SETTINGS_COMMON, name, otherwise);

    // Keeps the types that the program knows and the broker offers, in the program's order. An
    // offered id without a known type is dropped.
    this.accountTypes = this.types.accountTypeInfo_Demo.filter((type) => offered.has(type.id));
    const firstType = this.accountTypes[0]?.id ?? QB_ACCTYPE_ID_NONE;
    // A result of 0 counts as no choice here, because of ||, and gives way to the first offered
    // type.
    const type = (await setting("accountType", QB_ACCTYPE_ID_NONE)) || firstType;
    // Has to be set before takeType, which compares it with the range of the type and may replace
    // it.
    this.leverage = await setting("leverage", USUAL_LEVERAGE);
    this.takeType(type);

    // Falls back to the first currency in the broker's own order. This must be read before the
    // next line, where sort reorders the same array in place.
    this.valuta = await setting("valuta", valutas[0]?.id ?? NO_CURRENCY);
    this.valutas = valutas.sort((a, b) => stringcmp(a.label, b.label));
    // The currency was assigned directly and not through takeValuta, so a saved deposit is not
    // replaced by the currency's amount.
    this.setDeposit(await setting("deposit", USUAL_DEPOSIT));
  }

  /** A leverage that the type does not allow gives way to the type's own. */
  private takeType(id: number): void {
    // For a type that allows 1 to 50, a current leverage of 100 is out of range and becomes
    // leverage_def, while 25 stays.
    const type = this.types.AccountTypeInfoFindByID(TAutoAccountType.aatDemo, id);
    const allowed = (leverage: number) => leverage >= type.leverage_min && leverage <= type.leverage_max;
    this.accountType = id;
    this.leverages = LEVERAGES.filter(allowed);
    if (!allowed(this.leverage)) this.leverage = type.leverage_def;
  }

  private setDeposit(amount: number): void {
    this.deposit = amount;
    this.depositStr = String(amount);
  }

  get countryName(): string {
    return this.countries.find(({ code }) => code === this.country)?.name ?? "";
  }

  get accountTypeName(): string {
    return this.accountTypes.find(({ id }) => id === this.accountType)?.name ?? "";
  }

  /**
   * Only a leverage from the narrowed list has a label; for another value the picker shows an
   * empty text.
   */
  get leverageName(): string {
    return this.leverages.includes(this.leverage) ? leverageLabel(this.leverage) : "";
  }

  get valutaName(): string {
    return this.valutas.find(({ id }) => id === this.valuta)?.label ?? "";
  }

  /**
   * Only the two names are checked for their characters; country, email and phone are stored as
   * they come and left to validate. A name that does not fit keeps its former value, unless the
   * text is still being composed.
   */
  change(field: Personal, typed: string, composing = false): void {
    const text = plainText(typed);
    const isName = field === "firstname" || field === "lastname";
    const fits = !isName || checkTextField(text);
    if (fits || composing) this[field] = text;
    this.refused = fits ? undefined : field;
    this.redraw();
  }

  depositChange(text: string): void {
    this.deposit = Number(typedNumber(text, DIG_VOLUME));
    // The text is kept as typed, so that the field does not rewrite a half-finished number under
    // the cursor.
    this.depositStr = text;
    this.redraw();
  }

  openMenu(menu: MenuKind): void {
    this.menu = menu;
    this.redraw();
  }

  /** The chosen row of the open menu: a country's place in the list, otherwise the value itself. -1 leaves all as it is. */
  onCommand(command: number): void {
    // The kind is read before the menu is closed, since the command has a different meaning for
    // each kind.
    const { menu } = this;
    this.menu = undefined;
    // 0 has to pass, as it is the place of the first country.
    if (command >= 0) {
      if (menu === "country") this.country = this.countries[command].code;
      if (menu === "accountType") this.takeType(command);
      if (menu === "leverage") this.leverage = command;
      if (menu === "valuta") this.takeValuta(command);
    }
    this.redraw();
  }

  /**
   * Replaces the deposit, even one the user has typed, by the amount that belongs to the currency.
   */
  private takeValuta(id: number): void {
    const amount = this.valutas.find((valuta) => valuta.id === id)?.amount ?? USUAL_DEPOSIT;
    this.valuta = id;
    this.setDeposit(amount);
  }

  /** Shows the first fault. */
  validate(): boolean {
    // The chain ends at the first false, so no later check runs and the order follows the form
    // from the names downwards, with the picked values last. The phone is checked for length only.
    // The deposit is tested twice: its text for being filled in, its number for being a valid
    // volume.
    return (
      isStringEditValid(trimAll(this.firstname), "IDS_FIRSTNAME_FIELD") &&
      isTextValid(this.firstname, "IDS_FIRSTNAME_FIELD") &&
      isStringEditLimited(this.firstname, "IDS_FIRSTNAME_FIELD", fieldLimit) &&
      isStringEditValid(this.lastname, "IDS_LASTNAME_FIELD") &&
      isTextValid(this.lastname, "IDS_LASTNAME_FIELD") &&
      isStringEditLimited(this.lastname, "IDS_LASTNAME_FIELD", fieldLimit) &&
      isStringEditValid(this.country, "IDS_COUNTRY_FIELD") &&
      isEmailEditValid(this.email, "IDS_EMAIL_FIELD") &&
      isStringEditLimited(this.email, "IDS_EMAIL_FIELD", fieldLimitEmail) &&
      isStringEditLimited(this.phone, "IDS_PHONE_NUMBER_FIELD", fieldLimitPhone) &&
      isStringEditValid(this.depositStr, "IDS_DEPOSIT_FIELD") &&
      isVolumeFieldValid(String(this.deposit), "IDS_DEPOSIT_FIELD") &&
      isChosen(this.accountType !== QB_ACCTYPE_ID_NONE, "IDS_ACCOUNT_TYPE_FIELD") &&
      isChosen(this.leverage > 0, "IDS_LEVERAGE_FIELD") &&
      isChosen(this.valuta >= 0, "IDS_BALANCE_CURRENCY_FIELD")
    );
  }

  async registerDemo(): Promise<void> {
    // The flag also covers the time in which the settings are being saved, so a second press sends
    // no second request.
    if (this.sending || !this.validate()) return;
    this.sending = true;
    // The request starts here but is awaited only at the end, so it does not wait for the settings
    // to be written.
    const request = this.owner.root.registerDemo({
      firstName: this.firstname,
      lastName: this.lastname,
      country: this.country,
      email: this.email,
      phone: this.phone,
      leverage: this.leverage,
      accountType: this.accountType,
      deposit: this.deposit,
      balanceCurrency: this.valuta,
    });
    // Takes a copy before the first await, so that typing during the writes does not mix old and
    // new values.
    const values = personal.map((name) => [name, this[name]] as const);
    for (const [name, text] of values) await setSettingValue(REG_SETTINGS_COMMON, name, text);
    // The flag drops on failure as well as on success, so the user can try again; a failure still
    // passes on to the caller.
    await request.finally(() => {
      this.sending = false;
    });
  }
}

export const leverageLabel = (leverage: number): string => `1:${fromNumber(leverage)}`;

/**
 * Hands its argument back so that it can stand in the chain of validate, and shows the message on
 * the way when nothing was chosen.
 */
function isChosen(chosen: boolean, key: string): boolean {
  if (!chosen) messageBox(sprintf(loadString("IDS_FIELD_IS_EMPTY"), loadString(key)));
  return chosen;
}

/** Items "id;label;deposit" joined by "|"; what has another form is no offer. */
function readValutas(text: string): Valuta[] {
  // From "1;USD;5000|2;EUR" comes one currency, with id 1, label USD and amount 5000, as the
  // second item has only two fields. An empty text gives an empty list in the same way.
  return text
    .split("|")
    .map((item) => item.split(";"))
    .filter((fields) => fields.length === 3)
    .map(([id, label, amount]) => ({ id: readInteger(id), label, amount: readDecimal(amount) }));
}

/**
 * Splitting an empty text gives one empty item, so without the filter an empty offer would not
 * become an empty set. "3,,7" gives 3 and 7.
 */
const readIds = (text: string): Set<number> =>
  new Set(
    text
      .split(",")
      .filter((id) => id !== "")
      .map(readInteger),
  );
