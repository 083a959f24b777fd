import { createContext, type ReactNode, useContext, useLayoutEffect, useRef } from "react";
import styles from "./Page.module.css";

/** Whether the user sees the page that a component stands on. */
export const PageShown = createContext(true);

/** Two fingers are for what is drawn there, such as a chart, and not for the browser's zoom. */
export const TakesPinch = createContext(false);

/**
 * One of several pages or tabs in the same place. A hidden one stays built, with its scroll positions and its
 * focus, but takes no input and no back key, and its dialogs wait until it is shown again.
 */
export function Page(props: {
  shown: boolean;
  takesPinch?: boolean;
  className?: string;
  children: ReactNode;
}) {
  const { takesPinch = false } = props;
  const shown = useContext(PageShown) && props.shown;
  const page = useRef<HTMLDivElement>(null);
  const focused = useRef<HTMLElement>(undefined);

  useLayoutEffect(() => {
    if (!shown) return;
    focused.current?.focus({ preventScroll: true });
    return () => {
      const { activeElement } = document;
      const here = activeElement instanceof HTMLElement && page.current?.contains(activeElement);
      focused.current = here ? activeElement : undefined;
    };
  }, [shown]);

  return (
    <PageShown value={shown}>
      <div
        ref={page}
        className={`${styles.page} ${props.className ?? ""}`}
        data-hidden={!props.shown || undefined}
        data-takes-pinch={takesPinch || undefined}
        inert={!props.shown}
      >
        <TakesPinch value={takesPinch}>{props.children}</TakesPinch>
      </div>
    </PageShown>
  );
}
