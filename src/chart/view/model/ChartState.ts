import { CrosshairMode } from "#/chart/enums";
import { Indicator } from "../indicators/Indicator";
import { hasOwnPane, kindOf } from "../indicators/kinds";
import { Settings } from "../indicators/Settings";
import type { ChartInputs, IndicatorEntry, OrderLevel, PositionLevel, Theme } from "../inputs";
import { GraphObject } from "../objects/GraphObject";
import type { Point } from "../objects/geometry";
import type { Plane } from "../objects/hit";
import type { Anchor } from "../objects/kinds";
import { readParams } from "../params";
import { Bars, type ModelBar } from "./bars";
import { layOut, shareRemoved, shareWithNew } from "./layout";
import { Pane } from "./pane";
import { TimeAxis } from "./timeAxis";
import { TimeLabels } from "./timeLabels";

export const PRICE_PANE = "chartFrame";

/** What has to be drawn again. Each includes those before it. */
export enum Change {
  nothing,
  /** Crosshair, measurer and the object under the finger. */
  tools,
  /** The newest bar. */
  newest,
  /** Where the bars stand. */
  place,
  all,
}

/** The crosshair is one point, the measurer two. */
export type ToolPoint = Anchor;

/** Everything that the chart shows. Commands and gestures change it, the painters read it. */
export class ChartState {
  bars: Bars;
  labels: TimeLabels;
  readonly axis: TimeAxis;
  height = 0;

  readonly panes: Pane[] = [new Pane(PRICE_PANE, true)];
  active: Pane;

  objects: GraphObject[] = [];
  showObjects = true;
  /** The object under the finger; it is drawn by itself. */
  dragged: GraphObject | undefined;
  /** A finger rests on the chart: nothing may move away under it. */
  isHeld = false;
  /** Bars that have opened under it; the chart catches up with them afterwards. */
  private missed = 0;

  orders: readonly OrderLevel[];
  positions: readonly PositionLevel[];
  showOrders: boolean;
  showPositions: boolean;
  showAskLine: boolean;
  showGrid: boolean;
  showPeriods: boolean;
  /** 0 candles, 1 bars, 2 line. */
  drawType: number;
  autoScroll: boolean;
  bid: number;
  ask: number;

  tool: CrosshairMode;
  toolPane: Pane;
  toolPoints: readonly ToolPoint[] = [];

  colors: Theme;
  borderWidth: number;
  activeBorderWidth: number;
  readonly caption: string;
  readonly precision: number;
  /** Whether the picture that opens the instrument's specification is there. */
  readonly hasIcon: boolean;

  /** Set by whoever draws. */
  onChange: (change: Change) => void = () => {};

  private readonly list: readonly ModelBar[];

  constructor(inputs: ChartInputs) {
    const [prices] = inputs.data.candleData.dataSets;
    const { chartFrameParams: frame, xAxis } = inputs;
    this.list = prices.values;
    this.bars = new Bars(this.list, (xAxis.timeframe || 1) * 60);
    this.labels = new TimeLabels(this.bars);
    this.axis = new TimeAxis(inputs.visibleRange.x);
    this.axis.last = this.bars.last;
    this.axis.indent = inputs.enableIndent;
    if (frame.barWidth > 0) {
      this.axis.barWidth = frame.barWidth;
      this.axis.barSpace = Math.max(frame.barSpace, 0) || 0;
    }
    this.axis.scroll = frame.chartScrollPos || 0;

    this.orders = prices.orders;
    this.positions = prices.positions;
    this.showOrders = frame.showOrders;
    this.showPositions = frame.showPositions;
    this.showAskLine = frame.showAskLine;
    this.showGrid = xAxis.showGrid;
    this.showPeriods = xAxis.showPeriods;
    this.drawType = prices.drawType;
    this.autoScroll = inputs.enableAutoScroll;
    this.bid = this.bars.close[this.bars.last];
    this.ask = inputs.askPrice;
    this.caption = inputs.chartCaption;
    this.precision = Math.min(Math.max(Math.trunc(inputs.precision), 0), 10) || 0;
    this.hasIcon = Boolean(inputs.infoImage);
    this.colors = colorsOf(inputs);
    this.borderWidth = inputs.borderWidth;
    this.activeBorderWidth = inputs.activeBorderWidth;

    const [pricePane] = this.panes;
    pricePane.takeScale(frame);
    for (const entry of inputs.addIndicators) this.addIndicator(entry);
    this.panes.forEach((pane, k) => {
      const share = inputs.frameHeights[k]?.initHeight;
      if (share > 0 && share <= 1) pane.share = share;
    });
    for (const { params } of inputs.graphObjects) {
      const object = GraphObject.read(readParams(params));
      if (object) this.objects.push(object);
    }

    this.active = this.pane(xAxis.activeFrameTag) ?? pricePane;
    this.tool = frame.crosshairMode;
    this.toolPane = this.pane(frame.crosshairModeTag) ?? this.active;
  }

  changed(change = Change.all): void {
    this.onChange(change);
  }

  resize(width: number, height: number): void {
    this.axis.resize(width);
    this.height = height;
    this.layOut();
    this.changed();
  }

  layOut(): void {
    layOut(this.panes, this.height);
    for (const pane of this.panes) pane.show(pane);
  }

  pane(tag: string): Pane | undefined {
    return this.panes.find((pane) => pane.tag === tag);
  }

  paneAt(y: number): Pane {
    return this.panes.find((pane) => y <= pane.bottom) ?? this.panes[this.panes.length - 1];
  }

  /** Objects without a pane of their own lie in the price pane. */
  paneOf(object: GraphObject): Pane {
    return this.pane(object.tag) ?? this.panes[0];
  }

  plane(pane: Pane): Plane {
    const { axis, bars } = this;
    return {
      area: { left: axis.left, top: pane.top, right: axis.right, bottom: pane.bottom },
      x: (time) => axis.x(bars.indexAt(time)),
      y: (price) => pane.y(price),
    };
  }

  /** The objects that are seen in a pane, but for the one under the finger. */
  restingObjects(pane: Pane): GraphObject[] {
    if (!this.showObjects) return [];
    return this.objects.filter((object) => this.paneOf(object) === pane && object.id !== this.dragged?.id);
  }

  /** The bar slot and the price under a point of the tool's pane, or the nearest that it has. */
  toolPoint({ x, y }: Point): ToolPoint {
    const { axis, bars, toolPane } = this;
    const across = Math.min(Math.max(x, axis.left), axis.right);
    const down = Math.min(Math.max(y, toolPane.top), toolPane.bottom);
    return { time: bars.timeAt(Math.round(axis.indexAt(across))), price: toolPane.price(down) };
  }

  toolPlace({ time, price }: ToolPoint): Point {
    return { x: this.axis.x(this.bars.indexAt(time)), y: this.toolPane.y(price) };
  }

  /** The slot whose values are read, while the crosshair is shown. */
  get crosshairBar(): number | undefined {
    const [point] = this.toolPoints;
    return this.tool === CrosshairMode.eCrosshair && point ? this.bars.indexAt(point.time) : undefined;
  }

  /** Puts a tool that has no place yet into the middle of its pane. */
  placeTool(): void {
    const { axis, toolPane, tool } = this;
    if (tool === CrosshairMode.eNothing || this.toolPoints.length > 0) return;
    const at = (across: number, down: number) =>
      this.toolPoint({
        x: axis.left + (axis.right - axis.left) * across,
        y: toolPane.top + (toolPane.bottom - toolPane.top) * down,
      });
    this.toolPoints = tool === CrosshairMode.eCrosshair ? [at(0.5, 0.5)] : [at(0.3, 0.6), at(0.7, 0.4)];
  }

  /** One object at a time, or none. Returns those that have changed. */
  select(id?: string): GraphObject[] {
    const changed = this.objects.flatMap((object) =>
      object.selected === (object.id === id) ? [] : object.chosen(!object.selected),
    );
    for (const object of changed) this.replaceObject(object);
    return changed;
  }

  replaceObject(object: GraphObject): void {
    this.objects = this.objects.map((other) => (other.id === object.id ? object : other));
  }

  /** The prices of a pane as the instrument quotes them; an indicator's as fine as its scale shows them. */
  decimals(pane: Pane): number {
    if (pane.isPrice) return this.precision;
    return Math.min(Math.max(3 - Math.floor(Math.log10(pane.high - pane.low)), 0), 10);
  }

  addIndicator({ chartType, params, frameParams }: IndicatorEntry): void {
    if (!kindOf(chartType)) return;
    const { view, data } = readParams(params);
    const indicator = new Indicator(chartType, new Settings(view, data), this.bars);
    if (!hasOwnPane(chartType)) {
      this.panes[0].indicators.push(indicator);
      return;
    }
    const pane = new Pane(indicator.tag, false);
    pane.indicators.push(indicator);
    pane.takeScale(readParams(frameParams).data);
    this.panes.push(pane);
    shareWithNew(this.panes);
  }

  removePane(pane: Pane): void {
    this.objects = this.objects.filter((object) => this.paneOf(object) !== pane);
    this.panes.splice(this.panes.indexOf(pane), 1);
    shareRemoved(this.panes, pane.share);
    if (this.toolPane === pane) this.toolPane = this.panes[0];
    this.active = this.panes[0];
  }

  quote(bid: number, ask: number): void {
    this.bid = bid;
    this.ask = ask;
    this.readList(0);
    this.bars.quote(bid);
    this.recompute(this.bars.last);
    this.changed(Change.newest);
  }

  /** The newest bar is in sight, or was before others came. */
  private get follows(): boolean {
    return this.autoScroll && this.axis.x(this.axis.last - this.missed) <= this.axis.right;
  }

  letGo(): void {
    this.isHeld = false;
    if (this.missed === 0) return;
    if (this.follows) this.axis.moveBy(-this.missed * this.axis.pitch);
    this.missed = 0;
    this.changed(Change.place);
  }

  openBar(bar: ModelBar, ask: number): void {
    const { axis } = this;
    const time = bar.time.ttime.toSeconds();
    if (!bar.time.valid() || time < this.bars.time[this.bars.last]) return;
    if (time > this.bars.time[this.bars.last]) {
      // The bar that ends may have got ticks that moved no price.
      this.readList(1);
      this.recompute(this.bars.last);
      if (this.bars.length === this.bars.capacity) this.makeRoom();
      this.bars.add(bar);
      const { follows } = this;
      axis.last = this.bars.last;
      if (!follows || this.isHeld) axis.moveBy(axis.pitch);
      if (follows && this.isHeld) this.missed++;
    } else {
      this.bars.put(this.bars.last, bar);
    }
    this.bid = this.bars.close[this.bars.last];
    this.ask = ask;
    this.recompute(this.bars.last);
    this.changed();
  }

  /** The page's own list has the volume, which no quote tells. */
  private readList(index: number): void {
    const bar = this.list[index];
    const { last } = this.bars;
    if (bar?.time.valid() && bar.time.ttime.toSeconds() === this.bars.time[last]) this.bars.put(last, bar);
  }

  private recompute(index: number): void {
    if (index < 0) return;
    for (const pane of this.panes) for (const indicator of pane.indicators) indicator.update(index);
  }

  private makeRoom(): void {
    this.bars = this.bars.grown();
    this.labels = new TimeLabels(this.bars);
    for (const pane of this.panes) {
      for (const old of pane.indicators) pane.replace(old, new Indicator(old.type, old.settings, this.bars));
    }
  }
}

function colorsOf(inputs: ChartInputs): Theme {
  const { config } = inputs.data.candleData.dataSets[0];
  const { xAxis } = inputs;
  return {
    ...config,
    ellipseSelColor: inputs.ellipseSelColor,
    textColor: xAxis.textColor,
    backGroundColor: inputs.chartBackgroundColor,
    gridColor: xAxis.gridColor,
    axisLineColor: xAxis.axisLineColor,
    borderColor: inputs.borderColor,
    activeBorderColor: inputs.activeBorderColor,
    periodColor: xAxis.periodColor,
    periodActiveColor: xAxis.periodActiveColor,
    scaleSliderColor: inputs.sliderColor,
    up: config.increasingColor,
    down: config.decreasingColor,
  };
}
