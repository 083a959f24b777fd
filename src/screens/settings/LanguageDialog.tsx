/*
 * Lists the languages with their flags in a sheet and marks the one in use. It keeps no state of
 * its own: a tap hands the language's key to the caller, who also decides what closing does.
 */
import { Button, ButtonRow } from "#/app/kit/Button";
import { FlagPicture } from "#/app/kit/Flag";
import { Icon } from "#/app/kit/Icon";
import { Modal } from "#/app/kit/Modal";
import { loadString } from "#/core/strings";
import styles from "./LanguageDialog.module.css";
import { composeLanguages } from "./languages";

export interface LanguageDialogProps {
  /** In use. */
  language: number;
  /** A tap applies the language at once, and the app starts anew in it. */
  languageChanged: (language: number) => void;
  /**
   * Shared by the close button and the modal's way back; choosing a language does not call it.
   */
  onClose: () => void;
}

export function LanguageDialog({ language, languageChanged, onClose }: LanguageDialogProps) {
  // `aria-current` is undefined for the other languages because React would write a false one out
  // as an attribute.
  return (
    <Modal label={loadString("IDS_CHOOSE_LANGUAGE")} place="sheet" closeOnBackdrop onBack={onClose}>
      <ul className={styles.languages}>
        {composeLanguages().map(({ key, label, flag }) => (
          <li key={key}>
            <button
              type="button"
              className={styles.language}
              aria-current={key === language || undefined}
              onClick={() => languageChanged(key)}
            >
              <FlagPicture name={flag} />
              <span className={styles.name}>{label}</span>
              {key === language && <Icon name="approve" size={20} />}
            </button>
          </li>
        ))}
      </ul>
      <ButtonRow>
        <Button onPress={onClose}>{loadString("IDS_CLOSE_BTN")}</Button>
      </ButtonRow>
    </Modal>
  );
}
