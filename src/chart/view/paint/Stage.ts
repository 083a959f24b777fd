import { CrosshairMode } from "#/chart/enums";
import { cssColor } from "../color";
import type { Indicator } from "../indicators/Indicator";
import { Change, type ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import { Brush } from "./Brush";
import { type LegendEntry, legendChange, legendOf } from "./legend";
import { paintPane } from "./panes";
import { paintPriceMargin } from "./priceMargin";
import { QuoteLine } from "./QuoteLine";
import { paintTimeMargin } from "./timeMargin";
import { paintTools } from "./tools";

/** Goes on for a while: called with the milliseconds since the last frame, it tells whether it still moves. */
export type Motion = (milliseconds: number) => boolean;

const FRAME = 16;
/** How long after a drawing there is time for what is not seen, in milliseconds. */
const REST = 100;

const KNOWS_DEVICE_PIXELS = "devicePixelContentBoxSize" in ResizeObserverEntry.prototype;

/**
 * Only the browser knows to which pixel it rounds an edge, and only that size gives sharp lines. A simulated
 * device's scale does not reach it, though: then it is far off.
 */
const devicePixels = (about: number, exact = about): number =>
  Math.abs(exact - about) < 1 ? Math.round(exact) : Math.round(about);

/**
 * The layers of the chart and the one place that draws: once per frame, whatever has changed since. At the bottom an
 * opaque canvas with everything that rests, above it the quote lines, on top a canvas for what moves with a finger.
 */
export class Stage {
  private readonly base: Brush;
  private readonly top: Brush;
  private readonly bidLine: QuoteLine;
  private readonly askLine: QuoteLine;
  private readonly observer: ResizeObserver;

  /** As they stand on the canvas. */
  private readonly legends = new WeakMap<Pane, readonly LegendEntry[]>();
  private change = Change.nothing;
  private request = 0;
  private before = 0;
  private motion: Motion | undefined;
  private later: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly host: HTMLElement,
    private readonly state: ChartState,
    /** Nothing moves any more, or the size has changed. */
    private readonly onRest: () => void,
  ) {
    this.base = new Brush(this.layer(false));
    this.bidLine = new QuoteLine(host, false);
    this.askLine = new QuoteLine(host, true);
    this.top = new Brush(this.layer(true));
    state.onChange = (change) => this.invalidate(change);
    this.observer = new ResizeObserver(([entry]) => this.resize(entry));
    this.observer.observe(host, { box: KNOWS_DEVICE_PIXELS ? "device-pixel-content-box" : "content-box" });
    document.fonts.addEventListener("loadingdone", this.redraw);
  }

  /** Letters may arrive after the first drawing. */
  private readonly redraw = () => {
    this.readFont();
    this.invalidate(Change.all);
  };

  private readFont(): void {
    const { fontFamily } = getComputedStyle(this.host);
    for (const brush of [this.base, this.top]) brush.setFamily(fontFamily);
  }

  private layer(alpha: boolean): CanvasRenderingContext2D {
    const canvas = document.createElement("canvas");
    canvas.style.cssText = "position:absolute;inset:0;width:100%;height:100%;pointer-events:none";
    this.host.append(canvas);
    return canvas.getContext("2d", { alpha }) as CanvasRenderingContext2D;
  }

  destroy(): void {
    this.observer.disconnect();
    document.fonts.removeEventListener("loadingdone", this.redraw);
    cancelAnimationFrame(this.request);
    clearTimeout(this.later);
    this.state.onChange = () => {};
    this.host.replaceChildren();
  }

  private resize({
    contentRect: { width, height },
    devicePixelContentBoxSize: box,
  }: ResizeObserverEntry): void {
    if (width === 0 || height === 0) return;
    const ratio = window.devicePixelRatio;
    const deviceWidth = devicePixels(width * ratio, box?.[0].inlineSize);
    const deviceHeight = devicePixels(height * ratio, box?.[0].blockSize);
    for (const brush of [this.base, this.top]) brush.resize(deviceWidth, deviceHeight, ratio);
    this.readFont();
    this.state.resize(width, height);
    // The canvases are empty now: without a drawing at once the chart would blink.
    this.draw(FRAME);
    this.onRest();
  }

  invalidate(change: Change): void {
    this.change = Math.max(this.change, change);
    this.request ||= requestAnimationFrame((now) => {
      this.request = 0;
      const elapsed = now - this.before;
      this.before = now;
      // After a pause the first frame counts as one.
      this.draw(elapsed > 100 ? FRAME : elapsed);
    });
  }

  /** Lets something move by itself, in place of what moved before. */
  move(motion: Motion | undefined): void {
    this.motion = motion;
    if (motion) this.invalidate(Change.nothing);
  }

  private draw(elapsed: number): void {
    if (this.state.height === 0) return;
    if (this.motion) {
      if (this.motion(elapsed)) this.invalidate(Change.nothing);
      else {
        this.motion = undefined;
        this.onRest();
      }
    }
    const { change } = this;
    this.change = Change.nothing;
    if (change === Change.nothing) return;
    if (change >= Change.newest) this.drawBase(change, elapsed);
    this.drawTools();
    // A tool may have got its first place only now.
    if (change < Change.place || this.state.tool !== CrosshairMode.eNothing) {
      for (const pane of this.state.panes) this.drawLegend(pane);
    }
    const texts = this.legends.get(this.state.panes[0]) ?? [];
    for (const line of [this.bidLine, this.askLine]) line.show(this.state, this.base, texts);
  }

  private drawBase(change: Change, elapsed: number): void {
    const { state, base } = this;
    const { axis, bars, panes } = state;
    if (change === Change.all) base.fill(cssColor(state.colors.backGroundColor) ?? "");
    for (const pane of panes) {
      const { low, high } = pane;
      if (!pane.follow(bars, axis.from, axis.to, elapsed)) this.invalidate(Change.newest);
      const hasScaled = low !== pane.low || high !== pane.high;
      // The bid has a label there.
      if (hasScaled || pane.isPrice || change === Change.all) paintPriceMargin(base, state, pane);
      const reach = Math.max(1, ...pane.indicators.map((indicator) => indicator.reach));
      const isWhole = hasScaled || change >= Change.place;
      const left = isWhole ? axis.left : Math.max(axis.x(bars.last - reach - 1), axis.left);
      if (isWhole) this.legends.set(pane, legendOf(base, state, pane));
      if (left < axis.right) paintPane(base, state, pane, this.legends.get(pane) ?? [], { left });
    }
    if (change >= Change.place) paintTimeMargin(base, state);
    if (!this.later && this.unfinished) this.later = setTimeout(this.finish, REST);
  }

  /** Values follow the quotes and the crosshair; only what lies beneath them is drawn again. */
  private drawLegend(pane: Pane): void {
    const { state, base, legends } = this;
    const legend = legendOf(base, state, pane);
    const part = legendChange(legends.get(pane) ?? [], legend);
    legends.set(pane, legend);
    if (part) paintPane(base, state, pane, legend, part === "all" ? {} : part);
  }

  private get unfinished(): Indicator | undefined {
    return this.state.panes.flatMap((pane) => pane.indicators).find(({ isComplete }) => !isComplete);
  }

  /** What nobody has seen yet of the indicators, one after another: so no finger has to wait for it. */
  private readonly finish = () => {
    this.unfinished?.reveal(0);
    this.later = this.unfinished && setTimeout(this.finish);
  };

  private drawTools(): void {
    const { state, top } = this;
    const isUsed = state.dragged !== undefined || state.tool !== CrosshairMode.eNothing;
    top.context.canvas.style.visibility = isUsed ? "visible" : "hidden";
    if (!isUsed) return;
    state.placeTool();
    top.clear();
    paintTools(top, state);
  }
}
