/*
 * Plays a user's journeys through the running app in a browser page, against a broker that the
 * test steers, and checks what holds the screens together: the line, the back key, pulls by
 * finger, the language and faults in drawing. Each test opens its own terminal, brings the page
 * into a state by taps, causes one disturbance, and then looks for a control or text that only an
 * undisturbed app would still show. Some disturbances are patches to the page's own objects. Those
 * made by evaluate end with the next load of the page, while an init script comes back with it.
 */
import { expect, test } from "vitest";
import { openTerminal } from "./support/journey";
import { openPortfolio } from "./support/steps";
import type { Terminal } from "./support/terminal";

test("a lost line comes back by itself, and the user stays where he was", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await terminal.tap("Platform");
  terminal.broker.cutLines();
  // Waiting for this control first proves that the page has noticed the loss. The check for its
  // absence below would mean nothing if it had never been there.
  await terminal.control("Connection settings").waitFor();
  await terminal.sees("Connection lost and restored");
  expect(await terminal.control("Platform").getAttribute("aria-current")).toBe("page");
  expect(await terminal.control("Connection settings").count()).toBe(0);
});

test("the back key, pressed as a deal's answer or a break of the line comes up, neither hides the one nor logs out", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  // Arms one press of the back key. A mutation observer runs as a microtask right after the nodes
  // are added, which is earlier than any key press sent from the test could arrive. It has to be
  // armed before the step that brings the dialog up.
  const pressBackAtNextDialog = () =>
    page.evaluate(() => {
      new MutationObserver((changes, observer) => {
        const added = changes.flatMap((change) => [...change.addedNodes]) as Element[];
        // Only direct children of the body are watched, and querySelector looks below a node, so
        // this finds a modal inside a newly added wrapper.
        if (!added.some((node) => node.querySelector("[aria-modal]"))) return;
        // One press for each arming, which is why the second half of the test arms it again.
        observer.disconnect();
        window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
      }).observe(document.body, { childList: true });
    });
  await terminal.logIn();
  await terminal.tap("AUDUSD");
  await terminal.tap("Make deal");
  await pressBackAtNextDialog();
  await terminal.tap("Confirm");
  await terminal.sees("Following operations were performed");
  await terminal.tap("Close");

  await pressBackAtNextDialog();
  broker.cutLines();
  await terminal.sees("Connection lost and restored");
  await terminal.control("Portfolio").waitFor();
});

test("the back button of Firefox, which passes over entries without a tap, does not leave the app unasked", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  // Init scripts run before the page's own scripts, but only in documents loaded later, hence the
  // reload below.
  await page.addInitScript(() => {
    Object.defineProperty(navigator, "userAgent", { value: "Gecko/20100101 Firefox/140.0" });
    const entry = (): number => history.state?.guard ?? 0;
    const tapped = new Set<number>();
    // Listening in the capture phase notes the tap under the entry that is current before the app
    // reacts and perhaps adds another.
    addEventListener("pointerdown", () => tapped.add(entry()), true);
    const pressBack = () => {
      let to = entry() - 1;
      // With taps on entry 1 only, a press on entry 3 passes over 2 and goes back by two. Entry 0
      // ends the search whether it was tapped or not.
      while (to > 0 && !tapped.has(to)) to--;
      history.go(to - entry());
    };
    Object.assign(window, { pressBack });
  });
  await page.reload();
  await terminal.logIn();
  for (const name of ["AUDUSD", "Make deal"]) await terminal.tap(name);
  // The first press leaves the deal, the second must raise the question that has a Yes, and the
  // third takes that question away again instead of leaving.
  for (const next of ["AUDUSD", "Yes", "AUDUSD"]) {
    await page.evaluate("pressBack()");
    await terminal.control(next).waitFor();
    await page.waitForTimeout(400);
  }
});

test("a pull down from the title bar, in a list or above a dialog leaves what one types", async () => {
  const terminal = await openTerminal({ height: 420 });
  const { page } = terminal;
  await terminal.logIn();
  // Raw touch events go through the browser's own gesture handling, so a pull can set off whatever
  // the browser does with one.
  const device = await page.context().newCDPSession(page);
  const pull = async (from: number) => {
    // A dialog that has just come or gone takes no touches.
    await page.waitForTimeout(400);
    // From 20 this gives a start at 20 and moves at 40, 60 and so on up to 400, all inside the
    // page's height of 420.
    for (let y = from; y < 410; y += 20) {
      const type = y === from ? "touchStart" : "touchMove";
      await device.send("Input.dispatchTouchEvent", { type, touchPoints: [{ x: 180, y }] });
    }
    await device.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
    await page.waitForTimeout(500);
  };
  // If one of these pulls reloaded the page, it would stand at the login and AUDUSD could not be
  // tapped.
  await pull(20);
  await pull(90);
  for (const name of ["AUDUSD", "Make deal"]) await terminal.tap(name);
  await terminal.type("Volume", "30000");
  await pull(5);
  await pull(120);
  // The field groups its digits, and \s also accepts a no-break space between them.
  expect(await page.getByLabel("Volume", { exact: true }).inputValue()).toMatch(/^30\s000/);
});

test("the language changes while logged in, and Arabic mirrors the app", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await terminal.tap("Platform");
  await terminal.touch(terminal.page.getByRole("button", { name: "Language" }));
  await terminal.tap("Arabic");
  await terminal.tap("OK");
  await terminal.page.waitForFunction(() => document.dir === "rtl");
  expect(await terminal.page.locator("input[type=password]").inputValue()).toBe("demo");
});

/** Whatever takes that attribute from now on cannot be drawn. */
const breakDrawing = ({ page }: Terminal, attribute: string, value: string) =>
  page.evaluate(
    (fault) => {
      // The genuine method is kept, so that every other attribute and value still gets through.
      const { setAttribute } = Element.prototype;
      Element.prototype.setAttribute = function (name, text) {
        if (name === fault.attribute && String(text) === fault.value) throw new Error("Injected");
        setAttribute.call(this, name, text);
      };
    },
    { attribute, value },
  );

test("a tool bar that cannot be drawn leaves the positions in reach", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  // Patched after the login, so that the screens up to here are drawn as usual.
  await breakDrawing(terminal, "aria-label", "Menu: Positions");
  await openPortfolio(terminal, "Positions");
  await terminal.control("Refresh").waitFor();
  await terminal.touch(terminal.control(/^#\d+ /).first());
  await terminal.control("Close position").waitFor();
});

test.each([
  ["tab bar", "aria-current", "page", "Chart"],
  ["side menu", "data-open", "true", "Menu"],
])("a %s that cannot be drawn leaves a way back to the positions", async (_, attribute, value, control) => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await breakDrawing(terminal, attribute, value);
  await terminal.tap(control);
  // Refresh loads the page anew, which also drops the patch. That is why Connect is needed next
  // and why the positions can then be drawn.
  await terminal.tap("Refresh");
  await terminal.tap("Connect");
  await openPortfolio(terminal, "Positions");
  await terminal
    .control(/^#\d+ /)
    .first()
    .waitFor();
});
