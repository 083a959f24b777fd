import type { ReactNode } from "react";
import { Button, ButtonRow } from "#/app/kit/Button";
import { loadString } from "#/core/strings";
import type { TradeDialog } from "#/trading/TradeDialog";
import styles from "./TradeForm.module.css";

export interface TradeFormProps {
  dialog: Pick<TradeDialog, "processing" | "cancelable" | "close">;
  title: string;
  /** A button beside the title. */
  end?: ReactNode;
  /** The button that sends the request. */
  confirm: {
    label: string;
    /** Tells the side of the deal. */
    color: string;
    disabled?: boolean;
    press: () => void;
  };
  children: ReactNode;
}

/** The frame of the trading dialogs: what is asked for scrolls, the two answers to it stay in sight. */
export function TradeForm({ dialog, title, end, confirm, children }: TradeFormProps) {
  return (
    <div className={styles.form}>
      <header className={styles.head}>
        <h2 className={styles.title}>{title}</h2>
        {end}
      </header>
      <div className={styles.body}>{children}</div>
      <ButtonRow>
        <Button disabled={!dialog.cancelable} onPress={() => dialog.close()}>
          {loadString("IDS_CANCEL")}
        </Button>
        <SideButton {...confirm} busy={dialog.processing} />
      </ButtonRow>
    </div>
  );
}

export interface SideButtonProps {
  label: string;
  /** Of the fill. */
  color: string;
  disabled?: boolean;
  /** Something is under way: the button shows that and takes no tap. */
  busy?: boolean;
  press: () => void;
}

/** The main button in the colour of what it does. */
export function SideButton({ label, color, disabled, busy, press }: SideButtonProps) {
  return (
    <span className={styles.side} style={{ "--side": color } as React.CSSProperties}>
      <Button kind="main" className={styles.confirm} disabled={disabled || busy} onPress={press}>
        {busy ? <span className={styles.busy} role="progressbar" aria-label={label} /> : label}
      </Button>
    </span>
  );
}
