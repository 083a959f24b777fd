/*
 * Covers how the app starts, ends and starts again: addresses and history, a second page, missing
 * browser features, scripts that fail to load and a host that goes away. Most tests open a
 * terminal and then reload its page, because routes and init scripts only affect what is loaded
 * after them. The later steps log in and often trade, since a deal that goes through shows that
 * the app, its line and its settings all work again. The table of missing features serves two
 * tests and runs inside the page.
 */
import { expect, onTestFinished, test } from "vitest";
import { es } from "#/i18n/es";
import { trt } from "#/protocol/types";
import { BareChromium } from "./support/bareChromium";
import { openTerminal } from "./support/journey";
import type { Terminal } from "./support/terminal";

test("plain localhost leads to the first screen; the way out leads back in", async () => {
  const terminal = await openTerminal();
  const { page, address } = terminal;
  // Taking the first label off the address leaves plain localhost. The app has to lead from there
  // to its full address by itself.
  await page.goto(address.replace("quilo.", ""));
  await terminal.control("Practice on a demo account").waitFor();
  expect(page.url()).toBe(address);

  await page.keyboard.press("Escape");
  await terminal.tap("Yes");
  await terminal.tap("The terminal is closed. Tap to start it again.");
  await terminal.control("Practice on a demo account").waitFor();
});

test("after the way out the back button leads on, and not into the terminal again", async () => {
  const terminal = await openTerminal();
  const { page, address } = terminal;
  // Puts a known page below the terminal in the history, so there is somewhere for the back button
  // to lead.
  await page.goto("about:blank");
  await page.goto(address);
  await terminal.tap("Connect");
  await terminal.control("Add").waitFor();
  // Back to the first screen, and then out.
  await page.goBack();
  await page.goBack();
  await terminal.tap("Yes");
  await terminal.control(/^The terminal is closed/).waitFor();
  // One step must be enough. An entry of the app left in between would start the terminal again.
  await page.goBack();
  expect(page.url()).toBe("about:blank");
});

test("Chromium has nothing against installing the terminal", async () => {
  // The journeys' own pages are incognito, where nothing can be installed.
  const [{ address }, browser] = await Promise.all([openTerminal(), BareChromium.launch()]);
  onTestFinished(() => browser.close());
  const page = await browser.open(address);
  // A first button shows that the app has started, and only then is Chromium asked for its
  // objections.
  await expect.poll(() => browser.ask(page, () => document.querySelector("button") !== null)).toBe(true);
  expect(await browser.send("Page.getInstallabilityErrors", {}, await browser.watch(page))).toEqual({
    installabilityErrors: [],
  });
});

test("a second page waits for the first, and then finds what that has saved meanwhile", async () => {
  const terminal = await openTerminal();
  await terminal.control("Connect").waitFor();
  // A page of the same context shares storage and locks with the first, as a second tab does.
  const second = await terminal.page.context().newPage();
  await second.goto(terminal.address);
  await second.getByText("open in another tab").waitFor();
  await terminal.page.bringToFront();
  await terminal.logIn();
  // The waiting page offers no button, so nothing can be done in it while the first one runs.
  expect(await second.getByRole("button").count()).toBe(0);

  await terminal.page.goto("about:blank");
  // The second page was not reloaded. It has to go on by itself once the first has gone, and
  // inputValue waits for the field to appear.
  expect(await second.locator("input[type=password]").inputValue()).toBe("demo");
});

test("a pressed notification shows its message in the page that runs, not in the one that waits", async () => {
  const terminal = await openTerminal();
  const { page, address, broker } = terminal;
  const context = page.context();
  await context.grantPermissions(["notifications"]);
  await terminal.logIn();
  const second = await context.newPage();
  // The fragment changes nothing but the URL, so that the two pages can be told apart when one is
  // brought to the front.
  await second.goto(`${address}#waits`);
  await second.getByText("open in another tab").waitFor();
  broker.sendSystemMessage("The market closes early");

  await expect.poll(() => context.serviceWorkers().length).toBe(1);
  const [worker] = context.serviceWorkers();
  const focused = await worker.evaluate(async () => {
    const { registration, WindowClient } = globalThis as unknown as {
      registration: ServiceWorkerRegistration;
      WindowClient: { prototype: object };
    };
    let notification: Notification | undefined;
    // The notification is shown some time after the message was sent, so the worker looks again
    // every 50 ms.
    while (!notification) {
      await new Promise((resolve) => setTimeout(resolve, 50));
      [notification] = await registration.getNotifications();
    }
    return new Promise<string>((resolve) => {
      // A press by script may bring no page to the front.
      Object.assign(WindowClient.prototype, {
        // A method and not an arrow function, because this has to be the client that the worker
        // chose.
        async focus(this: { url: string }) {
          resolve(this.url);
        },
      });
      // Script cannot press a notification, so a plain event is given the two members that the
      // worker's handler needs.
      dispatchEvent(Object.assign(new Event("notificationclick"), { notification, waitUntil() {} }));
    });
  });
  // The address without the fragment belongs to the page that is logged in.
  expect(focused).toBe(address);
  await terminal.sees("The market closes early");
});

/** Run in the page before the app. What is missing there, or answers in its own way. */
const LACKING: Record<string, () => void> = {
  "what a page over plain http has not": () => {
    // These are inherited from the prototype, so deleting them there makes them absent altogether,
    // also for a check with "in".
    for (const name of ["storage", "serviceWorker", "locks", "userActivation", "virtualKeyboard"]) {
      Reflect.deleteProperty(Navigator.prototype, name);
    }
    for (const name of ["subtle", "randomUUID"]) Reflect.deleteProperty(Crypto.prototype, name);
    for (const name of ["Notification", "Worker"]) Reflect.deleteProperty(window, name);
  },
  "site data, by the user's setting": () => {
    // Calls that return a promise reject, while merely reading indexedDB or localStorage throws at
    // once. The app has to cope with both.
    const denied = new DOMException("The request was denied.", "SecurityError");
    const refuse = () => Promise.reject(denied);
    navigator.locks.request = navigator.storage.getDirectory = navigator.storage.persist = refuse;
    navigator.serviceWorker.register = navigator.serviceWorker.getRegistration = refuse;
    const get = () => {
      throw denied;
    };
    for (const name of ["indexedDB", "localStorage"]) Object.defineProperty(window, name, { get });
  },
  "storage that answers": () => {
    // A promise that never settles, and below it a request that fires neither success nor error.
    // Only a time limit of the app's own can get past them.
    const wait = () => new Promise<never>(() => {});
    navigator.storage.getDirectory = navigator.storage.persist = wait;
    indexedDB.open = () => new EventTarget() as IDBOpenDBRequest;
  },
  "room in the storage": () => {
    const full = () => {
      throw new DOMException("The quota has been exceeded.", "QuotaExceededError");
    };
    // Reading still works here, and only writing fails.
    Storage.prototype.setItem = IDBObjectStore.prototype.put = full;
    // Being async, it turns the thrown error into a rejected promise, as a real createWritable
    // would.
    FileSystemFileHandle.prototype.createWritable = async () => full();
  },
};

test("whatever the browser lacks, one logs in, and settings and instruments outlast a lost line", async () => {
  async function trade(terminal: Terminal, lack: () => void) {
    const { page } = terminal;
    // Storage that never answers is waited for.
    page.setDefaultTimeout(30_000);
    // Collects errors that nobody caught in the page, as the terminal may trade on in spite of
    // them. The list must be empty at the end.
    const faults: string[] = [];
    page.on("pageerror", ({ message }) => faults.push(message));
    // The page that openTerminal loaded had everything. The lack begins with the reload.
    await page.addInitScript(lack);
    await page.reload();
    await terminal.logIn();
    await terminal.tap("NZDUSD");
    // Removing NZDUSD and setting 25000 leave two marks, which are looked for again after the line
    // was lost.
    await terminal.tap(/^Remove .?NZDUSD/);
    await terminal.tap("Platform");
    await terminal.tap("Trading");
    await terminal.type("Default volume", "25000");
    await terminal.tap("Back");

    // Stopping the host hands back the function that starts it again.
    const startHost = await terminal.stopHost();
    await terminal.sees(/Reconnecting in [1-8] /);
    await startHost();
    await page.getByText("Connection lost and restored").waitFor();
    await terminal.tap("Quotes");
    await terminal.tap("AUDUSD");
    await terminal.tap("Make deal");
    await terminal.tap("Confirm");
    await terminal.sees("Buy 25 000.00 at");
    await terminal.tap("Close");
    // Both results are compared at once, so a failure shows the count and the faults together.
    expect([await terminal.control("NZDUSD").count(), faults]).toEqual([0, []]);
  }
  // Terminals are opened one after another, but the trades in them are not awaited here and run
  // side by side. The whole test has two minutes.
  const outcomes: Promise<[string, string]>[] = [];
  for (const [missing, lack] of Object.entries(LACKING)) {
    // A failure becomes text instead of a rejection, so one missing feature does not hide how the
    // others fared.
    const outcome = trade(await openTerminal(), lack).then(
      () => "trades",
      (fault) => String(fault),
    );
    outcomes.push(outcome.then((how) => [missing, how]));
  }
  // Promise.all keeps the order in which the outcomes were pushed, which is that of the keys, so
  // the lists can be compared directly.
  expect(await Promise.all(outcomes)).toEqual(Object.keys(LACKING).map((missing) => [missing, "trades"]));
}, 120_000);

test("the language can be changed in a browser that keeps no site data", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  // The same lack as in the test above, put in place before the reload so that the app starts with
  // it.
  await page.addInitScript(LACKING["site data, by the user's setting"]);
  await page.reload();
  await terminal.tap(/Choose language/);
  await terminal.tap("Spanish");
  await terminal.control(es.IDS_CONNECT).waitFor();
});

test("Refresh brings back a screen whose script failed to load", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  // The star covers the rest of the file name, which may change with each build. The login still
  // works, and only this screen is missing.
  await page.route("**/assets/QuotesSheet*", (route) => route.abort());
  await page.reload();
  await terminal.logIn();
  await terminal.control("Refresh").waitFor();
  await page.unrouteAll();
  // The wait for the load begins before the tap, or a quick load could be over before anyone
  // listened.
  await Promise.all([page.waitForEvent("load"), terminal.tap("Refresh")]);
  await terminal.tap("Connect");
  await terminal.control("EURUSD").waitFor();
});

test("a choice of instruments whose script is late, or fails, says so in a dialog that can be left", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  // Holds the resolver of the promise below. Until it is called the script is merely late, and
  // afterwards its request is aborted, so one route plays both cases.
  let fail = () => {};
  const failed = new Promise<void>((resolve) => {
    fail = resolve;
  });
  await page.route("**/assets/CurrencyBrowserView*.js", (route) => failed.then(() => route.abort()));
  await page.reload();
  await terminal.logIn();
  await terminal.tap("Chart");
  await terminal.tap(/^EURUSD demo/);
  await terminal.tap("More instruments...");
  const dialog = page.getByRole("dialog", { name: "Instrument", exact: true });
  await dialog.getByRole("progressbar").waitFor();
  fail();
  await dialog.getByRole("button", { name: "Refresh" }).waitFor();
  await page.keyboard.press("Escape");
  await terminal.tap(/^EURUSD demo/);
  // After the failed dialog was left, the shorter list must still open and offer its instruments.
  await terminal.control("GBPUSD").waitFor();
});

test("the host is ended and started again under an open page, which then trades on", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  const startAgain = await terminal.stopHost();
  await terminal.control("Connection settings").waitFor();
  await terminal.shot("host-gone");
  await startAgain();
  // The next round over the addresses comes after ten seconds.
  await terminal.page.getByText("Connection lost and restored").waitFor({ timeout: 15_000 });
  await terminal.shot("host-back");
});

test("lines to the host that hang are replaced, and a deal that was left on one reaches nobody", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  let hanging = false;
  const held: (() => void)[] = [];
  await page.routeWebSocket("**", (line) => {
    const host = line.connectToServer();
    // Fixed when the line is opened. Lines from before the hang have false here and are held from
    // then on, while those opened during it pass everything.
    const isNew = hanging;
    // Puts off a delivery instead of dropping it, so that it can still arrive late and in order.
    const pass = (deliver: () => void) => void (hanging && !isNew ? held.push(deliver) : deliver());
    line.onMessage((message) => pass(() => host.send(message)));
    host.onMessage((message) => pass(() => line.send(message)));
    // The ends of a line are held as well, so neither side learns that the other has closed it.
    line.onClose(() => pass(() => host.close()));
    host.onClose(() => pass(() => line.close()));
  });
  await page.reload();
  await terminal.logIn();
  // The frame is opened and half filled before the lines hang, and is finished at the very end to
  // show that it came through.
  await terminal.tap("Personal area");
  const site = page.frameLocator('iframe[title="Personal area"]');
  await site.getByLabel("Trading login").fill("demo");
  await terminal.tap("Quotes");
  await terminal.tap("AUDUSD");
  await terminal.tap("Make deal");

  // From here the deal goes out on an old line and stays in the list, unseen by the host.
  hanging = true;
  await terminal.tap("Confirm");
  await page.getByText("Connection lost and restored").waitFor({ timeout: 45_000 });
  // Now the old deal arrives after all, when the page already has a new line. It must not be
  // carried out.
  for (const deliver of held) deliver();
  await terminal.tap("OK");
  await terminal.tap("AUDUSD");
  await terminal.tap("Make deal");
  await terminal.tap("Confirm");
  await terminal.sees("Buy 100 000.00 at");
  // The one deal that the broker received is the second, confirmed on the new line.
  expect(broker.received.filter(({ type }) => type === trt.trtTTDeal3)).toHaveLength(1);
  await terminal.tap("Close");

  await terminal.tap("Personal area");
  await site.getByLabel("Password").fill("demo");
  // Sends the click straight to the button, without the checks and the pointer of a real tap.
  await site.getByRole("button").dispatchEvent("click");
  await site.getByRole("heading", { name: "Personal area", exact: true }).waitFor();
});

test("typing goes on in the next field, at its own caret, and a field that is left keeps none", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  // The type is "Caret" for a bare caret, "Range" for marked text and "None" when there is
  // neither.
  const selection = () => page.evaluate(() => getSelection()?.type);
  await terminal.tap("Practice on a demo account");
  const [first, last] = ["First name*", "Last name*"].map((label) => page.getByLabel(label, { exact: true }));
  await last.fill("Silva");
  // Marks the S, so a D typed there later replaces it and makes "Dilva". A caret put at the end
  // would give "SilvaD".
  await last.evaluate((field: HTMLInputElement) => field.setSelectionRange(0, 1));
  await terminal.touch(first);
  await page.keyboard.type("Maria");
  // Focus alone, without a tap that would place the caret, so the field has to bring back its own
  // selection.
  await last.focus();
  await page.keyboard.type("D");
  expect([await first.inputValue(), await last.inputValue()]).toEqual(["Maria", "Dilva"]);
  expect(await selection()).toBe("Caret");
  await last.blur();
  expect(await selection()).toBe("None");
});
