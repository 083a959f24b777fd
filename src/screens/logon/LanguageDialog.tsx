import { Button, ButtonRow } from "#/app/kit/Button";
import { LanguageList } from "#/app/kit/inputs/LanguageList";
import { Modal } from "#/app/kit/overlays/Modal";
import { loadString } from "#/core/strings";

export interface LanguageDialogProps {
  /** In use. */
  language: number;
  /** A tap applies the language at once, and the app starts anew in it. */
  languageChanged: (language: number) => void;
  onClose: () => void;
}

export function LanguageDialog({ language, languageChanged, onClose }: LanguageDialogProps) {
  return (
    <Modal label={loadString("IDS_CHOOSE_LANGUAGE")} place="sheet" closeOnBackdrop onBack={onClose}>
      <LanguageList marked={language} selectLanguage={languageChanged} />
      <ButtonRow>
        <Button onPress={onClose}>{loadString("IDS_CLOSE_BTN")}</Button>
      </ButtonRow>
    </Modal>
  );
}
