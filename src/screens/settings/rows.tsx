/*
 * Supplies the page frame and the rows from which the settings pages are built. Rows hold no
 * settings: they show the value they are given and report a change, and the owner has to pass the
 * new value back. The one piece of state here is whether the menu of a choice is open.
 */
import { type ReactNode, useState } from "react";
import { useBackKey } from "#/app/kit/backKeys";
import { Switch } from "#/app/kit/inputs/Switch";
import { KeyboardAvoidingViewWR } from "#/app/kit/layout/KeyboardRoom";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Icon, type IconName } from "#/app/kit/look/Icon";
import { PopupMenu } from "#/app/kit/overlays/PopupMenu";
import { loadString } from "#/core/strings";
import { sorted } from "#/trading/lists/sorting";
import styles from "./rows.module.css";

// What the settings pages are made of. Titles and labels are keys of texts.

/** The tool bar's arrow applies what was changed; the back key drops it. */
export function FormPage(props: { title: string; commit(): void; cancel(): void; children: ReactNode }) {
  useBackKey(() => {
    props.cancel();
    return true;
  });
  return (
    <KeyboardAvoidingViewWR className={styles.form}>
      <ToolBar title={loadString(props.title)} onBack={props.commit} />
      <Panels>{props.children}</Panels>
    </KeyboardAvoidingViewWR>
  );
}

export function Panels({ children }: { children: ReactNode }) {
  return <div className={styles.panels}>{children}</div>;
}

/**
 * Without a title there is neither a heading nor a name for the section.
 */
export function Panel({ title, children }: { title?: string; children: ReactNode }) {
  const heading = title && loadString(title);
  return (
    <section className={styles.section} aria-label={heading}>
      {heading && <h2 className={styles.heading}>{heading}</h2>}
      <div className={styles.panel}>{children}</div>
    </section>
  );
}

interface LinkRowProps {
  label: string;
  /**
   * Ready text, unlike the label, and shown as it is. When empty it is left out.
   */
  value?: string;
  icon?: IconName;
  disabled?: boolean;
  onPress(): void;
}

/** Leads somewhere. */
export function LinkRow({ label, value, icon = "open", disabled, onPress }: LinkRowProps) {
  return (
    <button type="button" className={styles.link} disabled={disabled} onClick={onPress}>
      <span className={styles.label}>{loadString(label)}</span>
      {value && <span className={styles.value}>{value}</span>}
      <Icon name={icon} size={20} />
    </button>
  );
}

/**
 * The new state is worked out from `on`, so the switch moves only when the owner redraws with the
 * changed value.
 */
export function SwitchRow({
  label,
  on,
  onChange,
}: {
  label: string;
  on: boolean;
  onChange(on: boolean): void;
}) {
  return (
    <div className={styles.row}>
      <Switch label={loadString(label)} on={on} onChange={() => onChange(!on)} />
    </div>
  );
}

/** `draw` gets the label's text, to name its field by. */
export function FieldRow({ label, draw }: { label: string; draw(label: string): ReactNode }) {
  // Loaded once, so the visible text and the name given to the field are the same.
  const text = loadString(label);
  return (
    <div className={styles.field}>
      <span>{text}</span>
      {draw(text)}
    </div>
  );
}

export type Choice<Value> = readonly [value: Value, text: string];

/**
 * Sorts by the text shown, so the order may differ from one language to another. Choices with an
 * order of their own should not go through here.
 */
export const byText = <Value,>(choices: readonly Choice<Value>[]): Choice<Value>[] =>
  sorted(choices, ([, text]) => text, false);

interface ChoiceRowProps<Value> {
  label: string;
  choices: readonly Choice<Value>[];
  value: Value;
  /** Stands for a stored value that is none of the choices. */
  otherText?: string;
  disabled?: boolean;
  /**
   * Also called when the user picks the value that is already chosen.
   */
  onChange(value: Value): void;
}

/** Shows what is chosen, and offers the choices in a menu. */
export function ChoiceRow<Value>(props: ChoiceRowProps<Value>) {
  const { label, choices } = props;
  const [open, setOpen] = useState(false);
  // Compared with `===`, so object values must be the same instance. With no match this is -1: the
  // row falls back to `otherText`, and the menu gets 0 as its selection, which is the command of
  // no item.
  const index = choices.findIndex(([value]) => value === props.value);
  return (
    <>
      <LinkRow
        label={label}
        value={choices[index]?.[1] ?? props.otherText}
        icon="select_arrow"
        disabled={props.disabled}
        onPress={() => setOpen(true)}
      />
      <PopupMenu
        visible={open}
        title={loadString(label)}
        items={choices.map(([, text], i) => ({ label: text, command: i + 1 }))}
        selected={index + 1}
        onCommand={(command) => {
          // Closes the menu whatever the command, including one that picks nothing.
          setOpen(false);
          // Commands start at 1: the second item sends 2 and gives `choices[1]`. Zero and below
          // leave the value alone.
          if (command > 0) props.onChange(choices[command - 1][0]);
        }}
      />
    </>
  );
}
