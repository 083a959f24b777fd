import { Button, ButtonRow } from "#/app/kit/Button";
import styles from "./MessageBox.module.css";
import { ScrollingText } from "./ScrollingText";

export interface MessageBoxProps {
  message: string;
  positive_button: string;
  commit: () => void;
  /** Left out, the confirming button stands alone. */
  negative_button?: string;
  cancel: () => void;
}

/** A question or notice as the content of a screen's own `Modal`. Neither button closes it: the owner does. */
export function MessageBox({ message, positive_button, commit, negative_button, cancel }: MessageBoxProps) {
  return (
    <div className={styles.box}>
      <ScrollingText className={styles.message}>{message}</ScrollingText>
      <ButtonRow>
        {negative_button && <Button onPress={cancel}>{negative_button}</Button>}
        <Button kind="main" onPress={commit}>
          {positive_button}
        </Button>
      </ButtonRow>
    </div>
  );
}

/** A notice with one button that leaves. */
export function MessageBox3(props: { message: string; confirm_button: string; cancel: () => void }) {
  return (
    <div className={styles.box}>
      <ScrollingText className={styles.message}>{props.message}</ScrollingText>
      <ButtonRow>
        <Button onPress={props.cancel}>{props.confirm_button}</Button>
      </ButtonRow>
    </div>
  );
}
