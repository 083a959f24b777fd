/*
 * Draws a search box that holds no text of its own: each edit goes up through `onChange` and
 * returns as `value`, while Enter merely drops the focus.
 */
import { Icon } from "#/app/kit/look/Icon";
import { loadString } from "#/core/strings";
import styles from "./SearchField.module.css";

/** Narrows a list of instruments with every letter. */
export function SearchField(props: { value: string; onChange: (text: string) => void }) {
  // Doubles as the accessible name, since the icon adds none to the enclosing label.
  const label = loadString("IDS_LOOK_FIELD");
  return (
    <label className={styles.field}>
      <Icon name="search" size={20} />
      <input
        type="search"
        aria-label={label}
        placeholder={label}
        value={props.value}
        autoComplete="off"
        autoCapitalize="off"
        autoCorrect="off"
        spellCheck={false}
        enterKeyHint="search"
        onChange={(event) => props.onChange(event.target.value)}
        onKeyDown={(event) => event.key === "Enter" && event.currentTarget.blur()}
      />
    </label>
  );
}
