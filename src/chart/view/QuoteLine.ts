/*
 * Shows one price as a horizontal line with a label across the first pane. `show` does as little
 * as it can: it moves the line by a transform and touches colors and text only when they differ
 * from those last shown.
 */
import type { ChartState } from "./ChartState";
import { cssColor } from "./color";
import type { Theme } from "./inputs";
import { priceText } from "./paint/axes";
import { PRICES_WIDTH } from "./timeAxis";

/** The line at the bid or the ask. An element of its own: a quote moves it without anything being drawn again. */
export class QuoteLine {
  private readonly line = document.createElement("div");
  private readonly label = document.createElement("div");
  private colors: Theme | undefined;

  constructor(
    host: HTMLElement,
    private readonly isAsk: boolean,
  ) {
    this.line.style.cssText =
      "position:absolute;inset:0 0 auto 0;height:0;will-change:transform;pointer-events:none;contain:layout style";
    // The label is 16 pixels high and begins 8 above the line, so the line meets its middle.
    this.label.style.cssText = `position:absolute;right:0;top:-8px;width:${PRICES_WIDTH}px;height:16px;box-sizing:border-box;
      padding-left:6px;line-height:16px;white-space:nowrap;overflow:hidden`;
    this.line.append(this.label);
    host.append(this.line);
  }

  show(state: ChartState, price: number, isWanted: boolean, ratio: number): void {
    const [pane] = state.panes;
    const y = pane.y(price);
    const isSeen = isWanted && y >= pane.top && y <= pane.bottom;
    this.line.style.visibility = isSeen ? "visible" : "hidden";
    // A hidden line keeps its old colors and text; the comparisons below bring them up to date
    // when it is seen again.
    if (!isSeen) return;
    // Compared by identity, so a new theme has to be a new object to be noticed.
    if (this.colors !== state.colors) this.paint(state.colors);
    // Rounded to whole device pixels: with a ratio of 3, 100.4 becomes 301 / 3, about 100.33.
    this.line.style.transform = `translateY(${Math.round(y * ratio) / ratio}px)`;
    const text = priceText(state, pane, price);
    if (text === this.label.textContent) return;
    this.label.textContent = text;
    // A long price gets smaller letters instead of losing its end.
    this.label.style.fontSize = `${Math.min(11, (PRICES_WIDTH - 9) / (text.length * 0.56))}px`;
  }

  private paint(colors: Theme): void {
    this.colors = colors;
    const [line, back, text] = this.isAsk
      ? [colors.priceLineColor, colors.priceLineBackColor, colors.priceLineTextColor]
      : [colors.quoteColor, colors.quoteColor, colors.quoteTextColor];
    this.line.style.borderTop = `1px ${this.isAsk ? "dashed" : "solid"} ${cssColor(line)}`;
    this.label.style.background = cssColor(back) ?? "";
    this.label.style.color = cssColor(text) ?? "";
  }
}
