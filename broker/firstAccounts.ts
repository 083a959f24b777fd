/*
 * Fills a new office with a demo and a real account, and skips a login that already exists. The
 * demo account gets a deposit, then its past deals, then its working orders. This order matters,
 * because the last step puts a stop loss on the first position that the deals left open. Past
 * times are counted back in hours from a single reading of the clock.
 */
import { TOrdDuration, TOrdSubtype, TOrdType } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { type Account, FIRST_LOGINS, type Owner } from "./accounts";
import { serverSeconds } from "./clock";
import { pointOf, roundPrice } from "./instruments";
import type { Office } from "./office";
import { type Terms, termsOfStops } from "./orderTerms";
import { EntryType } from "./results";

const HOUR = 3600;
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

/** Instrument, buy, volume, and how many hours ago it was opened and, if so, closed. */
const DEALS: readonly [number, boolean, number, number, number?][] = [
  [6, true, 100_000, 218, 190],
  [8, false, 50_000, 170, 144],
  [30, true, 50, 121, 119],
  [7, false, 80_000, 98, 74],
  [6, true, 100_000, 30],
  [8, false, 50_000, 22],
  [6, false, 40_000, 5],
  [30, true, 20, 3],
];

/** Gives a new broker its documented logins. The demo account has been in use for ten days. */
export function openFirstAccounts(office: Office): void {
  const { accounts, ledger } = office;
  const { demo, real } = FIRST_LOGINS;
  // The balance starts at 0 because the money comes in through the ledger, as a deposit with an
  // entry of its own.
  const terms = { currency: DOLLAR, leverage: 100, owner: OWNER, balance: 0 };
  const now = serverSeconds();
  // Accounts may have been kept over a restart; without this check they would get their deals and
  // orders again.
  if (!accounts.find(demo.login)) {
    const opened = now - 240 * HOUR;
    const kind = { real: false, type: 1, opened };
    const account = accounts.add(demo.login, demo.password, demo.phonePassword, { ...terms, ...kind });
    ledger.transfer(account, 100_000, "First deposit", opened);
    // The rows run in order of time, and a deal that closes does so before the next one opens. The
    // first lasts from 218 to 190 hours ago, well after the deposit at 240. Rows without a closing
    // time stay open.
    for (const [id, buy, volume, from, to] of DEALS) {
      makeDeal(office, account, id as InstrumentId, {
        buy,
        volume,
        from: now - from * HOUR,
        to: to && now - to * HOUR,
      });
    }
    setOrders(office, account);
  }
  if (!accounts.find(real.login)) {
    const opened = now - 24 * HOUR;
    const kind = { real: true, type: 2, opened };
    const account = accounts.add(real.login, real.password, real.phonePassword, { ...terms, ...kind });
    ledger.transfer(account, 5000, "First deposit", opened);
  }
}

/** A deal of the past, at the prices of its time. */
function makeDeal(
  { market, trading }: Office,
  account: Account,
  id: InstrumentId,
  deal: { buy: boolean; volume: number; from: number; to?: number },
): void {
  const quoted = market.get(id);
  const { instrument } = quoted;
  // The opening price of the bar counts as the bid, and a buyer pays the spread on top. With a
  // spread of 3 points, a bid of 1.2500 is bought at 1.2503. There must be a bar for that time, or
  // the destructuring throws.
  const priceAt = (time: number, buy: boolean) => {
    const [{ open }] = quoted.bars.history(1, 0, time, 1);
    return buy ? roundPrice(instrument, open + instrument.spread * pointOf(instrument)) : open;
  };
  const { buy, volume, from, to } = deal;
  const reason = { type: EntryType.deal, time: from };
  trading.open(account, quoted, { buy, volume, lock: true, price: priceAt(from, buy), reason });
  if (to === undefined) return;
  // Relies on `open` having put the new position at the end of the list.
  const position = account.positions[account.positions.length - 1];
  // Closing is the opposite trade, hence `!buy`: a bought position is sold at the bid, a sold one
  // is bought back with the spread.
  trading.close(account, [position], () => priceAt(to, !buy), { type: EntryType.deal, time: to });
}

/** One order of each kind, and a stop loss that trails. */
function setOrders({ market, orders }: Office, account: Account): void {
  const common = { duration: TOrdDuration.odGTC, lock: true, subType: TOrdSubtype.osbtFirst };
  // Prices are given in points from the current bid, negative ones below it. The bid is read once,
  // so all prices of a group start from the same value.
  const away = (id: number, points: number) => {
    const quoted = market.get(id as InstrumentId);
    const { instrument, bid } = quoted;
    return {
      quoted,
      // `more` is added to the distance from the bid, not to an earlier result.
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
  // From -600 points, the stop loss comes to -1000 and the take profit to +300, on either side of
  // the buying price.
  const stops = termsOfStops(main, { stopLoss: pound.price(-400), takeProfit: pound.price(900) });
  orders.set(account, pound.quoted, [main, ...stops], true);

  const dollar = away(10, 700);
  // The two sell orders lie around the bid: the limit 700 points above it, the stop at 700 - 1400
  // = -700.
  const pair = { ...common, type: TOrdType.otOCO, volume: 30_000 };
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
  // The first order has no volume of its own; the second starts inactive, 1000 points above the
  // bid.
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

  // The oldest deal still open, which is a purchase, so its stop loss belongs below the bid.
  // Without an open position the next line would throw.
  const [held] = account.positions;
  const euro = away(held.instrument, -900);
  // The stop starts 900 points below the bid, the same distance at which it trails.
  orders.setStops(account, euro.quoted, held.deal, { stopLoss: euro.price(), trailing: 900 });
}
