/*
 * Draws a section whose heading button toggles local state, open at first. Folded content stays
 * mounted, so its state survives, while `inert` keeps focus and clicks out.
 */
import { type ReactNode, useId, useState } from "react";
import { Icon } from "#/app/kit/look/Icon";
import styles from "./Chapter.module.css";

/** A group that its heading folds away. */
export function Chapter(props: { title: string; children: ReactNode }) {
  const [expanded, setExpanded] = useState(true);
  // Links the button to its fold, and stays unique with several chapters on a page.
  const id = useId();
  return (
    <section>
      <h2>
        <button
          type="button"
          className={styles.header}
          aria-expanded={expanded}
          aria-controls={id}
          onClick={() => setExpanded(!expanded)}
        >
          {props.title}
          <Icon name="select_arrow" size={20} />
        </button>
      </h2>
      <div id={id} className={styles.fold} data-folded={!expanded || undefined} inert={!expanded}>
        <div className={styles.content}>{props.children}</div>
      </div>
    </section>
  );
}
