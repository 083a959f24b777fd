import { measureChartTaps } from "./support/chartTaps";

// Objects are drawn and edited on a slow phone: from each finger that leaves the screen to the picture of what it opens.

const KINDS = ["Fibonacci Retracement", "Channel", "Fibonacci Extension", "Channel (ray)"];

/** By the label of the row that opens it, and what only it has. */
const EDITORS = [
  ["calendar", /^(Start|Range start) time/, "[role=grid]"],
  ["wheel", /^Color/, "[role=slider]"],
  ["menu", /^Style/, "[role=radiogroup]"],
  ["levels", /^Levels/, "[role=dialog][aria-label=Levels]"],
] as const;

await measureChartTaps(async (terminal, measure) => {
  const { page } = terminal;
  const screen = page.getByRole("dialog").first();
  for (const kind of [...KINDS, ...KINDS]) {
    await terminal.tap("Graphical objects");
    await terminal.tap(kind);
    await terminal.tap("Graphical objects");
    await measure("tap to the list", "Graphical object list", { element: "[aria-label^='Delete ']" });
    const newest = screen.getByRole("listitem").last().getByRole("button").first();
    await measure("tap to the dialog", newest, { element: "[aria-label=OK]" });
    for (const [editor, name, element] of EDITORS) {
      await measure(`tap to the ${editor}`, screen.getByRole("button", { name }), { element });
      await page.keyboard.press("Escape");
    }
    await terminal.tap("OK");
  }
});
