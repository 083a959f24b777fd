import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import { PRICES_WIDTH } from "../model/timeAxis";
import type { Area } from "../objects/geometry";
import type { Brush } from "./Brush";

/** The line at the bid or the ask. An element of its own: a quote moves it without the bars being drawn again. */
export class QuoteLine {
  private readonly element = document.createElement("div");

  constructor(
    host: HTMLElement,
    private readonly isAsk: boolean,
  ) {
    this.element.style.cssText = `position:absolute;inset:0 ${PRICES_WIDTH + 1}px auto 1px;pointer-events:none;
      will-change:transform;contain:strict;border-top:1px ${isAsk ? "dashed" : "solid"}`;
    host.append(this.element);
  }

  /** It lies above the canvas, so it begins behind those of the `texts` that it would strike through. */
  show(
    { ask, bid, colors, panes: [pane], showAskLine }: ChartState,
    brush: Brush,
    texts: readonly Area[],
  ): void {
    const price = this.isAsk ? ask : bid;
    const { style } = this.element;
    const isSeen = pane.shows(price) && (showAskLine || !this.isAsk);
    style.visibility = isSeen ? "visible" : "hidden";
    if (!isSeen) return;
    style.borderColor = cssColor(this.isAsk ? colors.priceLineColor : colors.quoteColor) ?? "";
    const y = pane.y(price);
    const crossed = texts.filter(({ top, bottom }) => y > top && y < bottom);
    style.left = `${Math.max(1, ...crossed.map(({ right }) => Math.ceil(right) + 3))}px`;
    style.transform = `translateY(${brush.lineTop(y) / brush.ratio}px)`;
  }
}
