/*
 * Tests the logic of the logon screens by driving their classes directly, without rendering.
 * makeRoot supplies a stub engine whose mocks record what would be saved or sent, and a Node
 * platform supplies the broker's resources. Faults are read from the list of open dialogs, which
 * the whole module shares. Where a screen loads or saves in the background, the test waits for the
 * visible result before it goes on.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import type { Root } from "#/app/kit/root";
import { ConnAddr, ConnLogin } from "#/connection/Connection";
import { type Dialog, dismissTopDialog, openDialogs } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import { appEvent } from "#/core/events";
import { setI18nConfig } from "#/core/strings";
import { TVersion } from "#/core/version";
import { setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import { versionLine } from "#/trading/texts";
import { isHost, isPort } from "./addresses/NetAddressView";
import { NetSettings } from "./addresses/NetSettings";
import { Logon } from "./LogonView";
import { AddExistAccount } from "./newAccount/AddExistAccountView";
import { NewDemoAccount } from "./newAccount/NewDemoAccount";
import { PasswordConfirmation } from "./PasswordConfirmationView";

/**
 * Good entries are mixed with broken ones. Split at the colon, "nonsense" gives one part and
 * "a:b:c" three, so a reset drops both; "bad;one" does not appear among the currencies.
 */
const offer = {
  bal_currency_list_demo: "2;USD;5000|1;EUR;9000|bad;one",
  new_acc_types_demo: "2,1",
  def_addr_list_real: "one.test:443 | nonsense|a:b:c | two.test:444",
  def_addr_list_demo: "demo.test:443",
};

/**
 * Built anew on each call, because tests change the kernel's logins and current login.
 */
function makeRoot() {
  const kernel = {
    logins: [
      new ConnLogin("31", "a", true, true),
      new ConnLogin("1001", "b", false),
      new ConnLogin("205", ""),
    ],
    login: new ConnLogin("31", "a", true, true),
    isReal: true,
    host: "",
    port: 0,
    isConnected: () => false,
    auto_sort_addresses: true,
    srv_real: [new ConnAddr("r1.test", 1, true, true), new ConnAddr("r2.test", 2, false)],
    srv_demo: [new ConnAddr("d1.test", 1, true, true)],
    getLanguage: () => 1033,
    getLocale: () => ({ languageTag: "en", isRTL: false }),
    saveNetSettings: vi.fn(async (_demo: ConnAddr[], _real: ConnAddr[], _sorting: boolean) => {}),
    saveCurrentLoginEx: vi.fn(async () => {}),
  };
  const root = {
    kernel,
    registerDemo: vi.fn(async (_account: unknown) => {}),
    registerExist: vi.fn(async (..._values: unknown[]) => {}),
    deleteLogin: vi.fn(async (user: string) => {
      // Shrinks the list as a real deletion would, so the form can show the remaining logins; the
      // result tells whether there are some left.
      kernel.logins = kernel.logins.filter((login) => login.user !== user);
      return kernel.logins.length > 0;
    }),
    addRecipient() {},
    removeRecipient() {},
  };
  // asRoot is the same object as root under the type the screens want; root keeps the mock types
  // for reading the calls.
  return { kernel, root, asRoot: root as unknown as Root };
}

/**
 * Takes the topmost dialog away after reading it, so the next call reads a new message and not
 * this one.
 */
const shownMessage = () => {
  const dialog = openDialogs().at(-1) as Dialog & { text: string };
  dismissTopDialog();
  return dialog?.text;
};

// Also undoes the platform with other resources that an earlier test may have set.
beforeEach(() => setPlatform(createNodePlatform({ resources: offer })));
// A dialog left open would otherwise be found by the next test that looks at the list.
afterEach(() => {
  while (openDialogs().length > 0) dismissTopDialog();
});

// Sorted as texts, "1001" comes before "205" and "31"; by number the order would be the reverse.
test("the logon form follows the current login and lists the saved ones as texts", async () => {
  const { kernel, asRoot } = makeRoot();
  const screen = new Logon({ root: asRoot, login: "31", manageRealAccount: false });
  const held = () => [screen.user, screen.pass, screen.save, screen.real];
  screen.follow("31");
  expect(held()).toEqual(["31", "a", true, true]);
  expect(screen.users).toEqual(["1001", "205", "31"]);

  screen.pick("1001");
  expect(held()).toEqual(["1001", "b", true, false]);
  // The current login is the same as at the last follow(), so what the user has picked stays.
  screen.follow("31");
  expect(screen.user).toBe("1001");

  // Its logon has failed, and it is the current one now.
  screen.typePassword("mistyped");
  // The password and this switch now differ from the saved login. As follow() then names the login
  // that the form already holds, both survive.
  screen.toggleSave();
  kernel.login.user = "1001";
  screen.follow("1001");
  expect(held()).toEqual(["1001", "mistyped", false, false]);
  // With 31 current again, the deletion below brings the form back to that login with its saved
  // password and switches.
  kernel.login.user = "31";

  screen.remove("205");
  const question = openDialogs()[0] as Extract<Dialog, { kind: "question" }>;
  expect(question.text).toContain("<205>");
  // Only this answer starts the deletion, which runs on its own; hence the wait for the form to
  // change.
  question.answerYes();
  await vi.waitFor(() => expect(held()).toEqual(["31", "a", true, true]));
  expect(screen.users).toEqual(["1001", "31"]);

  // A current login that is not among the saved ones gives the form its name alone: the password
  // and both flags are not taken over.
  kernel.login = new ConnLogin("gone", "x", true, true);
  screen.follow("gone");
  expect(held()).toEqual(["gone", "", false, false]);
});

test("an existing login is checked, kept once and without the password that is not to be saved", async () => {
  const { root, asRoot } = makeRoot();
  const cancel = vi.fn();
  const screen = new AddExistAccount({ root: asRoot, cancel });
  // Each call tries to add and returns the message, so the checks below follow the order in which
  // add() makes them.
  const refusal = async () => {
    await screen.add();
    return shownMessage();
  };
  expect(await refusal()).toContain("Login");
  screen.type("existUser", "205");
  // Refused as typed: the field keeps "205" and is marked in refused.
  screen.type("existUser", "205é");
  expect([screen.existUser, screen.refused]).toEqual(["205", "existUser"]);
  // With the last argument true the é is let in, and it is add() that objects. The foreign digits
  // become plain ones either way.
  screen.type("existUser", "۲０5é", true);
  expect([screen.existUser, await refusal()]).toEqual(["205é", expect.stringMatching(/^Login .*bad format/)]);
  screen.type("existUser", "۲０5");
  expect(await refusal()).toContain("Server type");
  screen.onCommand(2);
  // Does not undo the choice of 2: the next refusal is about the login, no longer about the server
  // type.
  screen.onCommand(-1);
  expect(await refusal()).toMatch(/already/i);
  screen.type("existUser", "206");
  screen.type("existPass", "secret");
  // The second call comes while the first is under way and sends nothing. The password goes out
  // empty, since saving it was not switched on.
  await Promise.all([screen.add(), screen.add()]);
  expect(root.registerExist.mock.calls).toEqual([["206", "", false, false]]);
  expect(cancel).toHaveBeenCalledOnce();
});

describe("the demo-account form", () => {
  // The platform has to be set before shown(), which starts loading the offer from it.
  async function open(resources: object = offer) {
    setPlatform(createNodePlatform({ resources: resources as Record<string, string> }));
    const made = makeRoot();
    const screen = new NewDemoAccount({ root: made.asRoot, cancel() {}, showReal() {} });
    screen.shown();
    await vi.waitFor(() => expect(screen.loaded).toBe(true));
    return { screen, ...made };
  }

  test("starts with what the broker offers", async () => {
    const { screen } = await open();
    expect(screen.accountTypes.map((type) => type.id)).toEqual([1, 2]);
    // The first deposit is 10000 although the offer has 5000 for USD; that sum comes in only when
    // a currency is picked.
    expect([screen.accountType, screen.leverageName, screen.depositStr]).toEqual([1, "1:100", "10000"]);
    // The first of the offer is chosen, the list is in the order of its labels.
    expect(screen.valutaName).toBe("USD");
    expect(screen.valutas.map((valuta) => valuta.label)).toEqual(["EUR", "USD"]);
  });

  test("keeps the deposit as it is typed, reads it whole and takes that of another currency", async () => {
    const { screen } = await open();
    // The text stays as typed while the number is read from the whole of it: "12abc" gives 0 and
    // not 12, and the blank in "1 000" is skipped.
    for (const [text, deposit] of [
      ["2500.50", 2500.5],
      ["1 000", 1000],
      ["12abc", 0],
      ["", 0],
    ] as const) {
      screen.depositChange(text);
      expect([screen.depositStr, screen.deposit]).toEqual([text, deposit]);
    }
    // The open menu tells onCommand what its number means. Here 2 is the id in "2;USD;5000", which
    // brings the deposit of 5000.
    screen.openMenu("valuta");
    screen.onCommand(2);
    expect(screen.deposit).toBe(5000);
  });

  test("shows the first fault, sends once and remembers the person", async () => {
    const { screen, root, asRoot } = await open();
    // Each row changes one field and names the fault that is then first. A lone blank is refused
    // as a first name but passes as a last name, and "ann@example" fails for want of a dot.
    const fill = [
      ["firstname", " ", "First name"],
      ["firstname", "Ann", "Last name"],
      ["lastname", " ", "Country"],
      ["country", "DE", "Email"],
      ["email", "ann@example", "Email"],
    ] as const;
    for (const [field, text, fault] of fill) {
      screen.change(field, text);
      await screen.registerDemo();
      expect(shownMessage()).toContain(fault);
    }
    screen.change("email", "ann@example.com");
    screen.change("firstname", "Änn");
    // Two presses at once have to end in one request, in which "Änn" does not appear: the first
    // name is sent as "Ann".
    await Promise.all([screen.registerDemo(), screen.registerDemo()]);
    expect(root.registerDemo.mock.calls).toEqual([
      [
        {
          firstName: "Ann",
          lastName: " ",
          country: "DE",
          email: "ann@example.com",
          phone: "",
          leverage: 100,
          accountType: 1,
          deposit: 10000,
          balanceCurrency: 2,
        },
      ],
    ]);

    // A second form on the same platform finds the email again, so it was kept outside the first
    // form. It is read in the background, hence the wait.
    const again = new NewDemoAccount({ root: asRoot, cancel() {}, showReal() {} });
    again.shown();
    await vi.waitFor(() => expect(again.email).toBe("ann@example.com"));
  });

  test("without an offer it can be filled in but not sent", async () => {
    // With both lists gone the account type is reported, as it is checked before the currency.
    for (const [resources, fault] of [
      [{ ...offer, new_acc_types_demo: "" }, "Account type"],
      [{}, "Account type"],
      [{ ...offer, bal_currency_list_demo: "" }, "Currency"],
    ] as const) {
      const { screen, root } = await open(resources);
      // Written straight into the fields, past change(), so that the offer alone can be at fault.
      Object.assign(screen, { firstname: "A", lastname: "B", country: "DE", email: "a@b.cd" });
      screen.depositChange("100");
      await screen.registerDemo();
      expect(shownMessage()).toMatch(new RegExp(fault, "i"));
      expect(root.registerDemo).not.toHaveBeenCalled();
    }
  });
});

describe("the server addresses", () => {
  function open() {
    const made = makeRoot();
    const [cancel, onReconnect] = [vi.fn(), vi.fn()];
    const screen = new NetSettings({ root: made.asRoot, cancel, onReconnect });
    const saves = () => made.kernel.saveNetSettings.mock.calls;
    // saveNetSettings takes the demo rows first, so index 1 of the latest call holds the real
    // ones.
    const savedReal = () =>
      saves()
        .at(-1)?.[1]
        .map((row) => `${row.host}:${row.port} ${row.active} ${row.system}`);
    return { ...made, screen, saves, savedReal, cancel, onReconnect };
  }

  test("changes, deletions and a reset are kept at once, the rest on leaving", async () => {
    const { screen, saves, savedReal, cancel } = open();
    screen.changeActive(1);
    screen.onAddAddress({ host: "new.test", port: 3, active: false });
    // The ids began as the positions 0 and 1, and the new row got the highest plus one, 2.
    // Reversing moves the rows but leaves their ids.
    screen.reorder([...screen.list].reverse());
    expect(saves()).toHaveLength(0);
    expect(screen.list.map((row) => row.id)).toEqual([2, 1, 0]);

    // An edit saves everything, so the waiting toggle, addition and new order go along with it.
    // The edited row loses its system mark, as it is now the user's own.
    screen.onEditAddress({ host: "r1.test", port: 9, active: true }, 0);
    expect(savedReal()).toEqual(["new.test:3 false false", "r2.test:2 true false", "r1.test:9 true false"]);
    expect(saves()[0][0].map((row) => row.host)).toEqual(["d1.test"]);
    screen.deleteAddress(2);
    await screen.reset();
    expect(savedReal()).toEqual(["one.test:443 true true", "two.test:444 true true"]);
    expect(saves()).toHaveLength(3);

    screen.edit("add");
    // Back with the editor open closes just the editor. The next one saves, for the fourth time,
    // and calls cancel after that.
    screen.onBackPressed();
    expect([screen.editing, cancel.mock.calls.length]).toEqual([undefined, 0]);
    screen.onBackPressed();
    await vi.waitFor(() => expect(cancel).toHaveBeenCalledOnce());
    expect(saves()).toHaveLength(4);
  });

  test("a reset without the broker's list changes nothing; a lost line leaves without saving", async () => {
    const { screen, saves, onReconnect } = open();
    // This platform has no address list to offer, so reset() returns before it touches the rows.
    setPlatform(createNodePlatform());
    await screen.reset();
    expect(screen.list).toHaveLength(2);
    // Leaves an unsaved change, which the lost line then drops: onReconnect is called and nothing
    // is saved.
    screen.changeActive(0);
    expect(screen.onProcess(appEvent(ClOperType.eDisconnected))).toBe(false);
    expect([onReconnect.mock.calls.length, saves().length]).toEqual([1, 0]);
  });

  test("only what can be stored and connected to is an address", () => {
    expect(["a.test", "10.0.0.1", "", "a b", "a:1", "a|b"].map(isHost)).toEqual([
      true,
      true,
      false,
      false,
      false,
      false,
    ]);
    // 0 and 65536 fail the range; the empty text, "4x" and "1.5" already fail the test for digits.
    expect(["1", "65535", "0", "65536", "", "4x", "1.5"].map(isPort)).toEqual([
      true,
      true,
      false,
      false,
      false,
      false,
      false,
    ]);
  });
});

test("the dialog with a new password stays until OK", async () => {
  const { kernel, asRoot } = makeRoot();
  const cancel = vi.fn();
  const screen = new PasswordConfirmation({ root: asRoot, isPhone: false, password: "new", cancel });
  // The confirmation is still off, so this OK does nothing.
  await screen.ok();
  expect(cancel).not.toHaveBeenCalled();
  screen.toggle("stored");
  await screen.ok();
  // The true comes from the current login's save flag, which the dialog took over and nobody
  // toggled.
  expect(kernel.saveCurrentLoginEx.mock.calls).toEqual([[true, "new"]]);
  expect(cancel).toHaveBeenCalledOnce();
});

test("the version stands the other way round in Arabic", async () => {
  const version = TVersion.fromPointString("3.1.25.7");
  expect(versionLine(version)).toBe("Version 3. 1. 25");
  // The language stays "en" and only the direction changes, so the order of the parts depends on
  // isRTL. The fourth part, 7, is shown in neither.
  await setI18nConfig({ languageTag: "en", isRTL: true }, true);
  expect(versionLine(version)).toBe("Version 25. 1. 3");
  // The setting outlives the test, so it is put back by hand.
  await setI18nConfig({ languageTag: "en", isRTL: false }, true);
});
