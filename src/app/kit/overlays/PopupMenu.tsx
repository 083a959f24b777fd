import { type KeyboardEvent, memo, type ReactNode, useEffect, useRef } from "react";
import { Virtualizer, type VirtualizerHandle } from "virtua";
import { Button } from "#/app/kit/Button";
import { RadioButton } from "#/app/kit/inputs/RadioButton";
import { Flag } from "#/app/kit/look/Flag";
import { loadString } from "#/core/strings";
import { searchText } from "#/core/typedText";
import { platform } from "#/platform";
import { Modal, ModalLayer } from "./Modal";
import styles from "./PopupMenu.module.css";

export interface MenuItem {
  label: string;
  /** What a tap reports. */
  command?: number;
  disabled?: boolean;
  /** With `disabled`, a heading. */
  title?: boolean;
  /** A line below the row. */
  separator?: boolean;
  icon?: ReactNode;
  /** Of a row that switches something: tells a screen reader what its icon shows. */
  checked?: boolean;
  /** A country's two letters give the row its flag. */
  value?: string | number;
  isCountry?: boolean;
  openAccount?: boolean;
}

export interface PopupMenuProps {
  visible: boolean;
  /** "" for none. */
  title: string;
  items: readonly MenuItem[];
  /** The marked row's command makes it a list of radio buttons; absent or -1, a plain list. */
  selected?: number;
  /** The command of the tapped row, or -1. The menu stays until the owner clears `visible`. */
  onCommand: (command: number) => void;
}

const NO_SELECTION = -1;
const CANCELLED = -1;
const NO_ROW = -1;
/** Shorter lists are drawn whole. */
const LONG_LIST = 40;
const ROW_HEIGHT = 48;
/** The rows that the window can hold, so that the first picture is complete. */
const firstRows = () => Math.ceil(platform.window.height / ROW_HEIGHT);

export const PopupMenu = memo(function PopupMenu(props: PopupMenuProps) {
  return props.visible ? <OpenMenu {...props} /> : null;
});

function OpenMenu({ title, items, selected = NO_SELECTION, onCommand }: PopupMenuProps) {
  const rows = useRef<HTMLDivElement>(null);
  const list = useRef<VirtualizerHandle>(null);
  /** The row that the focus is on its way to. */
  const goal = useRef(NO_ROW);
  const cancel = () => onCommand(CANCELLED);
  const isRadio = selected !== NO_SELECTION;

  const focusRow = (index: number) => {
    goal.current = index;
    // A row far away is not drawn yet, and can take the focus only some frames after it is.
    const focus = (frames: number) => {
      if (goal.current !== index) return;
      const row = rows.current?.querySelector<HTMLElement>(`[data-row="${index}"] :is(button, input)`);
      if (!row) list.current?.scrollToIndex(index, { align: "nearest" });
      row?.focus();
      if (frames === 0 || (row && row === document.activeElement)) goal.current = NO_ROW;
      else requestAnimationFrame(() => focus(frames - 1));
    };
    focus(30);
  };

  // So that the keys below work at once, and the user sees what is chosen.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the menu opens
  useEffect(() => {
    const chosen = isRadio ? items.findIndex((item) => item.command === selected) : -1;
    if (chosen < 0) rows.current?.focus({ preventScroll: true });
    else focusRow(chosen);
  }, []);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    if (event.key === "Enter" && isRadio) {
      // The same stroke would go on to press the button that opened the menu and gets the focus back.
      event.preventDefault();
      return (event.target as HTMLElement).click();
    }
    const index = nextRow(items, focusedRow(), event.key, isRadio);
    if (index === undefined) return;
    event.preventDefault();
    focusRow(index);
  };

  const focusedRow = () => {
    if (goal.current !== NO_ROW) return goal.current;
    const row = document.activeElement?.closest<HTMLElement>("[data-row]");
    return row ? Number(row.dataset.row) : NO_ROW;
  };

  const drawRow = (item: MenuItem, index: number) => (
    <div
      key={index}
      data-row={index}
      className={styles.row}
      data-separator={item.separator || isRadio || undefined}
    >
      {isRadio ? (
        <RadioButton
          className={styles.radio}
          label={item.label}
          selected={item.command === selected}
          onPress={() => onCommand(item.command ?? CANCELLED)}
        />
      ) : (
        <Row item={item} onPress={() => onCommand(item.command ?? CANCELLED)} />
      )}
    </div>
  );

  return (
    <Modal
      label={title || items.find((item) => item.title)?.label || loadString("IDS_MENU")}
      layer={ModalLayer.menu}
      place="sheet"
      closeOnBackdrop
      onBack={cancel}
    >
      {title && (
        // biome-ignore lint/a11y/useKeyWithClickEvents: a tap beside the rows; the keyboard has Escape
        <h2 className={styles.title} onClick={cancel}>
          {title}
        </h2>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys of all rows */}
      <div
        ref={rows}
        className={styles.rows}
        role={isRadio ? "radiogroup" : undefined}
        tabIndex={-1}
        onKeyDown={onKeyDown}
      >
        {items.length > LONG_LIST ? (
          <Virtualizer ref={list} data={items} itemSize={ROW_HEIGHT} ssrCount={firstRows()}>
            {drawRow}
          </Virtualizer>
        ) : (
          items.map(drawRow)
        )}
      </div>
      <div className={styles.foot}>
        <Button className={styles.cancel} onPress={cancel}>
          {loadString("IDS_CANCEL")}
        </Button>
      </div>
    </Modal>
  );
}

function Row({ item, onPress }: { item: MenuItem; onPress: () => void }) {
  if (item.title && item.disabled) return <p className={styles.heading}>{item.label}</p>;
  return (
    <button
      type="button"
      className={styles.item}
      disabled={item.disabled}
      aria-pressed={item.checked}
      onClick={onPress}
    >
      {!item.title && (item.icon ?? <Flag country={item.value} />)}
      <span className={styles.label}>{item.label}</span>
    </button>
  );
}

/** Where a key leads: arrows, Home and End, and letters to the next row that begins with them. */
export function nextRow(
  items: readonly MenuItem[],
  from: number,
  key: string,
  anyRow = false,
): number | undefined {
  const usable = (item: MenuItem) => anyRow || !item.disabled;
  const rows = items.map((item, index) => ({ item, index })).filter(({ item }) => usable(item));
  const after = rows.filter(({ index }) => index > from);
  const before = rows.filter(({ index }) => index < from);
  switch (key) {
    case "ArrowDown":
      return (after[0] ?? rows[0])?.index;
    case "ArrowUp":
      return (before.at(-1) ?? rows.at(-1))?.index;
    case "Home":
      return rows[0]?.index;
    case "End":
      return rows.at(-1)?.index;
  }
  const letter = searchText(key);
  if (letter.length !== 1 || key === " ") return undefined;
  return [...after, ...rows].find(({ item }) => searchText(item.label).startsWith(letter))?.index;
}
