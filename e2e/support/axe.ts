import axe from "axe-core";
import type { Terminal } from "./terminal";

/** In the page, once it has been handed the library. */
declare const window: { axe?: typeof axe };

/** What axe-core finds serious or critical in what is on show. Other sites' pages are theirs. */
export async function barriers({ page }: Terminal): Promise<string[]> {
  if (await page.evaluate(() => !window.axe)) await page.evaluate(axe.source);
  // What is still fading in has no contrast yet.
  await page.waitForFunction(() =>
    document
      .getAnimations()
      .every(
        ({ playState, effect }) => playState !== "running" || effect?.getTiming().iterations === Infinity,
      ),
  );
  const { violations } = await page.evaluate(() =>
    (window.axe as typeof axe).run({ iframes: false, resultTypes: ["violations"] }),
  );
  return violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
