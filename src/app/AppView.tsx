/*
 * Turns the state of `app` into what is on screen: one of three pages picked by `page`, and
 * overlays that each return null while their part of the state is idle. The overlays read
 * `app.state` without subscribing to it themselves, so they follow a change when `AppView` is
 * drawn again. Nothing is stored here: the back key and the buttons call methods of `app`.
 */
import { Suspense } from "react";
import { GlobalModal } from "#/app/kit/GlobalModal";
import { Modal, ModalLayer } from "#/app/kit/Modal";
import { OperResultView } from "#/app/kit/OperResultView";
import { Page } from "#/app/kit/Page";
import { useRedraws } from "#/app/kit/Screen";
import { ToolView } from "#/app/kit/ToolView";
import { loadString } from "#/core/strings";
import type { App } from "./App";
import styles from "./AppView.module.css";
import { AppPage, formExType, formTopType } from "./forms";
import { MainFrame } from "./MainFrame";
import { ConnectingView, dialogs, drawForm } from "./screens";

/** Three pages in one place, and above them, from the bottom up: dialog, connecting dialog, results, messages. */
export function AppView({ app }: { app: App }) {
  // Stays above the early return, since React needs the same hooks in the same order at each draw.
  useRedraws(app);
  const { page, settings_loaded } = app.state;
  if (!settings_loaded) return null;
  // `MainFrame` is handed to its page whatever `page` is, while a form is created only on its own
  // page. Separate `Suspense` borders keep a part that is still loading from blanking its
  // neighbours.
  return (
    <>
      <div className={styles.app}>
        <Page shown={page === AppPage.main}>
          <Suspense>
            <MainFrame app={app} />
          </Suspense>
        </Page>
        <Page shown={page === AppPage.welcome}>
          <Suspense>{page === AppPage.welcome && drawForm(app)}</Suspense>
        </Page>
        <Page shown={page === AppPage.forms}>
          <Suspense fallback={<Waiting />}>
            {page === AppPage.forms && (drawForm(app) ?? <Waiting />)}
          </Suspense>
        </Page>
        <div className={styles.banner}>
          <ToolView banner={app.banner} />
        </div>
      </div>
      <DialogOverlay app={app} />
      <ConnectingDialog app={app} />
      <ResultOverlay app={app} />
      <GlobalModal />
    </>
  );
}

/**
 * Serves two cases on the forms page: a form that is still loading, and `drawForm` giving null or
 * undefined.
 */
function Waiting() {
  return <div className={styles.waiting} role="progressbar" aria-label={loadString("IDS_LOADING_TEXT")} />;
}

function DialogOverlay({ app }: { app: App }) {
  const { formExType: shown } = app.state;
  // A kind without an entry in the table draws nothing.
  const dialog = dialogs[shown];
  if (!dialog) return null;
  // Back goes through `app`, with a way of its own for the instrument, while the dialog's content
  // is given `closeDialog`.
  const onBack = () => (shown === formExType.instrument ? app.closeInstrumentInfo() : void app.closeFormEx());
  // The key makes React mount a fresh `Modal` when one kind follows another, so no state carries
  // over.
  return (
    <Suspense>
      <Modal key={shown} label={loadString(dialog.label)} place={dialog.place} onBack={onBack}>
        {dialog.draw(app, () => app.closeDialog())}
      </Modal>
    </Suspense>
  );
}

function ConnectingDialog({ app }: { app: App }) {
  const { connecting, netError, netServer, netStatus } = app.state;
  if (!connecting) return null;
  // Back does the same as the disconnect button. The dialog itself goes only once `connecting` is
  // falsy.
  return (
    <Suspense>
      <Modal
        layer={ModalLayer.connecting}
        label={loadString("IDS_LOGIN_CONNECTING")}
        onBack={() => void app.onDisconnect()}
      >
        <ConnectingView
          netError={netError}
          netServer={netServer}
          netStatus={netStatus}
          disconnect={() => app.onDisconnect()}
          netSettings={() => app.changeAddresses()}
        />
      </Modal>
    </Suspense>
  );
}

function ResultOverlay({ app }: { app: App }) {
  if (app.state.formTopType === formTopType.nothing) return null;
  const close = () => void app.closeResults();
  return (
    <Modal layer={ModalLayer.results} role="alertdialog" label={app.message} onBack={close}>
      <OperResultView
        message={app.message}
        isError={app.isError}
        showMessageType={app.showMessageType}
        cancel={close}
      />
    </Modal>
  );
}
