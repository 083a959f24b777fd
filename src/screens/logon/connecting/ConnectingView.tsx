/*
 * Draws one of two faces from its props and holds no state. Both the OK of the failure and the
 * Cancel of a running attempt call the same disconnect, so the owner decides what closing means.
 */
import { Button, ButtonRow } from "#/app/kit/Button";
import type { ConnectingProps } from "#/app/kit/root";
import { loadString } from "#/core/strings";
import { ConnectingPicture, InterruptedPicture } from "./ConnectingPictures";
import styles from "./ConnectingView.module.css";

/** Follows an attempt to connect; an error text turns it into the report of the failure. */
export function ConnectingView({ netError, netServer, netStatus, disconnect, netSettings }: ConnectingProps) {
  // Only an empty text means that nothing has failed. The alert role has the error read out at
  // once.
  if (netError !== "") {
    return (
      <>
        <div className={styles.face} role="alert">
          <InterruptedPicture />
          <h2 className={styles.title}>{loadString("IDS_ERROR")}</h2>
          <p className={styles.text}>{netError}</p>
        </div>
        <ButtonRow>
          <Button onPress={disconnect}>{loadString("IDS_OK")}</Button>
        </ButtonRow>
      </>
    );
  }
  // The status role announces each new text without interrupting, and dir keeps the server name
  // readable on a right-to-left page.
  return (
    <>
      <div className={styles.face}>
        <ConnectingPicture />
        <p className={styles.server} dir="ltr">
          {netServer}
        </p>
        <p className={styles.status} role="status">
          {netStatus}
        </p>
        <Button kind="text" className={styles.settings} onPress={netSettings}>
          {loadString("IDS_CONNECTION_SETTINGS")}
        </Button>
      </div>
      <ButtonRow>
        <Button onPress={disconnect}>{loadString("IDS_CANCEL")}</Button>
      </ButtonRow>
    </>
  );
}
