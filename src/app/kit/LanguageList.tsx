/*
 * Lists the languages as buttons and reports the key of the pressed one; the mark follows the
 * parent's value, as no choice is kept here.
 */
import { FlagPicture } from "./Flag";
import { Icon } from "./Icon";
import styles from "./LanguageList.module.css";
import { composeLanguages } from "./languages";

/**
 * If marked matches no key, no row is marked. The undefined leaves aria-current out of unmarked
 * rows.
 */
export function LanguageList(props: { marked: number; selectLanguage: (language: number) => void }) {
  return (
    <ul className={styles.languages}>
      {composeLanguages().map(({ key, label, flag }) => (
        <li key={key}>
          <button
            type="button"
            className={styles.language}
            aria-current={key === props.marked || undefined}
            onClick={() => props.selectLanguage(key)}
          >
            <FlagPicture name={flag} />
            <span className={styles.name}>{label}</span>
            {key === props.marked && <Icon name="approve" size={20} />}
          </button>
        </li>
      ))}
    </ul>
  );
}
