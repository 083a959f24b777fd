/*
 * Draws the dialogs that `#/core/dialogs` holds, and keeps no state of its own. GlobalModal
 * subscribes to that list and hands each entry to GlobalDialog, which chooses the layout by its
 * kind. Buttons call what the dialog itself carries, while the back key goes to
 * `dismissTopDialog`.
 */
import { useSyncExternalStore } from "react";
import { Button, ButtonRow } from "#/app/kit/Button";
import {
  type Dialog,
  dismissTopDialog,
  onDialogs,
  openDialogs,
  type ServerMessagesDialog,
} from "#/core/dialogs";
import box from "./MessageBox.module.css";
import { Modal, ModalLayer } from "./Modal";
import { ScrollingText } from "./ScrollingText";
import styles from "./ServerMessages.module.css";

/** The app-wide dialogs that any code can post. The root draws this once. */
export function GlobalModal() {
  // React compares the results of `openDialogs` by identity: it must return the same array until
  // the list changes, or this would redraw without end.
  const dialogs = useSyncExternalStore(onDialogs, openDialogs);
  return dialogs.map((dialog, index) => {
    // A question that takes the place of another opens anew: the press on its way was meant for the other.
    const text = dialog.kind === "serverMessages" ? "" : dialog.text;
    // biome-ignore lint/suspicious/noArrayIndexKey: two lists of server messages share their key
    return <GlobalDialog key={`${dialog.modalKey}${index}${text}`} dialog={dialog} />;
  });
}

function GlobalDialog({ dialog }: { dialog: Dialog }) {
  // All share one layer, where Modal lets the one opened last take the input.
  const modal = { layer: ModalLayer.global, onBack: dismissTopDialog };
  switch (dialog.kind) {
    case "message":
      return (
        <Modal {...modal} role="alertdialog" label={dialog.title}>
          <div className={box.box}>
            <h2 className={box.title}>{dialog.title}</h2>
            <ScrollingText className={box.message}>{dialog.text}</ScrollingText>
            <ButtonRow>
              <Button onPress={dialog.close}>{dialog.button}</Button>
            </ButtonRow>
          </div>
        </Modal>
      );
    // Modal focuses the first button of an alertdialog, so Enter answers no unless the user moves
    // on to yes.
    case "question":
      return (
        <Modal {...modal} role="alertdialog" label={dialog.text}>
          <div className={box.box}>
            <ScrollingText className={box.message}>{dialog.text}</ScrollingText>
            <ButtonRow>
              <Button onPress={dialog.answerNo}>{dialog.no}</Button>
              <Button kind="main" onPress={dialog.answerYes}>
                {dialog.yes}
              </Button>
            </ButtonRow>
          </div>
        </Modal>
      );
    case "serverMessages":
      return (
        <Modal {...modal} place="full" label={dialog.title}>
          <ServerMessages dialog={dialog} />
        </Modal>
      );
  }
}

/**
 * The key in GlobalModal leaves the messages out: new ones join the list in place, which keeps its
 * scroll position and lets `aria-live` announce them.
 */
function ServerMessages({ dialog }: { dialog: ServerMessagesDialog }) {
  return (
    <>
      <h2 className={styles.title}>{dialog.title}</h2>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it */}
      <ul className={styles.list} tabIndex={0} aria-live="polite">
        {dialog.messages.map((message) => (
          <li key={message.id} className={styles.message}>
            {message.body}
          </li>
        ))}
      </ul>
      <ButtonRow>
        <Button onPress={dialog.close}>{dialog.button}</Button>
      </ButtonRow>
    </>
  );
}
