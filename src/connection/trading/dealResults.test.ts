/*
 * Checks what results, refusals and price offers from the server do to the account, and what the
 * app hears of them. Each test gets a fresh logged-in account, sends a request where it needs an
 * operation id, and feeds the server's packets through `tell`. It then compares events and texts
 * with what is stored. The last two groups end the connection and ask what was left unanswered.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { ClOperType, NS_RecPacketType, NS_TsTTCmds } from "#/core/enums";
import { type InstrumentId, Int64, type OperId } from "#/core/ids";
import { _TVOLUME_NULL_ } from "#/core/nulls";
import { getSettingValue } from "#/core/settings";
import type { Transaction } from "#/protocol/frame";
import { TranTTNewClosePosPrice, TranTTNewDealPrice } from "#/protocol/messages/account";
import { TranRecsPacketEx } from "#/protocol/messages/packets";
import { TrRec_ValDict2 } from "#/protocol/messages/records";
import {
  TrRec_ClosePosition5,
  TrRec_OpenPosition_SL_TP5,
  TrRec_OpenPosition5,
  TrRec_PositionSwap,
  TrRec_TTBalOper,
  TrRec_TTBalOper3,
  TrRec_TTBalOperRes,
  TrRec_TTDealRes2,
} from "#/protocol/messages/results";
import { TranCliOperErr, TranCmd32Ex, TranOperConfirm } from "#/protocol/messages/session";
import { at, brief, dealId, EURUSD, GBPUSD, orderId, TestAccount } from "../testing/testAccount";

let account: TestAccount;
beforeEach(async () => {
  account = await TestAccount.open();
  const { storage } = account.engine;
  // The texts look up the kind of an operation (3 or 4) and its currency (1) by these ids, so they
  // must be stored before a packet comes.
  storage.addAHType({ Id: 3, strName: "Deal" } as never);
  storage.addAHType({ Id: 4, strName: "Deposit" } as never);
  storage.addValuta(new TrRec_ValDict2({ Id: 1, ShortName: "USD" }));
  storage.accountInfo.balanceCurrencyID = 1;
});
afterEach(() => account.close());

const { rptDealRes, rptBalOperRes, rptSwapRes } = NS_RecPacketType;
/**
 * An operation id of 0 stands for a result that nobody asked for. `last` is true unless a test
 * clears it.
 */
const packet = (packetType: NS_RecPacketType, operId: number, ...records: Transaction[]) =>
  new TranRecsPacketEx({ packetType, operId: operId as OperId, last: true }).withRecords(records);
const deal = () =>
  account.engine.requestDeal({
    currency: EURUSD,
    volume: 1000,
    price: 1.5,
    buy: true,
    lock: false,
    stopLoss: 1.25,
    takeProfit: 1.75,
    byAnyPrice: false,
    deviation: 0,
    tsDistance: 70,
    description: "EURUSD, Buy.",
  });

/**
 * The rate follows from the two volumes: 1500 / 1000 gives 1.5 for the opening. `closed` has the
 * signs reversed, and 1750 / 1000 gives 1.75.
 */
const terms = { curId: EURUSD, ttmDeal: at("2024-03-15T10:30:45"), vol1: 1000, vol2: -1500, ahType: 3 };
const opened = new TrRec_OpenPosition_SL_TP5({
  ...terms,
  dealId: dealId(41),
  slOrderPrice: 1.25,
  slOrderID: orderId(51),
  tpOrderPrice: 1.75,
  tpOrderID: orderId(52),
  trlStopDist: 70,
  idBroker: 8,
  login: "1001",
  reference: "r1",
});
const closed = {
  ...terms,
  vol1: -1000,
  vol2: 1750,
  dealId: dealId(42),
  closedPosDealId: dealId(41),
  reference: "r2",
};

test("a deal opens its position with both exits, and then says so", async () => {
  const { engine } = account;
  const operId = deal();
  // The null balance must leave the 1000 from the login as it is.
  const figures = new TrRec_TTDealRes2({
    curId: EURUSD,
    PL_VB_sum_cur: -250,
    OPMarg_VB_acc: 1500,
    Balance: _TVOLUME_NULL_,
  });
  const events = await account.tell(packet(rptDealRes, operId, figures, opened));
  // Both exit orders are announced before the position, and the end of the deal comes last.
  expect(events.map(brief)).toEqual([
    `eChangeOrder operId ${operId} objectId 6 extra 51`,
    `eChangeOrder operId ${operId} objectId 6 extra 52`,
    "eQuoteVal1 objectId 6",
    `eOpenPositions operId ${operId} objectId 6 extra 41`,
    `eMakeDeal operId ${operId} objectId 6 extra 41`,
  ]);
  expect(events.at(-1)).toMatchObject({
    text1: "Deal success. EURUSD, Buy.",
    text2:
      "2024-03-15 10:30:45\nFollowing operations were performed on INSTR6: \n" +
      "#41 Deal, Buy 1\u00a0000.00 at 1.50000, Ref.:#r1\n",
    text3: "0.00",
  });

  const position = engine.storage.getPosition(EURUSD, dealId(41).get());
  // At the bid of 1.25 the position stands at 1000 * 1.25 - 1500 = -250.
  expect(position).toMatchObject({ openRate: 1.5, profitLoss2: -250, vol1: 1000 });
  const [stopLoss, takeProfit] = [position.idOrder_StopLoss, position.idOrder_TakeProfit].map((id) =>
    engine.storage.getOrder(id.get()),
  );
  // What was bought is left by selling, hence `buy: false` on both exits.
  const exit = { active: true, buy: false, type: 16, boundDealId: dealId(41), idBroker: 8, pszLogin: "1001" };
  expect(stopLoss).toMatchObject({
    ...exit,
    stop: true,
    priceABS: 1.25,
    tsDistance: 70,
    idRefOrder2: orderId(52),
  });
  expect(takeProfit).toMatchObject({ ...exit, stop: false, priceABS: 1.75, idRefOrder2: orderId(51) });
  // With a leverage of 100 the margin sum of 1500 needs 15, and 1000 - 250 - 15 leaves 735 free.
  expect(engine.storage.margin).toMatchObject({
    balance: 1000,
    profitLoss: -250,
    neededMargin: 15,
    freeMargin: 735,
  });
});

test("a new position without a stop loss brings none", async () => {
  // An id with all 64 bits set counts as no id, so only order 52 is stored.
  const record = new TrRec_OpenPosition_SL_TP5({ ...opened, slOrderID: orderId(4294967295, 4294967295) });
  await account.tell(packet(rptDealRes, deal(), record));
  expect([...account.engine.storage.orders.keys()]).toEqual([52]);
});

test("a position that its take profit closes goes with both its orders", async () => {
  const { engine } = account;
  await account.tell(packet(rptDealRes, deal(), opened));
  const record = new TrRec_ClosePosition5({ ...closed, idOrder: orderId(52) });
  const events = await account.tell(packet(rptDealRes, 0, record));
  // The stop loss is just deleted, while the take profit, named by `idOrder`, is first reported as
  // executed. The closing deal 42 travels as `error`; since nothing was opened, the last event has
  // `extra none`.
  expect(events.map(brief)).toEqual([
    "eDeleteOrder objectId 6 extra 51",
    "eExecuteOrder objectId 6",
    "eDeleteOrder objectId 6 extra 52",
    "eDeletePosition objectId 6 error 42 extra 41",
    "eQuoteVal1 objectId 6",
    "eClosePosition objectId 6 extra none",
  ]);
  expect(events[1].text1).toBe("Order #52 executed. INSTR6, Sell 1\u00a0000.00 at 1.75000 (no lock). ");
  expect(events.at(-1)).toMatchObject({
    text1: "Order #52 executed. ",
    text2:
      "2024-03-15 10:30:45\nFollowing operations were performed by order 52 on INSTR6: \n" +
      "#42 Deal, Sell 1\u00a0000.00 at 1.75000, Ref.:#r2\n",
  });
  expect([engine.storage.orders.size, engine.getCurrency(EURUSD).positions.size]).toEqual([0, 0]);
});

test("a packet that closes positions of several instruments leaves no old totals, and the known margin", async () => {
  const { engine } = account;
  // Both instruments hold a deal 41. Positions are kept per instrument, so the equal ids must not
  // clash.
  const held = [EURUSD, GBPUSD].map(
    (curId) => new TrRec_OpenPosition5({ ...terms, curId, dealId: dealId(41) }),
  );
  const figures = (OPMarg_VB_acc: number) =>
    new TrRec_TTDealRes2({ curId: EURUSD, PL_VB_sum_cur: 0, Balance: 990, OPMarg_VB_acc });
  await account.tell(packet(rptDealRes, 0, figures(3000), ...held));
  const gone = held.map(({ curId }) => new TrRec_ClosePosition5({ ...closed, curId }));
  // The figures name only EURUSD, yet both instruments must lose their totals. The null margin
  // keeps the earlier 3000, which needs 30 at a leverage of 100.
  await account.tell(packet(rptDealRes, 0, figures(_TVOLUME_NULL_), ...gone));
  for (const { curId } of held) expect(engine.getCurrency(curId).vol1Total).toBe(_TVOLUME_NULL_);
  expect(engine.storage.margin).toMatchObject({ balance: 990, neededMargin: 30 });
});

test("balance operations are listed with their sum, alone or beside a deal", async () => {
  const { engine } = account;
  const common = { ttmBalOper: at("2024-03-15T10:30:45"), ahType: 4, valId: 1 };
  const deposit = new TrRec_TTBalOper({ ...common, balOperId: new Int64(1, 0), volume: 50, reference: "r" });
  const fee = new TrRec_TTBalOper3({ ...common, balOperId: new Int64(2, 0), volume: -20 });
  const list =
    "2024-03-15 10:30:45\nBalance operation(s): \n#1 Deposit, +50.00 USD, Ref.:#r\n#2 Deposit, -20.00 USD";

  // Beside a deal a sum follows the list: 50 - 20 = 30. The text starts with a line break because
  // its part about deals is empty.
  const [beside] = await account.tell(packet(rptDealRes, deal(), deposit, fee));
  expect(beside.text2).toBe(`\n${list}\nBalance operation(s) sum: +30.00 USD USD`);
  expect(beside.text3).toBe("30.00");

  const result = new TrRec_TTBalOperRes({ balance: 1030 });
  // Alone, the operations end with `eChangeBalance` and the bare list. No record named an
  // instrument, hence the null id 4294967295.
  const [alone] = await account.tell(packet(rptBalOperRes, 0, deposit, fee, result));
  expect([brief(alone), alone.text2]).toEqual(["eChangeBalance objectId 4294967295 extra none", list]);
  expect(engine.storage.margin.balance).toBe(1030);
});

test("a result in several packets is acknowledged and ends once, whatever comes between them", async () => {
  const { line } = account;
  const operId = deal();
  const paid = (volume: number) => new TrRec_TTBalOper3({ ahType: 4, valId: 1, volume });
  const first = new TrRec_OpenPosition5({ ...terms, dealId: dealId(43) });
  const begun = packet(rptDealRes, operId, first, paid(-7.2));
  // More is to come, so the outcome has to be kept with its request until `rest` arrives.
  begun.last = false;
  // Without an operation id this packet ends by itself, and its 5 must not get into the sum of the
  // deal.
  const between = packet(rptDealRes, 0, new TrRec_ClosePosition5({ ...closed, dealId: dealId(50) }), paid(5));
  const rest = packet(rptDealRes, operId, new TrRec_ClosePosition5(closed), paid(-91));
  const events = await account.tell(begun, between, rest);
  const ends = events.filter((event) => /^e(MakeDeal|ClosePosition)/.test(brief(event)));
  // The sum spans both packets of the deal: -7.2 - 91 = -98.2. Deal 43 stays the `extra`, as a
  // close does not change which deal was opened last.
  expect(ends.map((event) => [brief(event), event.text2.match(/#\d+ Deal/g), event.text3])).toEqual([
    ["eClosePosition objectId 6 extra none", ["#50 Deal"], "5.00"],
    [`eMakeDeal operId ${operId} objectId 6 extra 43`, ["#43 Deal", "#42 Deal"], "-98.20"],
  ]);
  // The last packet uses up the request; the one before it had to be confirmed to the server.
  expect(account.engine.getRequest(operId).valid()).toBe(false);
  expect(await line.receive(TranOperConfirm)).toMatchObject({
    operId,
    objReq: rptDealRes,
    objID: new Int64(0, 0),
  });
});

test("what the account does not hold changes nothing, and the dialog still hears of the end", async () => {
  const { engine } = account;
  const unknown = { curId: 99 as InstrumentId };
  const operId = deal();
  const strange = new TrRec_TTDealRes2();
  // A type without a handler ends the reading, so deal 44 behind it must not be opened.
  strange.hdr.type = 1234;
  const records = [
    new TrRec_OpenPosition_SL_TP5({ ...opened, ...unknown }),
    new TrRec_ClosePosition5({ ...closed, ...unknown }),
    strange,
    new TrRec_OpenPosition5({ ...terms, dealId: dealId(44) }),
  ];
  const events = await account.tell(packet(rptDealRes, operId, ...records));
  // The end still names instrument 99 and deal 41, although neither is stored.
  expect(events.map(brief)).toEqual([`eMakeDeal operId ${operId} objectId 99 extra 41`]);
  expect([engine.storage.orders.size, engine.storage.emptyCurrency.positions.size]).toEqual([0, 0]);

  const swap = new TrRec_PositionSwap({ dealId: dealId(41), curId: EURUSD, lastSwap: -3 });
  const swapped = await account.tell(packet(rptDealRes, 0, opened), packet(rptSwapRes, 0, swap));
  expect(brief(swapped.at(-1) as never)).toBe("eOpenPositions objectId 6 extra 41");
  expect(engine.storage.getPosition(EURUSD, dealId(41).get()).lastSwap).toBe(-3);
});

test.each([
  [5, "", "No money"],
  [5, "at all", "No money , at all"],
  [6, "Closed", "Closed"],
  [6, "", "Error 6"],
  [0, "", "Error 0"],
])("code %i with the server's text %j is a failure with a text", async (errCode, text, shown) => {
  // Code 5 gets a text of its own, to which the server's is added. Other codes show the server's
  // text or, failing that, the number.
  account.engine.ttResults.keys.set(5, "No money");
  const operId = deal();
  const [event] = await account.tell(new TranCliOperErr({ operId, errCode, text }));
  expect(event).toMatchObject({ code: ClOperType.eMakeDeal, operId, text1: "EURUSD, Buy.", text2: shown });
  // Even code 0 must arrive as an error, and the request stays valid after the refusal.
  expect(event.error).toBeGreaterThan(0);
  expect(account.engine.getRequest(operId).valid()).toBe(true);
});

test("an offer of another price keeps all digits of its id, and its request", async () => {
  const { engine } = account;
  // The high half of 2097152 puts this id above 2 ** 53, where a plain number loses digits. That
  // is why `error` has to carry the `Int64` itself.
  const offer = { reqId: new Int64(4294967295, 2097152), priceBid: 1.25, priceAsk: 1.5, timeout: 9 };
  const operId = deal();
  const [requote] = await account.tell(new TranTTNewDealPrice({ ...offer, operId, curId: GBPUSD }));
  expect(requote).toMatchObject({
    code: ClOperType.eNewBrokerPrice,
    operId,
    objectId: 9,
    error: offer.reqId,
    extra: operId,
    text1: "1.50000",
    text2: "1.25000",
  });
  const [result] = await account.tell(packet(rptDealRes, operId, opened)).then((events) => events.slice(-1));
  // After an offer the result must still end as `eMakeDeal`, under the same operation id.
  expect(brief(result)).toBe(`eMakeDeal operId ${operId} objectId 6 extra 41`);

  const close = {
    currency: EURUSD,
    deal: dealId(41),
    bid: 1,
    ask: 1,
    byAnyPrice: false,
    deviation: 0,
    description: "",
  };
  const closing = await account.tell(
    new TranTTNewClosePosPrice({ ...offer, operId: engine.closePosition(close) }),
  );
  expect(closing[0].text1).toBe("1.50000");
});

type Step = (operId: OperId) => unknown;
const reqId = new Int64(7, 0);
const offered: Step = (operId) => account.tell(new TranTTNewDealPrice({ operId, reqId, curId: EURUSD }));
// The flag says whether the deal counts as unanswered. An offer is an answer and rejecting it
// changes nothing, but taking it makes the deal wait for the server again.
test.each<[string, boolean, Step[]]>([
  ["was just sent", true, []],
  ["was done", false, [(operId) => account.tell(packet(rptDealRes, operId, opened))]],
  ["was refused", false, [(operId) => account.tell(new TranCliOperErr({ operId, errCode: 5 }))]],
  ["got a new price", false, [offered]],
  ["got one and rejected it", false, [offered, (id) => account.engine.rejectBrokerPrice(EURUSD, id, reqId)]],
  ["was left, and read to be unanswered", false, [(id) => account.engine.unansweredRead(id)]],
  ["got one and took it", true, [offered, (id) => account.engine.confirmBrokerPrice(EURUSD, id, reqId)]],
])("the line, or the app, ends over a deal that %s: unanswered is %s", async (_, lost, steps) => {
  const { engine, line, root } = account;
  const operId = deal();
  for (const step of steps) await step(operId);
  // Read before the line is cut: the note must already be in the settings if the app ends without
  // warning.
  const noted = await getSettingValue(engine.getLoginPreferences(), "unanswered", "");
  expect(noted).toBe(lost ? String(ClOperType.eMakeDeal) : "");
  // An open question about the account is no trade, so it must not count as a lost one.
  engine.requestAccountInfo();
  line.socket.destroy();
  await root.heard(ClOperType.eDisconnected);
  // Asking takes the mark away, so the second call gives false in each case.
  expect([engine.takeLostTrade(), engine.takeLostTrade()]).toEqual([lost, false]);
});

// The answers concern the login password only. The one for the phone is never answered and stays
// lost in each case.
test.each<[string, boolean, (operId: OperId) => Transaction[]]>([
  ["was just asked for", true, () => []],
  ["was given", false, () => [new TranCmd32Ex({ cmd: NS_TsTTCmds.cmdChangePwd, text: "new" })]],
  ["was refused", false, (operId) => [new TranCliOperErr({ operId, errCode: 1 })]],
])(
  "the connection ends when a new password %s: unanswered is %s; the phone password is",
  async (_, lost, answers) => {
    const { engine } = account;
    const operId = engine.changePassword("old");
    engine.changePhonePassword("old");
    expect(await getSettingValue(engine.getLoginPreferences(), "password_asked", "")).toBe("1");
    await account.tell(...answers(operId));
    engine.disconnect();
    const taken = () => [false, true].map((isPhone) => engine.takeLostPassword(isPhone));
    // Each mark is given out once, and a password does not count as a lost trade.
    expect([taken(), taken(), engine.takeLostTrade()]).toEqual([[lost, true], [false, false], false]);
  },
);
