import { Component, type ReactNode, Suspense } from "react";
import { Button } from "#/app/kit/Button";
import { Waiting } from "#/app/kit/layout/Waiting";
import { loadString } from "#/core/strings";
import { platform } from "#/platform";
import styles from "./Guarded.module.css";

interface GuardedProps {
  children: ReactNode;
  /** Where the wait and the notice stand, for a screen that has no room in the page but brings its own dialog. */
  frame?: (content: ReactNode) => ReactNode;
}

/**
 * Room for a screen. One that cannot be drawn, or not be loaded, takes none of the others with it.
 * A script that has failed to load stays failed for the life of the page, so only a restart mends it.
 */
export class Guarded extends Component<GuardedProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown): void {
    platform.warn(`A screen could not be drawn: ${error instanceof Error ? error.stack : error}`);
  }

  override render(): ReactNode {
    const { children, frame = (content) => content } = this.props;
    if (!this.state.failed) return <Suspense fallback={frame(<Waiting />)}>{children}</Suspense>;
    return frame(
      <div className={styles.notice} role="alert">
        <p>{loadString("IDS_ERROR")}</p>
        <Button onPress={() => platform.restart()}>{loadString("IDS_REFRESH")}</Button>
      </div>,
    );
  }
}
