/*
 * Gives tests a market they fill themselves. Market builds on Desk, but drops the instruments
 * listed there and puts its own functions in place of six of the root's methods; these write their
 * calls to the log that Desk keeps. Tests fill the storage through the market, give its root to a
 * screen, pass that screen events with the separate function at the end, and then read the log.
 */
import type { Root } from "#/app/kit/root";
import { type ClOperType, eSubscribed, TInstrumentTradeState } from "#/core/enums";
import { type AppEvent, appEvent } from "#/core/events";
import type { InstrumentId, OperId } from "#/core/ids";
import { TrRec_CatInstrDict, TrRec_CatInstrLink, TrRec_CurDict3 } from "#/protocol/messages/records";
import type { TCurrency } from "#/protocol/model/currency";
import { Desk } from "./testing";

const ASKS = [
  "makeDeal",
  "showInstrumentInfo",
  "removeInstrument",
  "subscribeQuote",
  "unsubscribeQuote",
  "applyQuotesOrder",
] as const satisfies readonly (keyof Root)[];

/** A broker with the instruments that the test lists, and a root that notes what the screens ask of it. */
export class Market extends Desk {
  constructor(login = "anna") {
    super();
    // Desk's constructor has already listed EURUSD and XAUUSD; without this they would stand among
    // the test's own instruments.
    this.kernel.storage.clearCurrencies();
    this.logIn(login);
  }

  logIn(user: string): void {
    Object.assign(this.kernel.login, { user });
  }

  /**
   * Reading props builds a new root, so the noted asks exist on this object alone; a screen given
   * props.root would not have them.
   */
  readonly root: Root = Object.assign(
    this.props.root,
    Object.fromEntries(
      ASKS.map((name) => [
        name,
        (...about: number[]) => {
          // The name and its numbers make one line: makeDeal(3, 1) is logged as "makeDeal 3 1".
          this.log.push([name, ...about].join(" "));
          return 1 as OperId;
        },
      ]),
    ),
  );

  /** With quotes unless told otherwise. */
  add(id: number, name: string, { used = true, fullname = "", categories = [] as number[] } = {}): TCurrency {
    const { storage } = this.kernel;
    const IdCurrency = id as InstrumentId;
    storage.addCurrency(
      new TrRec_CurDict3({ IdCurrency, Name: name, FullName: fullname, DecDigCount_: 5, SmallDigCount: 1 }),
    );
    for (const CategoryId of categories) {
      storage.addCatInstrLink(new TrRec_CatInstrLink({ ObjId: IdCurrency, CategoryId }));
    }
    const currency = storage.getCurrency(IdCurrency);
    currency.tradeState = TInstrumentTradeState.itsTradeSessionStarted;
    if (used) currency.subscrState = eSubscribed;
    return currency;
  }

  category(Id: number, Name: string, ParentId = 0): void {
    this.kernel.storage.addCatInstr(new TrRec_CatInstrDict({ Id, ParentId, Name }));
  }
}

/** Raises an event as the engine does: it goes on when the screen is done. */
export async function tell(
  screen: { onProcess(event: AppEvent): boolean | Promise<boolean> },
  code: ClOperType,
  values: Partial<AppEvent> = {},
): Promise<void> {
  // A claimed event rejects the promise, so tell must be awaited for the test to fail.
  if (await screen.onProcess(appEvent(code, values))) throw new Error("These screens claim no event");
}
