import { Screen, useRedraws } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import styles from "./ToolView.module.css";

const SHOWN_MS = 3000;

/** The strip that says that a lost connection is back. The app root owns it and tells it when. */
export class ToolViewComponent extends Screen<{ onToolActivationEvent: () => void }> {
  toolActive = false;
  /** The user's tap folds the strip away before its time is up. */
  folded = false;

  showToolView(): void {
    this.toolActive = true;
    this.folded = false;
    this.redraw();
    setTimeout(() => this.hideToolView(), SHOWN_MS);
  }

  hideToolView(): void {
    this.toolActive = false;
    this.redraw();
    this.owner.onToolActivationEvent();
  }

  fold(): void {
    this.folded = true;
    this.redraw();
  }
}

export function ToolView({ banner }: { banner: ToolViewComponent }) {
  useRedraws(banner);
  const open = banner.toolActive && !banner.folded;
  return (
    <div role="status" className={styles.place}>
      <button
        type="button"
        className={styles.strip}
        data-open={open || undefined}
        onClick={() => banner.fold()}
      >
        {banner.toolActive && loadString("IDS_CONNECTION_LOST_AND_RESTORED")}
      </button>
    </div>
  );
}
