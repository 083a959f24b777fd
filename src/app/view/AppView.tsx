/*
 * Draws the whole app from the fields of `app`. Until the settings are loaded it shows nothing, or
 * a notice if the app had to wait for another page. After that `page` picks one of three pages,
 * and the overlays that are given `app` each look at its state and draw nothing when they have
 * nothing to show. Closing one calls back into the part of `app` that holds its state, and the
 * next redraw takes it away. Most screens stand in a `Guarded`, so that a failing one leaves the
 * rest usable.
 */
import { useEffect, useState } from "react";
import { keepFocusNearby } from "#/app/kit/layout/focus";
import { keepDialogsAboveKeyboard } from "#/app/kit/layout/keyboard";
import { Page } from "#/app/kit/layout/Page";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Waiting } from "#/app/kit/layout/Waiting";
import { loadScreens } from "#/app/kit/lazyScreen";
import { GlobalModal } from "#/app/kit/overlays/GlobalModal";
import { keepKeysInPlace } from "#/app/kit/overlays/keyCover";
import { Modal, ModalLayer } from "#/app/kit/overlays/Modal";
import { OperResultView } from "#/app/kit/overlays/OperResultView";
import { ToolView } from "#/app/kit/overlays/ToolView";
import { keepTapsTrue } from "#/app/kit/overlays/taps";
import { useRedraws } from "#/app/kit/Screen";
import { loadString, webLanguageTag } from "#/core/strings";
import { platform } from "#/platform";
import { ConnectingView } from "#/screens/logon/connecting/ConnectingView";
import type { App } from "../App";
import { formTopType } from "../events/Results";
import { AppPage, formType } from "../navigation/Forms";
import { drawForm, InstrumentInfoView, openDialog, PasswordConfirmationView } from "../screens";
import styles from "./AppView.module.css";
import { Guarded } from "./Guarded";
import { MainFrame } from "./MainFrame";

/** Three pages in one place, and above them, from the bottom up: dialog, specification, new password, connecting dialog, results, messages. */
export function AppView({ app }: { app: App }) {
  // What is drawn below is read straight from `app`, which changes in place. React does not notice
  // such changes by itself, so the view has to subscribe to the redraws.
  useRedraws(app);
  const { settings_loaded } = app;
  const { page } = app.forms;
  const { showsNewPassword } = app.passwords;
  // Turns true once, shortly after the settings are loaded, and never back. From then on the main
  // frame is handed to its page whichever page is shown, while the forms of the other two pages
  // exist only as long as their page is open.
  const [framed, setFramed] = useState(false);
  useEffect(keepDialogsAboveKeyboard, []);
  useEffect(keepTapsTrue, []);
  useEffect(keepKeysInPlace, []);
  useEffect(keepFocusNearby, []);
  // What `askBeforeLeaving` returns becomes the cleanup, which React runs when the flag turns
  // false or the view goes. The effect hangs on the flag, not on the list: confirming the first of
  // two passwords leaves the flag true and the effect untouched.
  useEffect(() => (showsNewPassword ? platform.askBeforeLeaving() : undefined), [showsNewPassword]);
  useEffect(() => {
    if (!settings_loaded) return;
    // Screen readers choose their voice by it, and the browser the shapes of Chinese and Japanese characters.
    document.documentElement.lang = webLanguageTag();
    // The first page stands. What it does not need comes after it.
    const frame = setTimeout(() => setFramed(true));
    // The remaining screens are fetched a second later, so that their loading does not compete
    // with the first drawing.
    const others = setTimeout(loadScreens, 1000);
    return () => {
      clearTimeout(frame);
      clearTimeout(others);
    };
  }, [settings_loaded]);
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // at every draw. A `false` from `hadToWait` draws nothing.
  if (!settings_loaded) return app.hadToWait && <OpenElsewhere />;
  return (
    <>
      <main className={styles.app}>
        <Page shown={page === AppPage.main}>{framed && <MainFrame app={app} />}</Page>
        <Page shown={page === AppPage.welcome}>
          {/* A new one for each confirmed password, which it is to hold. */}
          {page === AppPage.welcome && <Form key={app.passwords.newPasswords.length} app={app} />}
        </Page>
        <Page shown={page === AppPage.forms}>{page === AppPage.forms && <Form app={app} />}</Page>
        <div className={styles.banner}>
          <ToolView banner={app.line.banner} />
        </div>
      </main>
      <DialogOverlay app={app} />
      <Specification app={app} />
      <PasswordDialog app={app} />
      <ConnectingDialog app={app} />
      <ResultOverlay app={app} />
      <GlobalModal />
    </>
  );
}

function OpenElsewhere() {
  return (
    <main className={styles.elsewhere} lang={webLanguageTag()}>
      <p role="status">{loadString("IDS_OPEN_ELSEWHERE")}</p>
    </main>
  );
}

/**
 * The key gives each type of form its own `Guarded`, so a failure in one form does not stick to
 * the next. When `drawForm` has nothing to draw yet, the waiting form takes its place.
 */
function Form({ app }: { app: App }) {
  return <Guarded key={app.forms.formType}>{drawForm(app) ?? <AwaitedForm app={app} />}</Guarded>;
}

/** The answer that opens the account's properties may stay out: there is a way back. */
function AwaitedForm({ app }: { app: App }) {
  return (
    <>
      <ToolBar title={loadString("IDS_ACCOUNT_PROPERTY")} onBack={() => app.onBackPressed()} />
      <Waiting />
    </>
  );
}

function DialogOverlay({ app }: { app: App }) {
  // The type is taken once per draw and used twice. As the key it makes a change of dialog mount a
  // new one instead of reusing the state of the old. In the close callback it names the dialog
  // that was drawn, even if another is open by the time of the call.
  const { formExType: shown } = app.dialogs;
  const dialog = openDialog(app);
  if (!dialog) return null;
  return (
    <Modal
      key={shown}
      label={loadString(dialog.label)}
      place={dialog.place}
      onBack={() => void app.dialogs.closeFormEx()}
    >
      <Guarded>{dialog.draw(app, () => app.dialogs.closeDialog(shown))}</Guarded>
    </Modal>
  );
}

/**
 * Hangs on a flag of its own and not on `formExType`, so it can open above a dialog without
 * replacing it.
 */
function Specification({ app }: { app: App }) {
  if (!app.dialogs.instrumentInfo) return null;
  const close = () => app.dialogs.closeInstrumentInfo();
  return (
    <Modal label={loadString("IDS_PROPERTY")} place="form" onBack={close}>
      <Guarded>
        <InstrumentInfoView root={app.root} close={close} />
      </Guarded>
    </Modal>
  );
}

/** The answer may come at any moment, also above an open menu. Only OK leaves it. */
function PasswordDialog({ app }: { app: App }) {
  // An empty list gives undefined here, and no dialog. With two passwords the first is drawn under
  // key 0; OK raises `confirmed` to 1 and drops it from the list, so the second gets a newly
  // mounted dialog.
  const [shown] = app.passwords.newPasswords;
  if (!shown) return null;
  return (
    <Modal
      key={app.passwords.confirmed}
      layer={ModalLayer.menu}
      label={loadString("IDS_CHANGE_PASSWORD")}
      onBack={() => {}}
    >
      <Guarded>
        <PasswordConfirmationView
          root={app.root}
          {...shown}
          cancel={() => app.passwords.passwordConfirmed()}
        />
      </Guarded>
    </Modal>
  );
}

function ConnectingDialog({ app }: { app: App }) {
  // One dialog serves both the attempt and its failure. An error text changes the label and the
  // content, but the modal has no key, so it stays mounted through the change.
  const { connecting, netError, netServer, netStatus } = app.line;
  // No other place shows a new account's passwords: the line can wait until the user has stored them.
  if (!connecting || app.forms.formType === formType.confirmAccount) return null;
  return (
    <Modal
      layer={ModalLayer.connecting}
      label={loadString(netError === "" ? "IDS_LOGIN_CONNECTING" : "IDS_ERROR")}
      onBack={() => void app.line.onDisconnect()}
    >
      <ConnectingView
        netError={netError}
        netServer={netServer}
        netStatus={netStatus}
        disconnect={() => app.line.onDisconnect()}
        netSettings={() => app.line.changeAddresses()}
      />
    </Modal>
  );
}

function ResultOverlay({ app }: { app: App }) {
  if (app.results.formTopType === formTopType.nothing) return null;
  // Back and the view's own button take the same way out. The promise is dropped, as neither waits
  // for the result.
  const close = () => void app.results.closeResults();
  return (
    <Modal layer={ModalLayer.results} role="alertdialog" label={app.results.message} onBack={close}>
      <Guarded>
        <OperResultView
          message={app.results.message}
          isError={app.results.isError}
          showMessageType={app.results.showMessageType}
          settings={app.kernel}
          cancel={close}
        />
      </Guarded>
    </Modal>
  );
}
