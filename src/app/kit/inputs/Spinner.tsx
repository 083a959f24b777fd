import { type PointerEvent, useEffect, useRef, useState } from "react";
import { isKeyboardShown } from "#/app/kit/layout/keyboard";
import { Icon } from "#/app/kit/look/Icon";
import { isHeld } from "#/app/kit/overlays/taps";
import styles from "./Spinner.module.css";

const REPEAT_MS = 200;

/** Steps on while the finger rests. A tap is over by the first beat. */
export class HeldButton {
  private timer: ReturnType<typeof setInterval> | undefined;
  /** The click that follows a hold belongs to it, and a held key clicks on and on. */
  isHeld = false;

  constructor(private readonly step: (isHeld: boolean) => void) {}

  /** `isHeld` tells whether the press still counts. */
  press(isHeld: () => boolean): void {
    this.leave();
    this.isHeld = false;
    let beats = 0;
    this.timer = setInterval(() => {
      if (!isHeld()) this.leave();
      else if (++beats > 1) {
        this.isHeld = true;
        this.step(true);
      }
    }, REPEAT_MS);
  }

  click(): void {
    this.step(this.isHeld);
    this.isHeld = false;
  }

  leave(): void {
    clearInterval(this.timer);
  }
}

export interface SpinnerProps {
  /** Plus; left out, minus. */
  increase?: boolean;
  onChange: (isHeld: boolean) => void;
  disabled?: boolean;
  /** What is stepped, for screen readers. */
  label?: string;
}

export function Spinner({ increase = false, onChange, disabled = false, label = "" }: SpinnerProps) {
  const latest = useRef({ onChange, disabled });
  latest.current = { onChange, disabled };
  const [held] = useState(
    () =>
      new HeldButton((isHeld) => {
        if (!latest.current.disabled) latest.current.onChange(isHeld);
      }),
  );
  useEffect(() => () => held.leave(), [held]);

  const press = (event: PointerEvent<HTMLButtonElement>) => {
    if (event.button !== 0) return;
    // A finger is otherwise tied to what it touched first, and never seems to leave the button.
    (event.target as Element).releasePointerCapture(event.pointerId);
    const button = event.currentTarget;
    held.press(() => isHeld(button));
  };

  return (
    <button
      type="button"
      className={styles.spinner}
      aria-label={`${label} ${increase ? "+" : "−"}`.trim()}
      disabled={disabled}
      onPointerDown={press}
      onMouseDown={(event) => {
        // Were the focus to leave the field, the keyboard would go, and the next tap meet something else.
        if (isKeyboardShown()) event.preventDefault();
      }}
      onPointerUp={() => held.leave()}
      onPointerLeave={() => held.leave()}
      onPointerCancel={() => held.leave()}
      onContextMenu={(event) => event.preventDefault()}
      onKeyDown={({ repeat }) => {
        held.isHeld = repeat;
      }}
      onClick={() => held.click()}
    >
      <Icon name={increase ? "add" : "remove"} size={20} />
    </button>
  );
}
