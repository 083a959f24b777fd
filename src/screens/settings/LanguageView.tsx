/*
 * Lets the user mark a language in a list and apply it from the tool bar; going back drops the
 * mark.
 */
import { useState } from "react";
import { IconButton } from "#/app/kit/Button";
import { LanguageList } from "#/app/kit/inputs/LanguageList";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import type { FormProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { Panel, Panels } from "./rows";
import { SettingsScreen } from "./SettingsScreen";

/** A tap only marks a language: approving it ends the session and starts the app anew. */
export function LanguageView(props: FormProps) {
  const { root, cancel } = props;
  // The returned screen is not needed, since the mark is React state.
  useScreen(SettingsScreen, props);
  const [marked, mark] = useState(root.kernel.language);
  const commit = () => {
    // Called even if the mark has not moved, and not waited for: the form closes right away.
    void root.languageChanged(marked);
    cancel();
  };
  return (
    <>
      <ToolBar title={loadString("IDS_LANGUAGE")} onBack={cancel}>
        <IconButton icon="approve" label={loadString("IDS_OK")} onPress={commit} />
      </ToolBar>
      <Panels>
        <Panel>
          <LanguageList marked={marked} selectLanguage={mark} />
        </Panel>
      </Panels>
    </>
  );
}
