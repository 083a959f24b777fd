import type { CSSProperties, ReactNode } from "react";
import { Button, ButtonRow } from "#/app/kit/Button";
import { loadString } from "#/core/strings";
import type { TradeDialog } from "./TradeDialog";
import styles from "./TradeForm.module.css";

export interface TradeFormProps {
  dialog: Pick<TradeDialog, "processing" | "cancelable" | "close"> &
    Partial<Pick<TradeDialog, "touched" | "lifted">>;
  /** A text, or tabs in its place. */
  title: ReactNode;
  /** A button beside the title. */
  end?: ReactNode;
  /** Stands above what scrolls, and above both columns. */
  top?: ReactNode;
  /** One height for whatever it holds, so that its tabs stay under the finger. */
  tall?: boolean;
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

/** Where the second column begins on a low, wide screen. Elsewhere there is one. */
export const ColumnBreak = () => <div className={styles.break} />;

/** Stands still on a low, wide screen while the second one scrolls. Its price alone would cover the rest of it. */
export const FirstColumn = (props: { children: ReactNode }) => (
  <div className={styles.first}>{props.children}</div>
);

/** Stays in sight while the rest scrolls. */
export const Pinned = (props: { children: ReactNode }) => (
  <div className={styles.pinned}>{props.children}</div>
);

/** The frame of the trading dialogs: what is asked for scrolls, the two answers to it stay in sight. */
export function TradeForm({ dialog, title, end, top, tall, confirm, children }: TradeFormProps) {
  const { processing } = dialog;
  return (
    <div
      className={styles.form}
      data-tall={tall || undefined}
      style={{ "--side": confirm.color } as CSSProperties}
      onPointerDown={({ target }) => {
        if ((target as Element).closest("[data-answers]")) dialog.touched?.();
      }}
      onPointerUp={() => dialog.lifted?.()}
      onPointerLeave={() => dialog.lifted?.()}
    >
      <div className={styles.head}>
        {typeof title === "string" ? <h2 className={styles.title}>{title}</h2> : title}
        {end}
      </div>
      {top}
      <div className={styles.body}>
        <div className={styles.columns}>{children}</div>
      </div>
      <ButtonRow>
        <Button disabled={!dialog.cancelable} onPress={() => dialog.close()}>
          {loadString("IDS_CANCEL")}
        </Button>
        <Button
          kind="main"
          className={styles.confirm}
          disabled={confirm.disabled}
          busy={processing}
          onPress={confirm.press}
        >
          {confirm.label}
        </Button>
      </ButtonRow>
    </div>
  );
}
