/*
 * Turns the account record in the kernel's storage into label and value pairs for the account
 * page. Nothing is copied: `head` and `rows` read the storage anew at each access, so an event or
 * a change of tab needs only a redraw. A logon asks the server for the account, and eAccountInfo
 * redraws once the record is there. Labels stay string ids, which the view turns into words.
 */
import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { FormProps } from "#/app/kit/root";
import { loadCountries } from "#/core/countries";
import { ClOperType, QB_ACCTYPE_ID_NONE, TAutoAccountType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { fromNumber, fromVolume, toDate } from "#/core/format";
import { loadString } from "#/core/strings";
import type { TAccountInfo } from "#/protocol/model/accountInfo";
import { TTTradeInfo } from "#/trading/accountTypes";

export enum tabEnum {
  trade = 0,
  person = 1,
  contacts = 2,
}

export type Row = readonly [label: string, value: string];

/** Settings and owner of the account, as the server last told them. It claims no event. */
export class AccountProperty extends ListeningScreen<FormProps> {
  selectedIndex = tabEnum.trade;

  override onProcess({ code }: AppEvent): boolean {
    switch (code) {
      case ClOperType.eAuthorized:
        this.kernel.requestAccountInfo();
        this.redraw();
        break;
      case ClOperType.eDisconnected:
      case ClOperType.eTotalDisconnected:
        // Empties the shared record itself, so the figures from before the loss are gone for every
        // reader of the storage. The account record stays and is still shown.
        this.kernel.storage.margin.empty();
        this.redraw();
        break;
      case ClOperType.eAccountInfo:
        this.redraw();
        break;
    }
    return false;
  }

  select(tab: tabEnum): void {
    this.selectedIndex = tab;
    this.redraw();
  }

  get head(): Row[] {
    const { storage } = this.kernel;
    const { accountID, dateOpen, balanceCurrencyID, leverage } = storage.accountInfo;
    // A null leverage still reads "1:", as the prefix stands whatever fromNumber gives; a null
    // account id leaves its value empty.
    return [
      ["IDS_ACCOUNT_ID", fromNumber(accountID)],
      ["IDS_TYPE_FIELD", this.type],
      ["IDS_OPEN_DATE", toDate(dateOpen)],
      ["IDS_BALANCE_CURRENCY_FIELD", storage.getValutaName(balanceCurrencyID)],
      ["IDS_LEVERAGE", `1:${fromNumber(leverage)}`],
    ];
  }

  /** The word follows the server, the name the table of the login's kind. */
  private get type(): string {
    const { isDemo, account_type } = this.kernel.storage.accountInfo;
    const kind = loadString(isDemo ? "IDS_DEMO" : "IDS_REAL");
    if (account_type === QB_ACCTYPE_ID_NONE) return kind;
    const { aatDemo, aatReal } = TAutoAccountType;
    // With isDemo true and type 5 under a live login, the word is "Demo" but the name comes from
    // the live table: "Demo / STANDARD FLOATING".
    const table = this.kernel.isReal ? aatReal : aatDemo;
    const { id, name } = new TTTradeInfo().AccountTypeInfoFindByID(table, account_type);
    // A type that the table lacks leaves the bare word: 77 under a live login gives "Live".
    return id === QB_ACCTYPE_ID_NONE ? kind : `${kind} / ${name}`;
  }

  get rows(): Row[] {
    return sections[this.selectedIndex](this.kernel.storage.accountInfo);
  }
}

/**
 * May stand below the class because `rows` reads it only when called, after the module has run.
 * The Record type makes a new tab without a section fail to compile.
 */
const sections: Readonly<Record<tabEnum, (info: TAccountInfo) => Row[]>> = {
  [tabEnum.trade]: (info) => [
    ["IDS_MARGIN_CALL", fromNumber(info.marginCall)],
    ["IDS_SHORT_MARGIN", fromNumber(info.shortMargin)],
    ["IDS_MIN_DEAL_VOLUME", fromVolume(info.minDealVol)],
    ["IDS_MAX_DEAL_VOLUME", fromVolume(info.maxDealVol)],
  ],
  [tabEnum.person]: (info) => [
    ["IDS_TITLE_FIELD", info.title],
    ["IDS_FIRST_NAME", info.firstName],
    ["IDS_MIDDLENAME_FIELD", info.middleName],
    ["IDS_LAST_NAME", info.lastName],
    ["IDS_CITIZENSHIP", info.citizenship],
  ],
  [tabEnum.contacts]: (info) => [
    ["IDS_COUNTRY", countryName(info.country)],
    ["IDS_CITY", info.city],
    ["IDS_STATE_PROVINCE", info.state],
    ["IDS_ZIP_FIELD", info.postIndex],
    ["IDS_EMAIL_ADDRESS", info.email],
    ["IDS_RESIDENT_ADDRESS_FIELD", info.postaddress],
    ["IDS_PHONE_NUMBER_FIELD", info.phones],
  ],
};

/**
 * "IE" becomes "Ireland"; a text that matches no code, such as "Ruritania", is returned unchanged.
 */
const countryName = (country: string): string =>
  loadCountries().find(({ code }) => code === country)?.name ?? country;
