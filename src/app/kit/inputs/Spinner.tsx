import { type PointerEvent, useEffect, useRef, useState } from "react";
import { Icon } from "#/app/kit/look/Icon";
import styles from "./Spinner.module.css";

const REPEAT_MS = 200;

/** Turns the touch of a button into steps: one at the release, and more while it is held. */
export class HeldButton {
  private timer: ReturnType<typeof setInterval> | undefined;

  constructor(private readonly step: () => void) {}

  press(): void {
    this.leave();
    this.timer = setInterval(this.step, REPEAT_MS);
  }

  /** The finger slid off, or the button went away: no last step. */
  leave(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  release(): void {
    if (this.timer === undefined) return;
    this.leave();
    this.step();
  }
}

export interface SpinnerProps {
  /** Plus; left out, minus. */
  increase?: boolean;
  onChange: () => void;
  disabled?: boolean;
  /** What is stepped, for screen readers. */
  label?: string;
}

export function Spinner({ increase = false, onChange, disabled = false, label = "" }: SpinnerProps) {
  const latest = useRef({ onChange, disabled });
  latest.current = { onChange, disabled };
  const [held] = useState(
    () =>
      new HeldButton(() => {
        if (!latest.current.disabled) latest.current.onChange();
      }),
  );
  useEffect(() => () => held.leave(), [held]);

  const press = (event: PointerEvent<HTMLButtonElement>) => {
    if (event.button !== 0) return;
    // A finger is otherwise tied to what it touched first, and never seems to leave the button.
    (event.target as Element).releasePointerCapture(event.pointerId);
    held.press();
  };

  return (
    <button
      type="button"
      className={styles.spinner}
      aria-label={`${label} ${increase ? "+" : "−"}`.trim()}
      disabled={disabled}
      onPointerDown={press}
      onPointerUp={() => held.release()}
      onPointerLeave={() => held.leave()}
      onPointerCancel={() => held.leave()}
      onContextMenu={(event) => event.preventDefault()}
      onClick={(event) => {
        // The keyboard: the pointer has stepped already.
        if (event.detail === 0) onChange();
      }}
    >
      <Icon name={increase ? "add" : "remove"} size={20} />
    </button>
  );
}
