import {
  type MouseEvent,
  type ReactNode,
  type SyntheticEvent,
  useContext,
  useLayoutEffect,
  useRef,
} from "react";
import { createPortal } from "react-dom";
import { addModalBack } from "#/app/kit/backKeys";
import { focusPlace } from "#/app/kit/layout/focus";
import { PageShown, TakesPinch } from "#/app/kit/layout/Page";
import { coverKeys, isCovered } from "./keyCover";
import styles from "./Modal.module.css";
import { coverTaps } from "./taps";

/** What lies above what, however late the lower one opens. */
export enum ModalLayer {
  /** Dialogs of screens and the root's dialog overlay. */
  dialog = 10,
  /** List menus and choices opened from a dialog. */
  menu = 20,
  connecting = 30,
  results = 40,
  /** Message boxes and questions. */
  global = 50,
}

export interface ModalProps {
  /** The accessible name. */
  label: string;
  /** The back key, Escape and, with `closeOnBackdrop`, a tap beside the panel. The owner closes, or not. */
  onBack: () => void;
  closeOnBackdrop?: boolean;
  layer?: ModalLayer;
  /** In the middle, as a sheet that rises from the bottom of a phone (a "form" has more room elsewhere), or over the whole screen. */
  place?: "center" | "sheet" | "form" | "full";
  role?: "dialog" | "alertdialog";
  className?: string;
  children: ReactNode;
}

interface OpenModal {
  readonly element: HTMLElement;
  readonly layer: number;
}

const open: OpenModal[] = [];

const topModal = (): OpenModal | undefined =>
  open.reduce<OpenModal | undefined>((best, one) => (best && best.layer > one.layer ? best : one), undefined);

/** Only the top dialog takes input. */
function settleInput(): void {
  const top = topModal();
  const page = document.getElementById("root");
  if (page) page.inert = top !== undefined;
  for (const modal of open) modal.element.inert = modal !== top;
}

/** Where the focus goes when a dialog has closed. A dialog that opens in the same moment, as from a menu, inherits it. */
let toFocus: Element | null = null;

/** Later in this turn: it costs styles and layout of the whole page, which one dialog after another does not need. */
function leaveTo(element: Element | null): void {
  toFocus = element;
  queueMicrotask(() => {
    settleInput();
    if (toFocus instanceof HTMLElement && toFocus.isConnected) {
      const isWholePage = toFocus.tabIndex < 0;
      if (!isWholePage) coverKeys(toFocus);
      focusPlace(formOf(toFocus) ?? toFocus);
    }
    toFocus = null;
  });
}

/** An answer does not get the focus back: the key that closed the dialog, pressed twice, would send it again. */
function formOf(element: HTMLElement): HTMLElement | null | undefined {
  const answers = element.closest("[data-answers]");
  return answers?.closest<HTMLElement>("[aria-modal]") ?? answers?.parentElement;
}

// React hands events of a portal on to the component that drew it, which may be a row with a tap of its own.
const keepInside = (event: SyntheticEvent) => event.stopPropagation();

/** A window above the page. What is beneath is dimmed and takes no input. */
export function Modal(props: ModalProps) {
  const { layer = ModalLayer.dialog, place = "center" } = props;
  const shown = useContext(PageShown);
  // A form may need to be enlarged to be read.
  const takesPinch = useContext(TakesPinch) && place !== "full";
  const overlay = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const latest = useRef(props);
  latest.current = props;

  useLayoutEffect(() => {
    if (!shown || !overlay.current) return;
    const before = toFocus ?? document.activeElement;
    toFocus = null;
    const modal = { element: overlay.current, layer };
    open.push(modal);
    const forgetBack = addModalBack(layer, () => {
      if (!isCovered(modal.element)) latest.current.onBack();
    });
    settleInput();
    coverTaps({});
    const isQuestion = latest.current.role === "alertdialog";
    // These come up by themselves: a press on its way was meant for what lay there before.
    if (isQuestion || layer === ModalLayer.connecting) coverKeys(overlay.current);
    if (!panel.current?.contains(document.activeElement)) {
      // Messages and questions are answered with Enter; the refusing button stands first.
      const button = isQuestion && panel.current?.querySelector("button");
      (button || panel.current)?.focus({ preventScroll: true });
    }
    // On a page that two fingers have enlarged it may have come up beside what they look at.
    panel.current?.scrollIntoView({ block: "start", inline: "start" });
    return () => {
      forgetBack();
      open.splice(open.indexOf(modal), 1);
      // What lay beneath lights up slowly.
      coverTaps({ zIndex: String(topModal()?.layer ?? 1) }, styles.leaving);
      leaveTo(before);
    };
  }, [shown, layer]);

  const tapBeside = (event: MouseEvent) => {
    event.stopPropagation();
    if (props.closeOnBackdrop && event.target === event.currentTarget) props.onBack();
  };

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: the tap beside the panel; the keyboard has Escape
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above
    <div
      ref={overlay}
      className={styles.overlay}
      data-place={place}
      data-takes-pinch={takesPinch || undefined}
      style={{ zIndex: layer }}
      hidden={!shown}
      onClick={tapBeside}
      onPointerDown={keepInside}
    >
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles are dialogs */}
      <div
        ref={panel}
        className={`${styles.panel} ${props.className ?? ""}`}
        role={props.role ?? "dialog"}
        aria-modal="true"
        aria-label={props.label}
        tabIndex={-1}
      >
        {props.children}
      </div>
    </div>,
    document.body,
  );
}
