import type { MouseEvent } from "react";
import { IconButton } from "#/app/kit/Button";
import { type CalendarTime, DatePicker } from "#/app/kit/inputs/DatePicker";
import { Chapter } from "#/app/kit/layout/Chapter";
import { isKeyboardShown } from "#/app/kit/layout/keyboard";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { PopupMenu } from "#/app/kit/overlays/PopupMenu";
import { useRedraws } from "#/app/kit/Screen";
import type { Levels } from "#/chart/objects/levels";
import { loadString } from "#/core/strings";
import { platform } from "#/platform";
import { ColorView } from "./ColorView";
import type { Form } from "./Form";
import { FormRow } from "./FormRow";
import styles from "./GObjectView.module.css";
import { LevelsView } from "./LevelsView";
import type { Row, Value } from "./rows";

/** The dialog of any object or indicator. It fills the chart page's modal screen, which takes the back key. */
export function GObjectView({ form, cancel }: { form: Form; cancel: () => void }) {
  useRedraws(form);
  const { title, data, view, tapClosesKeyboard } = form.owner.description;

  const chapter = (key: string, rows: readonly Row[]) =>
    rows.length > 0 && (
      <Chapter title={loadString(key)}>
        {rows.map((row) => (
          <FormRow key={row.field} form={form} row={row} line={lineOf(row, rows)} />
        ))}
      </Chapter>
    );

  return (
    <>
      <ToolBar title={loadString(title)} onBack={() => cancel()}>
        <IconButton icon="approve" label={loadString("IDS_OK")} onPress={() => form.approve()} />
      </ToolBar>
      <div className={styles.chapters} onClickCapture={tapClosesKeyboard ? closeKeyboardFirst : undefined}>
        {chapter("IDS_DATA", data)}
        {chapter("IDS_VIEW", view)}
      </div>
      {form.editing && (
        <Editor row={form.editing} value={form.values[form.editing.field]} end={(to) => form.endEdit(to)} />
      )}
    </>
  );
}

/** Rows of one label, a width for each of four lines, are told apart by the row above. */
function lineOf(row: Row, rows: readonly Row[]): string | undefined {
  const repeats = rows.some((other) => other !== row && other.label === row.label);
  return repeats ? rows[rows.indexOf(row) - 1]?.label : undefined;
}

function closeKeyboardFirst(event: MouseEvent): void {
  if (!isKeyboardShown() || event.target instanceof HTMLInputElement) return;
  event.stopPropagation();
  event.preventDefault();
  platform.window.dismissKeyboard();
}

/** What a row opens above the form. */
function Editor({ row, value, end }: { row: Row; value: Value; end: (value?: Value) => void }) {
  const cancel = () => end();
  switch (row.kind) {
    case "choice": {
      const { title, values, text } = row.menu;
      // Counted from 1, so that a value that is not offered marks no row of what stays a radio list.
      return (
        <PopupMenu
          visible
          title={loadString(title)}
          items={values.map((one, index) => ({ label: text(one), command: index + 1 }))}
          selected={values.indexOf(value as number) + 1}
          onCommand={(command) => end(values[command - 1])}
        />
      );
    }
    case "color":
      return <ColorView commit={end} cancel={cancel} />;
    case "time":
      return <DatePicker value={value as CalendarTime} onConfirm={end} onCancel={cancel} />;
    case "levels":
      return <LevelsView levels={value as Levels} commit={end} cancel={cancel} />;
    default:
      return null;
  }
}
