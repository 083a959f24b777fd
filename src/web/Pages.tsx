import { type Ref, useState } from "react";
import { Waiting } from "#/app/kit/layout/Waiting";
import { Icon } from "#/app/kit/look/Icon";
import { loadString } from "#/core/strings";
import { platform, type WebViewName, type WebViewState } from "#/platform";
import { destinationOf } from "./filter";
import styles from "./Pages.module.css";
import type { LkSettings } from "./settings/LkSettings";
import { WebView, type WebViewHandle } from "./WebView";

/** The broker's sites know the terminal by it. */
const USER_AGENT_SUFFIX = " Brenok_GG/98.643";

interface Props {
  name: WebViewName;
  label: string;
  lkSettings: LkSettings;
  /** The first page; later ones are loaded through `ref`. */
  url: string;
  /** The first page is not known yet. */
  waiting?: boolean;
  ref?: Ref<WebViewHandle>;
  onFilter(url: string): boolean;
  onState(state: WebViewState): void;
  onDownload(url: string): void;
}

/** A web view as both the personal area and the in-app browser have it: it shows that it loads or has failed, and logs why. */
export function Pages(props: Props) {
  const [url] = useState(props.url);
  const [state, setState] = useState<WebViewState>();
  return (
    <div className={styles.pages}>
      <WebView
        ref={props.ref}
        name={props.name}
        label={props.label}
        url={url}
        userAgentSuffix={USER_AGENT_SUFFIX}
        onFilter={(address, inFrame) =>
          inFrame ? destinationOf(address, props.lkSettings, "frame") === "here" : props.onFilter(address)
        }
        onState={(next) => {
          setState(next);
          props.onState(next);
        }}
        onError={({ page, reason }) => platform.warn(`WebView error: ${page}: ${reason}`)}
        onHttpError={({ page, status }) => platform.warn(`onHttpError:: ${page}: ${status}`)}
        onDownload={props.onDownload}
      />
      {state?.failed && !state.loading && (
        <div className={styles.failure} role="alert">
          <Icon name="info" size={48} />
          {loadString("IDS_PAGE_FAILED")}
        </div>
      )}
      {(props.waiting || state?.loading) && (
        <div className={styles.loading}>
          <Waiting />
        </div>
      )}
    </div>
  );
}
