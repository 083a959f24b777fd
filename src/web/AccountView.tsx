/*
 * Draws the personal area once its page has been on show, and keeps it mounted afterwards while
 * the area is ready. The area holds the state and asks for redraws; the web view reports requests
 * and page states back to it. Nothing is drawn before that, and a text takes the place of the
 * pages when the version is not supported.
 */
import { useContext, useState } from "react";
import { IconButton } from "#/app/kit/Button";
import { useBackKey } from "#/app/kit/backKeys";
import { KeyboardAvoidingViewWR } from "#/app/kit/layout/KeyboardRoom";
import { PageShown } from "#/app/kit/layout/Page";
import { useRedraws } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import styles from "./AccountView.module.css";
import { Pages } from "./Pages";
import type { PersonalArea } from "./PersonalArea";
import { saveFile } from "./utilities";

interface Props {
  area: PersonalArea;
  /** The back key turns its pages. */
  takesBackKey: boolean;
}

export function AccountView({ area, takesBackKey }: Props) {
  useRedraws(area);
  // When takesBackKey is false the area is not asked, so its pages do not turn.
  useBackKey(() => takesBackKey && area.onBackPressed());
  const shown = useContext(PageShown);
  // No site runs beside the trading before the user has come to see it. From then on it stays, with what was typed.
  const [seen, setSeen] = useState(false);
  // Ready but never shown gives false; shown gives true, and it stays true when the page is
  // hidden. When the area stops being ready, seen falls back to false too, and the page must be
  // shown again.
  const drawn = area.ready && (seen || shown);
  // Setting state while rendering makes React render again at once; the comparison ends that, as
  // the next pass finds both equal.
  if (drawn !== seen) setSeen(drawn);

  if (!drawn) return null;
  if (!area.versionSupported) return <p className={styles.update}>{loadString("IDS_UPDATE_APP")}</p>;
  return (
    <KeyboardAvoidingViewWR className={styles.area}>
      {area.error && (
        <div className={styles.errorBar}>
          <IconButton icon="refresh" label={loadString("IDS_REFRESH")} onPress={() => area.reload()} />
          <IconButton icon="home" label={loadString("IDS_HOME_PAGE")} onPress={() => area.home()} />
        </div>
      )}
      <Pages
        ref={area.attach}
        name="account"
        label={loadString("IDS_PRIVATE_AREA")}
        lkSettings={area.owner.lkSettings}
        url={area.url}
        waiting={area.waiting}
        onFilter={(url) => area.onFilterRequest(url)}
        onState={(state) => area.onStateChanged(state)}
        onDownload={(url) => void saveFile(url)}
      />
    </KeyboardAvoidingViewWR>
  );
}
