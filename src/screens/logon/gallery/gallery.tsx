/** The screens before the logon, without an engine: `npx vite`, then /src/screens/logon/gallery/?show=logon */
import "#/platform/browser/install";
import { type ReactNode, StrictMode } from "react";
import { createRoot } from "react-dom/client";
import "#/app/kit/base.css";
import { setRootBackHandler } from "#/app/kit/backKeys";
import { GlobalModal } from "#/app/kit/GlobalModal";
import { keepDialogsAboveKeyboard } from "#/app/kit/keyboard";
import { Modal } from "#/app/kit/Modal";
import { Page } from "#/app/kit/Page";
import type { Root } from "#/app/kit/root";
import { ConnAddr, ConnLogin } from "#/connection/Connection";
import { LANG_ARABIC, LANG_ENGLISH, LANG_RUSSIAN } from "#/core/enums";
import { setI18nConfig } from "#/core/strings";
import { TVersion } from "#/core/version";
import { AccountConfirmView } from "../AccountConfirmView";
import { AddExistAccountView } from "../AddExistAccountView";
import { ConnectingView } from "../ConnectingView";
import { CreateAccountView } from "../CreateAccountView";
import { LogonView } from "../LogonView";
import { NetSettingsView } from "../NetSettingsView";
import { PasswordConfirmationView } from "../PasswordConfirmationView";
import { RegisterView } from "../RegisterView";

/**
 * Read once at load, so another screen or language needs a new page load.
 */
const query = new URLSearchParams(location.search);
const tag = query.get("language") ?? "en";
// Awaited before the first render, because the screens read their texts while they render. Without
// a language in the query the tag is "en"; "ar" and "fa" turn the page right to left.
await setI18nConfig({ languageTag: tag, isRTL: tag === "ar" || tag === "fa" }, true);

/**
 * Login 31 is the real one, the other two are demo.
 */
const logins = ["1001", "205", "31"].map((user) => new ConnLogin(user, "secret", user === "31", true));
/**
 * The cast at the end turns off type checking for this object: a screen that begins to use another
 * member of Root still compiles, and fails only when it is shown.
 */
const root = {
  kernel: {
    logins,
    login: logins[0],
    isReal: false,
    auto_sort_addresses: true,
    host: "demo.example.com",
    port: 4433,
    // Together with isReal, host and port above, this marks the first demo address as the one in
    // use, and the form opens on the demo list.
    isConnected: () => true,
    srv_real: [
      new ConnAddr("trade1.example.com", 4433, true, true),
      new ConnAddr("trade2.example.com", 443, false),
    ],
    srv_demo: [
      new ConnAddr("demo.example.com", 4433, true, true),
      new ConnAddr("a-long-name.of-a-server.example.com", 443),
    ],
    // Keeps nothing, so changed addresses last only as long as the open form.
    saveNetSettings: async () => {},
    appVersion: TVersion.fromPointString("3.1.25.7"),
    // A tag that is not in the table, such as "de", gives LANG_ENGLISH.
    getLanguage: () => ({ ar: LANG_ARABIC, ru: LANG_RUSSIAN })[tag] ?? LANG_ENGLISH,
    getLocale: () => ({ languageTag: tag, isRTL: false }),
  },
  // Recipients are not remembered, so no event reaches a screen through this root.
  addRecipient() {},
  removeRecipient() {},
  logon: async () => true,
  registerDemo: async () => {},
  registerExist: async () => {},
  deleteLogin: async () => true,
  accountConfirm: async () => {},
  registerReal() {},
} as unknown as Root;

/**
 * Stands in for cancel and similar handlers, so a screen stays on view after its own way out is
 * used.
 */
const nothing = () => {};
const welcome = { root, login: "1001", manageRealAccount: false };
const dialog = (content: ReactNode) => (
  <Modal label="dialog" onBack={nothing}>
    {content}
  </Modal>
);
/**
 * Shared by both connecting entries; each adds its own netError, which picks the face.
 */
const connecting = {
  netServer: "a-long-name.of-a-server.example.com : 4433",
  disconnect: nothing,
  netSettings: nothing,
};
/**
 * The keys are the values that show can take. All the elements are made at load, but a component
 * runs only once its element is rendered, so the unpicked screens do nothing.
 */
const screens: Record<string, ReactNode> = {
  register: <RegisterView {...welcome} />,
  logon: <LogonView {...welcome} />,
  exist: <AddExistAccountView root={root} cancel={nothing} />,
  real: <CreateAccountView root={root} isReal cancel={nothing} />,
  demo: <CreateAccountView root={root} isReal={false} cancel={nothing} />,
  addresses: <NetSettingsView root={root} cancel={nothing} onReconnect={nothing} />,
  account: (
    <AccountConfirmView
      root={root}
      accountId={100234}
      accountType="DEMO FIXED"
      account="5001234"
      accountPassword="k7Rt2mQx"
      accountPhone="482913"
    />
  ),
  password: dialog(
    <PasswordConfirmationView root={root} isPhone={false} password="k7Rt2mQx" cancel={nothing} />,
  ),
  connecting: dialog(
    <ConnectingView {...connecting} netError="" netStatus="Повторное подключение через 10 сек." />,
  ),
  failed: dialog(
    <ConnectingView
      {...connecting}
      netError={"Authorization failed.\nLogin or password is wrong."}
      netStatus=""
    />,
  ),
};

setRootBackHandler(() => {});
keepDialogsAboveKeyboard();
// Without show the logon screen appears; an unknown name finds no entry and leaves the page empty.
// StrictMode renders components twice in development, so constructors and effects have to bear a
// repeat.
createRoot(document.getElementById("root") as HTMLElement).render(
  <StrictMode>
    <Page shown>{screens[query.get("show") ?? "logon"]}</Page>
    <GlobalModal />
  </StrictMode>,
);
