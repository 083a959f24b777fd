import { Screen } from "#/app/kit/Screen";
import { OpenURLFunc } from "#/core/resources";
import { platform, type WebViewState } from "#/platform";
import { destinationOf } from "./filter";
import type { LkSettings } from "./settings/LkSettings";
import { checkMimeExtension, getHostName, saveFile } from "./utilities";

export interface BrowserProps {
  readonly url: string;
  readonly lkSettings: LkSettings;
  /** With the address that the personal area is to show, or "". */
  cancel(url: string): void;
}

/** Pages outside the broker's own domains, above the app. */
export class Browser extends Screen<BrowserProps> {
  /** The host name above the page; "" when it is not certain. */
  site = getHostName(this.owner.url);
  /** What the save button saves. Only iOS has one: its web view shows a document in place of downloading it. */
  downloadUrl = "";
  private closed = false;

  override shown(): void {
    this.closed = false;
  }

  override removed(): void {
    this.closed = true;
  }

  /** What comes late must not close the next browser. */
  onCancel(url = ""): void {
    if (!this.closed) this.owner.cancel(url);
  }

  filterRequest(url: string): boolean {
    const destination = destinationOf(url, this.owner.lkSettings, "browser");
    if (destination === "system" || destination === "app") void OpenURLFunc(url);
    if (destination === "app") this.onCancel();
    // The view gets its answer first.
    if (destination === "account") setTimeout(() => this.onCancel(url));
    return destination === "here";
  }

  onNavigationStateChange({ url, certain, loading }: WebViewState): void {
    if (loading) return;
    if (url !== "") this.site = certain ? getHostName(url) : "";
    this.downloadUrl = platform.device.os === "ios" && checkMimeExtension(url) ? url : "";
    this.redraw();
  }

  async onDownloadFile(url: string): Promise<void> {
    if ((await saveFile(url)) && platform.device.os !== "ios") this.onCancel();
  }
}
