import { type Ref, useEffect, useImperativeHandle, useRef } from "react";
import { type DeviceWebView, platform, type WebViewListener, type WebViewOptions } from "#/platform";
import styles from "./WebView.module.css";

// Awaited with the screens that show it, which are loaded apart from the first page.
const View = await platform.loadWebView();

export type WebViewHandle = Omit<DeviceWebView, "close">;

interface Props extends WebViewOptions, WebViewListener {
  /** Loaded at first and whenever it changes, unless it is on show already: it may follow the page. */
  url: string;
  ref?: Ref<WebViewHandle>;
}

/** Other sites' pages. It takes no back key and draws nothing over them: both are its screen's business. */
export function WebView({ name, label, userAgentSuffix, url, ref, ...listener }: Props) {
  const holder = useRef<HTMLDivElement>(null);
  const view = useRef<DeviceWebView>(undefined);
  const latest = useRef({ url, listener });
  latest.current = { url, listener };

  useEffect(() => {
    const created = new View(
      holder.current as HTMLElement,
      { name, label, userAgentSuffix },
      {
        onFilter: (address, inFrame) => latest.current.listener.onFilter(address, inFrame),
        onState: (state) => latest.current.listener.onState?.(state),
        onError: (failure) => latest.current.listener.onError?.(failure),
        onHttpError: (failure) => latest.current.listener.onHttpError?.(failure),
        onDownload: (address) => latest.current.listener.onDownload?.(address),
      },
    );
    view.current = created;
    created.load(latest.current.url);
    return () => created.close();
  }, [name, label, userAgentSuffix]);

  useEffect(() => view.current?.load(url), [url]);

  useImperativeHandle(
    ref,
    () => ({
      load: (address) => view.current?.load(address),
      back: () => view.current?.back(),
      reload: () => view.current?.reload(),
    }),
    [],
  );

  return <div ref={holder} className={styles.view} />;
}
