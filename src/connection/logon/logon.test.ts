/*
 * Runs the engine against scripted servers and checks what it tells the app root, what it sends
 * and which address it turns to. A test usually starts a server and an engine that knows its
 * address, accepts the line that the engine opens and plays the server's part message by message.
 * Events heard by the root show how far the engine has come, so waiting for them keeps both sides
 * in step. Servers and engines started through the helpers gather in two shared lists, which are
 * emptied after each test.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { openDialogs } from "#/core/dialogs";
import { ClOperType, eSubscribed } from "#/core/enums";
import { _LONG_NULL_ } from "#/core/nulls";
import { CTTime } from "#/core/time";
import { TVersion } from "#/core/version";
import type { TcpSocket } from "#/platform";
import { OptionalData, TranTTAnswer } from "#/protocol/messages/answer";
import { TranTTConnect3, TranTTConnectNew4 } from "#/protocol/messages/login";
import { TranRecsPacket } from "#/protocol/messages/packets";
import { TranTTQuote, TranTTSubscrInit } from "#/protocol/messages/records";
import { TranTTSubscrQuotes } from "#/protocol/messages/requests";
import {
  TAddr,
  TranAddrList,
  TranCliOperErr,
  TranCmd32,
  TranConnectErr,
  TranPingEx,
  TranTTNewAccount,
} from "#/protocol/messages/session";
import { NS_TTRecs_RecType } from "#/protocol/types";
import { ConnLogin, NetState } from "../Connection";
import {
  acceptLogin,
  frameOf,
  INSTRUMENTS,
  instruments,
  memoryOf,
  ScriptedServer,
  type Started,
  startEngine,
} from "../testing/testEngine";

/**
 * A matcher, not a string: it works within toMatchObject and toEqual, while toBe would compare
 * identities and fail.
 */
const NO_ADDRESS = expect.stringContaining("No server address is active");
const NETWORK_ERROR = "Operation aborted due to network error.";

/**
 * Type, leverage, balance and currency all differ, so a value that lands in the wrong field of the
 * request is noticed.
 */
const DEMO_ACCOUNT = {
  firstName: "Anna",
  lastName: "Lee",
  country: "DE",
  city: "",
  state: "",
  postIndex: "",
  email: "a@example.com",
  postAddress: "",
  phones: "1",
  emailType: 0,
  leverage: 200,
  accountType: 3,
  balance: 5000,
  balanceCurrency: 2,
};

/**
 * Filled by the helpers below, so that cleaning up does not depend on a test reaching its end.
 */
const servers: ScriptedServer[] = [];
const started: Started[] = [];

async function serve(): Promise<ScriptedServer> {
  const server = await ScriptedServer.start();
  servers.push(server);
  return server;
}

async function start(addresses: string[], options = {}): Promise<Started> {
  const app = await startEngine(addresses, options);
  started.push(app);
  return app;
}

/**
 * Brings an engine to the end of its initial load at a single server. The event eOpenPositions
 * marks that point, and the empty pause lets work queued behind it run before the test goes on.
 */
async function loggedIn(options = {}) {
  const server = await serve();
  const app = await start([server.address], options);
  await app.engine.log_in("anna", "secret", true, true);
  const line = await server.accept();
  await acceptLogin(line);
  await app.root.heard(ClOperType.eOpenPositions);
  await pause(0);
  return { ...app, server, line };
}

/**
 * Runs in real time even under the fake clock, which replaces Date alone.
 */
const pause = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

// Engines go before servers: an engine still connected would take a stopping server for a broken
// line and try to come back. Emptying the lists with splice leaves nothing for the next test.
afterEach(() => {
  vi.useRealTimers();
  for (const { engine } of started.splice(0)) engine.disconnect();
  for (const server of servers.splice(0)) server.stop();
});

describe("logon", () => {
  test("loads the account, subscribes and reports success once", async () => {
    const { engine, root } = await loggedIn();
    expect(engine.isConnected()).toBe(true);
    expect([...engine.storage.currencies.values()].map(({ id, subscrState }) => [id, subscrState])).toEqual(
      INSTRUMENTS.map((id) => [id, eSubscribed]),
    );
    expect(engine.storage.margin).toMatchObject({ balance: 1000, leverage: 100, neededMargin: 0 });
    // Keeps the events with codes up to eTotalDisconnected. The list has to match as a whole, so a
    // second eAuthorized would fail the test.
    const connection = root.events.all.filter(({ code }) => code <= ClOperType.eTotalDisconnected);
    expect(connection.map(({ code }) => code)).toEqual([
      ClOperType.eConnecting,
      ClOperType.eAuthoriting,
      ClOperType.eAuthorized,
    ]);
  });

  test("the second time tells what the device holds, and needs no dictionary", async () => {
    const first = await loggedIn();
    first.engine.disconnect();

    // A new engine on the memory of the first device, as after a restart of the app.
    const { engine, root } = await start([first.server.address], memoryOf(first.device));
    // Checked ahead of log_in, so these values can only have come from the store.
    expect(engine.login).toMatchObject({ user: "anna", real: true, save: true });
    await engine.log_in("anna", "secret", true, true);
    const login = await acceptLogin(await first.server.accept());
    expect(login.strLogin).toBe("anna");
    // The version that came with the instruments of the first logon must have been saved along
    // with them.
    expect(login.dvCurDict).toEqual(TVersion.create(1, 2, 3, 4));
    expect(login.dvValDict.isNone()).toBe(true);
    await root.heard(ClOperType.eAuthorized);
    expect(engine.storage.getCurrency(INSTRUMENTS[1]).name).toBe("INSTR12");
  });

  test("an instrument list that breaks off is not taken for the whole next time", async () => {
    const server = await serve();
    // The same server twice, so that there is a further address to go to after the break.
    const { engine, root } = await start([server.address, server.address]);
    await engine.log_in("anna", "", true, true);
    const line = await server.accept();
    await line.receive(TranTTConnect3);
    // The argument false leaves the list open: more instruments are announced but never come.
    line.send(new TranTTAnswer({ OptionalDataMask: OptionalData.curDict }), instruments(false));
    // Asked again until it gives an operation id, since the instruments are still being taken in
    // when the first try is made.
    await vi.waitFor(() => expect(engine.subscribeQuote(INSTRUMENTS[0])).toBeGreaterThan(0));
    line.send(new TranTTSubscrInit({ CurID: INSTRUMENTS[0], Bid: 1, Ask: 2 }));
    await root.heard(ClOperType.eOpenPositions);
    line.socket.destroy();
    // The list was never complete, so saveCurrencyDictionary had to skip the save. A version told
    // here would make the server withhold the instruments that are missing.
    expect((await acceptLogin(await server.accept())).dvCurDict.isNone()).toBe(true);
  });

  test("ends also when its last instrument is refused, which the next one does not ask for", async () => {
    const { engine, root, server, line: first } = await loggedIn();
    // The break makes the engine log in again with the dictionary of its first logon, and so ask
    // for both instruments itself.
    first.socket.destroy();
    const line = await server.accept();
    await line.receive(TranTTConnect3);
    line.send(new TranTTAnswer({ IdAccount: 77 }));
    const granted = await line.receive(TranTTSubscrQuotes);
    const refused = await line.receive(TranTTSubscrQuotes);
    // One request is granted and the other refused by its operation id. Both count as answered,
    // otherwise the logon would wait for the second price and eAuthorized would not come.
    line.send(
      new TranTTSubscrInit({ OperId: granted.operId, CurID: granted.idCurrency, Bid: 1, Ask: 2 }),
      new TranCliOperErr({ operId: refused.operId, errCode: 5 }),
    );
    await root.heard(ClOperType.eAuthorized);
    line.socket.destroy();
    await (await server.accept()).receive(TranTTConnect3);
    // The list is rebuilt from the stored subscription states at the next logon, so the refusal
    // must have been stored as well.
    expect(engine.subscribeList).toEqual([granted.idCurrency]);
  });

  test.each([
    [0, "Login or password is wrong"],
    [1, "Unsupported version"],
    [2, "Login disabled"],
    [3, "Cannot create account"],
    [7, "Login or password is wrong"],
  ])("refusal %i is told and not tried again, even when the server closes at once", async (error, text) => {
    const server = await serve();
    // The second entry gives the engine somewhere to go on to. Only with it does the single line
    // counted at the end prove that it did not try again.
    const { engine, root, device } = await start([server.address, server.address]);
    await engine.log_in("anna", "wrong", true, false);
    const line = await server.accept();
    await line.receive(TranTTConnect3);
    // The line is closed while the engine still stores the list.
    device.store.set = () => pause(20);
    line.send(new TranAddrList({ addresses: [new TAddr({ addr: "127.0.0.1", port: server.port })] }));
    // The refusal and the end of the line come together, while the list before them is still being
    // stored. The refusal has to be handled before the close, or the engine would take this for a
    // broken line and reconnect.
    line.socket.end(frameOf(new TranConnectErr({ error })));
    expect((await root.heard(ClOperType.eAuthorizationFailed)).text1).toContain(text);
    // Longer than the 100 ms that the engine waits before a retry, so a retry would show up as a
    // second line.
    await pause(150);
    expect(engine.state).toBe(NetState.stClosed);
    expect(server.lines.all).toHaveLength(1);
  });

  test.each([
    ["Maintenance", "Maintenance"],
    ["", NETWORK_ERROR],
  ])("the server's own reason to stop is told too: %j", async (text, told) => {
    // An empty text gives the user nothing to read, so the general network error is told in its
    // place.
    const { engine, root, line } = await loggedIn();
    line.send(new TranCmd32({ cmd: 30, text }));
    expect((await root.heard(ClOperType.eAuthorizationFailedEx)).text1).toBe(told);
    await line.closed;
    expect(engine.isConnected()).toBe(false);
  });

  test("is refused while one is under way, and without an active address", async () => {
    const { engine } = await loggedIn();
    // Still connected as anna, so the second login is turned down before it changes anything.
    expect(await engine.log_in("bob", "", true, true)).toBe(false);
    engine.disconnect();
    engine.srv_real[0].active = false;
    expect(await engine.log_in("bob", "", true, true)).toBe(false);
    expect(openDialogs().at(-1)).toMatchObject({ kind: "message", text: NO_ADDRESS });
    // Neither refused attempt may leave its user behind as the current login.
    expect(engine.login.user).toBe("anna");
  });

  test("no chart is asked for ahead of the login", async () => {
    const server = await serve();
    const { engine, root } = await start([server.address]);
    await engine.log_in("anna", "", true, true);
    await root.heard(ClOperType.eAuthoriting);
    // Zero stands for no request sent; a request would have returned its operation id.
    expect(engine.loadChart(INSTRUMENTS[0])).toBe(0);
  });

  test("of two taps the later counts", async () => {
    const server = await serve();
    const { engine } = await start([server.address]);
    // Not awaited, so that the second login starts while the first is still on its way.
    void engine.log_in("anna", "", true, true);
    void engine.log_in("bob", "", true, true);
    expect((await (await server.accept()).receive(TranTTConnect3)).strLogin).toBe("bob");
    // Leaves time for a late line of the first login, which would raise the count to two.
    await pause(50);
    expect(server.lines.all).toHaveLength(1);
  });

  test("opens a demo account, which then logs in on the same line", async () => {
    const server = await serve();
    const { engine, root } = await start([server.address]);
    // Plays the part of the app, which saves the new login and makes it the current one while the
    // event is handled.
    root.react = ({ code, text1, text2 }) =>
      code === ClOperType.eOpenNewAccount &&
      engine.appendLogin(new ConnLogin(text1, text2, false, false), true);
    await engine.requestNewDemoAccount(DEMO_ACCOUNT);
    const line = await server.accept();
    const request = await line.receive(TranTTConnectNew4);
    expect(request).toMatchObject({
      real: false,
      FirstName: "Anna",
      Leverage: 200,
      Balance: 5000,
      IdValBal: 2,
    });
    expect(request.getAccTypeID()).toBe(3);
    // The new account and the answer to its login arrive on the line that carried the request,
    // with no second login message between them.
    line.send(
      new TranTTNewAccount({ AccountID: 9, strLogin: "d9", strPass: "p", strPhonePass: "q" }),
      new TranTTAnswer({ IdAccount: 9, Balance: 5000 }),
    );
    const event = await root.heard(ClOperType.eOpenNewAccount);
    // The event carries the account id as objectId and the login, password and phone password as
    // the first three texts.
    expect(event).toMatchObject({
      operId: 2,
      objectId: 9,
      error: 3,
      text1: "d9",
      text2: "p",
      text3: "q",
      text4: "",
    });
    await vi.waitFor(() => expect(engine.isConnected()).toBe(true));
    expect(engine.login.user).toBe("d9");
    expect(engine.storage.margin.balance).toBe(5000);
  });

  test("a demo account is asked for again by its user alone, once the request has gone out", async () => {
    const silent = [await serve(), await serve()];
    // The first address is meant to fail before a request can go out, and then the engine may
    // still move on by itself. The other two take the request and break off, and from there on it
    // must not, since a second request could open a second account.
    const { engine, root } = await start(["127.0.0.1:1", ...silent.map(({ address }) => address)]);
    // The address that gave no answer is not the first to be asked again.
    for (const server of silent) {
      await engine.requestNewDemoAccount(DEMO_ACCOUNT);
      const line = await server.accept();
      await line.receive(TranTTConnectNew4);
      line.socket.destroy();
      expect((await root.heard(ClOperType.eAuthorizationFailedEx)).text1).toBe(NETWORK_ERROR);
      await pause(150);
      // One line per server: the second round has gone to the other server, and no retry followed
      // within the pause.
      expect([engine.state, server.lines.all.length]).toEqual([NetState.stClosed, 1]);
    }
  });
});

test("a new app root's engine ends the connection of the one before", async () => {
  const { line, server } = await loggedIn();
  await start([server.address]);
  // This wait is the check itself: the test times out if the earlier engine keeps its line.
  await line.closed;
});

describe("cancelling", () => {
  test("ends an attempt while it connects, authorises, or waits to try again", async () => {
    const server = await serve();
    const { engine, root } = await start([server.address, server.address]);

    await engine.log_in("anna", "", true, true);
    await root.heard(ClOperType.eConnecting);
    await engine.cancelConnecting();
    // Cancelling reports the fixed operation id 1.
    expect((await root.heard(ClOperType.eTotalDisconnected)).operId).toBe(1);

    await engine.log_in("anna", "", true, true);
    const line = await server.accept();
    await root.heard(ClOperType.eAuthoriting);
    await engine.cancelConnecting();
    await line.closed;

    await engine.log_in("anna", "", true, true);
    const failing = await server.accept();
    await failing.receive(TranTTConnect3);
    // Counted before the break, so that a line opened after the cancelling would show.
    const lines = server.lines.all.length;
    failing.socket.destroy();
    // Waiting for eAuthoriting first passes over the eConnecting of the attempt itself. The next
    // eConnecting is the one told after the break, 100 ms before the engine connects, and the
    // cancelling falls into that gap.
    await root.heard(ClOperType.eAuthoriting);
    await root.heard(ClOperType.eConnecting);
    await engine.cancelConnecting();
    await pause(200);
    expect(server.lines.all).toHaveLength(lines);
    expect(engine.state).toBe(NetState.stClosed);
  });

  test("takes back a reconnection that the next tick would have made", async () => {
    const { engine, line } = await loggedIn();
    engine.reconnectTerm();
    await line.closed;
    // reconnectTerm sets the time of the last connection to zero, so the countdown is already over
    // and the next tick would connect.
    expect([engine.enableReconnect, engine.getRemainToReconnect() <= 0]).toEqual([true, true]);
    engine.closeSocketConnection();
    expect(engine.enableReconnect).toBe(false);
  });

  test("a login answer that is being handled does not log in afterwards", async () => {
    const server = await serve();
    // Replaced once the engine asks for the folder; the test waits for that before it calls it.
    let release = () => {};
    const { engine, device } = await start([server.address]);
    await engine.log_in("anna", "", true, true);
    const line = await server.accept();
    await line.receive(TranTTConnect3);
    const folder = new Promise<void>((resolve) => {
      // Holds the handling of the login answer at the point where the folder is made. The outer
      // promise tells the test that this point is reached, the inner one keeps the engine waiting
      // there.
      device.files.makeDirectory = () => {
        resolve();
        return new Promise((done) => {
          release = done;
        });
      };
    });
    line.send(new TranTTAnswer({ IdAccount: 1, Balance: 5 }));
    await folder;
    // Closed in the middle of the handling. When the folder is then released, the rest must notice
    // this and neither mark the engine as logged in nor take over account 1.
    engine.close();
    release();
    await pause(10);
    expect(engine.state).toBe(NetState.stClosed);
    expect(engine.storage.accountInfo.accountID).not.toBe(1);
  });
});

test("an app root that fails on an event costs no connection", async () => {
  const warn = vi.fn();
  const { engine, root, line } = await loggedIn({ warn });
  // Fails in both ways a handler can: the first text throws at once, the second returns a promise
  // that is rejected. Each must end as one warning.
  root.react = ({ text1 }) => {
    if (text1 === "one") throw new Error("broken screen");
    return Promise.reject(new Error("broken later"));
  };
  line.send(new TranCmd32({ cmd: 16, text: "one" }), new TranCmd32({ cmd: 16, text: "two" }));
  await vi.waitFor(() => expect(warn).toHaveBeenCalledTimes(2));
  expect(engine.isConnected()).toBe(true);
});

describe("a line that breaks", () => {
  test("is replaced by a new logon of the same login at the next address", async () => {
    const second = await serve();
    const first = await serve();
    const { engine, root } = await start([first.address, second.address]);
    await engine.log_in("anna", "secret", true, true);
    const line = await first.accept();
    await acceptLogin(line);
    await root.heard(ClOperType.eAuthorized);
    line.socket.destroy();
    // Object id 2 is CONNECT_ERR_CLOSED, which onClose passes along when a line that was logged in
    // is gone.
    expect(await root.heard(ClOperType.eDisconnected)).toMatchObject({ objectId: 2 });
    expect((await acceptLogin(await second.accept())).strLogin).toBe("anna");
    await root.heard(ClOperType.eAuthorized);
    expect(engine.port).toBe(second.port);
  });

  test("every address fails: the round ends with a countdown", async () => {
    const { engine, root } = await start(["127.0.0.1:1", "127.0.0.1:2", "127.0.0.1:3"]);
    await engine.log_in("anna", "", true, true);
    await root.heard(ClOperType.eWaitingConnect);
    // One as the address is chosen and, but for the first, one as its turn is announced.
    expect(root.events.all.filter(({ code }) => code === ClOperType.eConnecting)).toHaveLength(5);
    // After the third address the turn is back at the first, where the next round begins.
    expect(engine.getCurrentAddressStr(true)).toBe("127.0.0.1 : 1");
    expect(engine.getRemainToReconnect()).toBeGreaterThan(8);

    // Sets the clock back by an hour. The tick lowers lastConnect to the new time; without that
    // the countdown would grow by 3600 seconds.
    vi.useFakeTimers({ toFake: ["Date"], now: Date.now() - 3600_000 });
    await engine.onTimer();
    expect(engine.getRemainToReconnect()).toBeLessThan(12);
  });

  test("says so when no address is active to come back at", async () => {
    const { engine, root, line } = await loggedIn();
    // Switched off only after the login, so the engine finds out when it looks for an address to
    // come back to.
    engine.srv_real[0].active = false;
    line.socket.destroy();
    expect((await root.heard(ClOperType.eAuthorizationFailedEx)).text1).toEqual(NO_ADDRESS);
  });

  test("a damaged frame is not handled, nor what follows it", async () => {
    const warn = vi.fn();
    const { engine, root, line } = await loggedIn({ warn });
    const quote = (Bid: number) => frameOf(new TranTTQuote({ CurID: INSTRUMENTS[0], Bid, Ask: 9 }));
    const currency = engine.getCurrency(INSTRUMENTS[0]);
    const damaged = quote(7);
    // Changes one byte behind the checksum, which itself stays as it was, so the two no longer
    // agree.
    damaged[12]++;
    // Sent in one piece, so the third quote may already be there when the second is found damaged.
    line.socket.write(Buffer.concat([quote(5), damaged, quote(8)]));
    await root.heard(ClOperType.eDisconnected);
    expect(warn).toHaveBeenCalledExactlyOnceWith("CRC error. Transaction type: 1029");
    // The bid of the first quote: 7 would mean that the damaged frame was used, 8 that reading
    // went on after it.
    expect(currency.bid).toBe(5);
    expect(engine.isConnected()).toBe(false);
  });
});

test("a server that says nothing after the connection is given up after a while, but not once logged in", async () => {
  const server = await serve();
  const { engine, root, device } = await start([server.address, server.address]);
  const sockets: TcpSocket[] = [];
  const { createTcpSocket } = device;
  // Keeps the sockets that the engine opens, so that the test can report a timeout on them instead
  // of waiting for one.
  device.createTcpSocket = () => {
    sockets.push(createTcpSocket());
    return sockets[sockets.length - 1];
  };
  await engine.log_in("anna", "", true, true);
  const silent = await server.accept();
  await silent.receive(TranTTConnect3);
  // Not logged in yet: the timeout must close this line and send the engine on to the second
  // address.
  sockets[0].onTimeout();
  await silent.closed;
  await acceptLogin(await server.accept());
  await root.heard(ClOperType.eOpenPositions);
  await pause(0);
  // The same signal after the login must change nothing; there the tick watches over the line.
  sockets[1].onTimeout();
  await pause(20);
  expect(engine.isConnected()).toBe(true);
});

describe("the tick", () => {
  // Adds to the clock as it stands, so several calls add up. The fake Date does not move in
  // between, while performance.now and setTimeout run on as usual.
  const later = (seconds: number) => {
    vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + seconds * 1000 });
  };

  test("pings every ten seconds", async () => {
    const { engine, root, line } = await loggedIn();
    await engine.onTimer();
    later(10);
    await engine.onTimer();
    // Sends nothing: the tick before has just set ping_time, and no time has passed since.
    await engine.onTimer();
    const ping = await line.receive(TranPingEx);
    later(3);
    line.send(ping);
    // The ping went out at 10 seconds and its answer came at 13, so half of the way there and back
    // is 3 / 2 = 1.5.
    expect((await root.heard(ClOperType.ePing)).objectId).toBe(1.5);
    expect(engine.getRequest(ping.operId).valid()).toBe(false);
  });

  test("gives up a silent line", async () => {
    const { engine, root, line } = await loggedIn();
    // Nothing has come for 20 seconds, twice the ping period, which is the silence that the tick
    // allows. It then clears the storage and drops the line.
    later(20);
    await engine.onTimer();
    await line.closed;
    await root.heard(ClOperType.eDisconnected);
    expect(engine.storage.currencies.size).toBe(0);
  });

  describe("on a line that always brings something", () => {
    /** Ten seconds pass. The prices that wait there hold up the answers to the pings, by so many tens of seconds. */
    async function pass(
      { engine, root, line }: Awaited<ReturnType<typeof loggedIn>>,
      times: number,
      late: number,
    ) {
      const pings: TranPingEx[] = [];
      for (let i = 1; i <= times; i++) {
        later(10);
        // Something arrives in each round, so the line never counts as silent. Only the age of the
        // ping answers can end it.
        line.send(new TranTTQuote({ CurID: INSTRUMENTS[0], Bid: i, Ask: 99 }));
        await root.heard(ClOperType.eQuote);
        await engine.onTimer();
        // The tick may have given up the line, and then no further ping would come to be received.
        if (!engine.link?.alive) return;
        pings.push(await line.receive(TranPingEx));
        if (i <= late) continue;
        // With late = 1, round 2 answers the ping of round 1, at index 2 - 1 - 1 = 0. With late =
        // 3, the first answer goes out in round 4.
        line.send(pings[i - late - 1]);
        await root.heard(ClOperType.ePing);
      }
    }

    test("late prices are not taken for live ones: it is renewed", async () => {
      const account = await loggedIn();
      await pass(account, 6, 1);
      expect(account.engine.isConnected()).toBe(true);
      // The limit is 10 + 20 = 30 seconds. One round of delay stayed below it, but here three
      // rounds pass before an answer is sent, and the line is dropped.
      await pass(account, 6, 3);
      await account.line.closed;
    });

    test("a long history comes to its end", async () => {
      const account = await loggedIn();
      const { engine, root, line } = account;
      const operId = engine.loadChart(INSTRUMENTS[0]);
      // With 9 rounds of delay and only 6 played, no ping is answered for a minute. The open chart
      // request makes the tick renew answered_ping_time, so the limit of 30 seconds is not
      // reached.
      await pass(account, 6, 9);
      line.send(new TranRecsPacket({ recType: NS_TTRecs_RecType.rtGraphBar, operId, last: true }));
      await root.heard(ClOperType.eGraphHistory);
      // The request no longer shields the line, so this tick judges it by the time renewed while
      // the history was loading.
      await engine.onTimer();
      expect(engine.isConnected()).toBe(true);
    });

    test.each(["stopped", "refused"])("late prices are noticed after a history was %s", async (end) => {
      const account = await loggedIn();
      const { engine, root, line } = account;
      const operId = engine.requestAccountHistory(new CTTime(), new CTTime(), 3, _LONG_NULL_, "");
      engine.stopLoadingAHistory(end === "stopped");
      line.send(
        end === "stopped"
          ? new TranRecsPacket({ recType: NS_TTRecs_RecType.rtAccHist4, operId, last: false })
          : new TranCliOperErr({ operId, errCode: 5 }),
      );
      await root.heard(ClOperType.eAccountHistory);
      // A refused request stays registered, a stopped one does not. Loading therefore cannot be
      // told by the presence of a request, only by its replied mark, or late prices would go
      // unnoticed after a refusal.
      expect(engine.getRequest(operId, false).valid()).toBe(end === "refused");
      await pass(account, 6, 3);
      await line.closed;
    });
  });

  test.each([
    [59, 2],
    [61, 0],
  ])("after %i seconds a lost line comes back at address %i", async (seconds, next) => {
    const [first, second, third] = [await serve(), await serve(), await serve()];
    const { engine, root } = await start([first, second, third].map(({ address }) => address));
    // Begins at the second server, so that going on (2) and starting over (0) lead to different
    // places. Since connect is called without log_in, the kind of account is set by hand too.
    engine.conn_addr_r_it = 1;
    engine.isReal = true;
    await engine.connect();
    const line = await second.accept();
    await acceptLogin(line);
    await root.heard(ClOperType.eOpenPositions);
    // A connection counts as long from 60 seconds: after 59 the engine goes on to the next
    // address, after 61 it starts again at the first.
    later(seconds);
    line.socket.destroy();
    await [first, second, third][next].accept();
  });

  test("a stalled initial load, not a slow one, moves its address to the end, once", async () => {
    const servers = [await serve(), await serve(), await serve()];
    const { engine } = await start(servers.map(({ address }) => address));
    await engine.log_in("anna", "", true, true);
    const line = await servers[0].accept();
    await line.receive(TranTTConnect3);
    line.send(new TranTTAnswer({ OptionalDataMask: 8 }));
    await vi.waitFor(() => expect(engine.isConnected()).toBe(true));
    // A packet that takes long on its way is no stall.
    line.send(instruments(false));
    await vi.waitFor(() => expect(engine.storage.currencies.size).toBe(2));
    const packet = frameOf(instruments(false));
    // Only the beginning of a packet, so nothing can be handled yet.
    line.socket.write(packet.subarray(0, 20));
    await pause(20);
    // Dates the last sign of the load back to just over the allowed 20000 ms. The field is changed
    // directly, as performance.now is not faked.
    engine.lastTransactionTime = performance.now() - 20001;
    // Still not the whole packet, yet these bytes have to restart the pause, so the tick that
    // follows leaves the line alone.
    line.socket.write(packet.subarray(20, 40));
    await pause(20);
    await engine.onTimer();
    expect(engine.isConnected()).toBe(true);

    engine.lastTransactionTime = performance.now() - 20001;
    // Two ticks overlap while the settings are saved. The first sets lastTransactionTime to zero
    // before it waits, so the second finds no stall and does not move an address again.
    await Promise.all([engine.onTimer(), engine.onTimer()]);
    expect(engine.srv_real.map(({ port, slow }) => [port, slow])).toEqual([
      [servers[1].port, false],
      [servers[2].port, false],
      [servers[0].port, true],
    ]);
    // The stalled server is now last, so the engine comes back at the one that followed it.
    await servers[1].accept();
  });
});
