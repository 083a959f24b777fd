import type { CDPSession, Page } from "playwright-core";
import { frames, record, tasks } from "./trace";

/** Pixels a second: while one reads, and as fast as one swipes. */
const SPEEDS = [800, 2000];
const DISTANCE = 6000;

/** Scrolls the list in the middle of a phone down and up again, and prints how it has followed. */
export async function measureScrolling(page: Page, session: CDPSession): Promise<void> {
  for (const speed of SPEEDS) {
    const events = await record(page, async () => {
      for (const yDistance of [-DISTANCE, DISTANCE]) {
        const gesture = { x: 180, y: 500, yDistance, speed, gestureSourceType: "mouse" } as const;
        await session.send("Input.synthesizeScrollGesture", gesture);
      }
    });
    const { due, dropped, incomplete } = frames(events);
    console.log(
      `  at ${speed} pixels a second ${dropped} of ${due} frames dropped, ${incomplete} with rows missing; ` +
        `longest task ${Math.max(...tasks(events)).toFixed(1)} ms`,
    );
  }
}
