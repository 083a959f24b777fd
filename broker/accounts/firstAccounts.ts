/*
 * Creates the demo and the real login when the broker does not have them yet. Both accounts open
 * with a balance of zero and get their money as a ledger transfer dated at the opening. The demo
 * account then receives its past and a set of working orders priced from the current market, while
 * the real one stays at its deposit. The steps for the demo account depend on their order, since
 * the last needs a position left by the one before.
 */
import { TOrdDuration, TOrdSubtype, TOrdType } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { HOUR, serverSeconds } from "../market/clock";
import { pointOf, roundPrice } from "../market/instruments";
import type { Office } from "../office";
import { type Terms, termsOfStops } from "../trading/orderTerms";
import { type Account, FIRST_LOGINS, type Owner } from "./accounts";
import { writePast } from "./past";

const DOLLAR = 1;

const OWNER: Owner = {
  title: "Ms",
  firstName: "Alex",
  lastName: "Morgan",
  country: "IE",
  city: "Cork",
  state: "Munster",
  postIndex: "T12",
  address: "1 Harbour Row",
  phones: "+353 21 555 0100",
  email: "alex@harbour.example",
};

/** Gives a new broker its documented logins. The demo account has been in use for ten days. */
export function openFirstAccounts(office: Office, extraHistory: number): void {
  const { accounts, ledger } = office;
  const { demo, real } = FIRST_LOGINS;
  const terms = { currency: DOLLAR, leverage: 100, owner: OWNER, balance: 0 };
  const now = serverSeconds();
  // Accounts read back from a file are left as they are, so a restart neither deposits again nor
  // doubles the orders.
  if (!accounts.find(demo.login)) {
    const opened = now - 240 * HOUR;
    const kind = { real: false, type: 1, opened };
    const account = accounts.add(demo.login, demo.password, demo.phonePassword, { ...terms, ...kind });
    ledger.transfer(account, 100_000, "First deposit", opened);
    // Must run before `setOrders`, which takes the first open position of the account and would
    // fail on an empty list.
    writePast(office, account, extraHistory);
    setOrders(office, account);
  }
  if (!accounts.find(real.login)) {
    const opened = now - 24 * HOUR;
    const kind = { real: true, type: 2, opened };
    const account = accounts.add(real.login, real.password, real.phonePassword, { ...terms, ...kind });
    ledger.transfer(account, 5000, "First deposit", opened);
  }
}

/** One order of each kind, and a stop loss that trails. */
function setOrders({ market, orders }: Office, account: Account): void {
  const common = { duration: TOrdDuration.odGTC, lock: true, subType: TOrdSubtype.osbtFirst };
  // Reads the market once and returns a price function, so all prices of one group are measured
  // from the same bid. `points` is the base distance and `more` is added to it, both signed.
  const away = (id: number, points: number) => {
    const quoted = market.get(id as InstrumentId);
    const { instrument, bid } = quoted;
    return {
      quoted,
      price: (more = 0) => roundPrice(instrument, bid + (points + more) * pointOf(instrument)),
    };
  };

  const pound = away(7, -600);
  const main: Terms = {
    ...common,
    type: TOrdType.otPending,
    buy: true,
    limit: true,
    volume: 50_000,
    price: pound.price(),
  };
  // The distances add up from the bid, not from the rounded main price: the stop loss lies at -600
  // - 400 = -1000 points and the take profit at -600 + 900 = 300. With a bid of 1.25 and a point
  // of 0.00001 that is 1.244 for the main order, 1.24 and 1.253.
  const stops = termsOfStops(main, { stopLoss: pound.price(-400), takeProfit: pound.price(900) });
  orders.set(account, pound.quoted, [main, ...stops], true);

  const dollar = away(10, 700);
  const pair = { ...common, type: TOrdType.otOCO, volume: 30_000 };
  // Two sell orders on either side of the market: the limit 700 points above the bid, the other at
  // 700 - 1400 = -700, as far below it.
  orders.set(
    account,
    dollar.quoted,
    [
      { ...pair, buy: false, limit: true, price: dollar.price() },
      { ...pair, subType: TOrdSubtype.osbtSecond, buy: false, limit: false, price: dollar.price(-1400) },
    ],
    true,
  );

  const franc = away(9, 800);
  const activation = { ...common, type: TOrdType.otActivation };
  // The first order has no volume and only sets a price, 800 points above the bid. The second
  // carries the volume, lies at 800 + 200 = 1000 points and begins inactive.
  orders.set(
    account,
    franc.quoted,
    [
      { ...activation, buy: false, limit: true, volume: 0, price: franc.price() },
      {
        ...activation,
        subType: TOrdSubtype.osbtSecond,
        active: false,
        buy: false,
        limit: true,
        volume: 20_000,
        price: franc.price(200),
      },
    ],
    false,
  );

  // Relies on the past written earlier having left at least one position open.
  const [held] = account.positions;
  const euro = away(held.instrument, -900);
  // The stop begins 900 points under the bid, the same distance that it is told to keep while
  // trailing.
  orders.setStops(account, euro.quoted, held.deal, { stopLoss: euro.price(), trailing: 900 });
}
