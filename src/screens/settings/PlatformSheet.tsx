import { useState } from "react";
import { Icon } from "#/app/kit/Icon";
import type { TabProps } from "#/app/kit/root";
import { loadString } from "#/core/strings";
import { LanguageDialog } from "./LanguageDialog";
import { shortLanguageName } from "./languages";
import styles from "./PlatformSheet.module.css";

/** The platform tab: what the user can set. */
export function PlatformSheet({ root }: TabProps) {
  const [choosesLanguage, setChoosesLanguage] = useState(false);
  const { language } = root.kernel;
  return (
    <div className={styles.page}>
      <div className={styles.panel}>
        <Row label="IDS_NETWORK" onPress={() => root.netSettings()} />
        <Row
          label="IDS_LANGUAGE"
          value={shortLanguageName(language)}
          onPress={() => setChoosesLanguage(true)}
        />
      </div>
      {choosesLanguage && (
        <LanguageDialog
          language={language}
          languageChanged={(chosen) => void root.languageChanged(chosen)}
          onClose={() => setChoosesLanguage(false)}
        />
      )}
    </div>
  );
}

function Row({ label, value, onPress }: { label: string; value?: string; onPress: () => void }) {
  return (
    <button type="button" className={styles.row} onClick={onPress}>
      <span className={styles.label}>{loadString(label)}</span>
      <span className={styles.value}>{value}</span>
      <Icon name="open" size={20} />
    </button>
  );
}
