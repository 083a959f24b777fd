/*
 * Shows the levels in a modal where they can be switched, retyped, deleted and added. The rows
 * live in a `LevelsEditor` made from the props, and the controls call its methods, which redraw.
 * Cancel and back go straight to the owner, so the edited rows are dropped; OK goes through the
 * editor, which checks the rows before it hands over a new map.
 */
import { useRef } from "react";
import { flushSync } from "react-dom";
import { Button, ButtonRow, IconButton } from "#/app/kit/Button";
import { CheckBox } from "#/app/kit/inputs/CheckButton";
import { TextField } from "#/app/kit/inputs/Field";
import { Icon } from "#/app/kit/look/Icon";
import { Modal, ModalLayer } from "#/app/kit/overlays/Modal";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import styles from "./LevelsView.module.css";
import { LevelsEditor, type LevelsProps } from "./levels";
import { keysFor } from "./typedNumbers";

export function LevelsView(props: LevelsProps) {
  const editor = useScreen(LevelsEditor, props);
  const list = useRef<HTMLUListElement>(null);
  const title = loadString("IDS_LEVELS");

  const add = () => {
    // The new row has to be in the document before the query below can find it; without
    // `flushSync` React could draw it after this function has returned.
    flushSync(() => editor.addLevel());
    // `addLevel` appends, so the new row is the last one, and `inputmode` picks its text field
    // from among its controls.
    const field = list.current?.querySelector<HTMLInputElement>("li:last-child input[inputmode]");
    field?.focus();
    // With the preset text selected, the first key typed replaces it.
    field?.select();
  };

  return (
    <Modal label={title} layer={ModalLayer.menu} onBack={props.cancel}>
      <h2 className={styles.title}>{title}</h2>
      <ul ref={list} className={styles.rows}>
        {editor.rows.map((row) => (
          <li key={row.id} className={styles.row}>
            <CheckBox label={`${row.text}%`} checked={row.active} onPress={() => editor.changeActive(row)} />
            <TextField
              className={styles.field}
              label={editor.nameOf(row)}
              value={row.text}
              inputMode={keysFor("price")}
              autoComplete="off"
              end={<span className={styles.unit}>%</span>}
              onChange={(text) => editor.editLevel(row, text)}
            />
            <IconButton
              icon="delete"
              label={`${loadString("IDS_DELETE")} ${row.text}%`}
              onPress={() => editor.deleteLevel(row)}
            />
          </li>
        ))}
      </ul>
      <Button kind="text" className={styles.add} onPress={add}>
        <Icon name="add" size={20} />
        {loadString("IDS_ADD")}
      </Button>
      <ButtonRow>
        <Button onPress={props.cancel}>{loadString("IDS_CANCEL")}</Button>
        <Button kind="main" onPress={() => editor.commit()}>
          {loadString("IDS_OK")}
        </Button>
      </ButtonRow>
    </Modal>
  );
}
