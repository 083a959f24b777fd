/*
 * Draws one button for each language that `composeLanguages` gives, marks the current one and
 * hands the key of a tapped one to the owner.
 */
import { FlagPicture } from "#/app/kit/look/Flag";
import { Icon } from "#/app/kit/look/Icon";
import styles from "./LanguageList.module.css";
import { composeLanguages } from "./languages";

/** The English name goes to the next line whole: cut in two, it is scrambled among right-to-left words. */
const unbrokenBrackets = (label: string) => label.replace(/\(.*\)/, (name) => name.replaceAll(" ", "\u00a0"));

/**
 * Keeps no state: the mark moves only when the owner passes another `marked`. If no key equals it,
 * no row is marked.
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
            <span className={styles.name}>{unbrokenBrackets(label)}</span>
            {key === props.marked && <Icon name="approve" size={20} />}
          </button>
        </li>
      ))}
    </ul>
  );
}
