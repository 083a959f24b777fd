import { CrosshairMode, Operation } from "#/chart/enums";
import { Settings } from "./indicators/Settings";
import type { ChartColors, IndicatorEntry, ObjectEntry, OrderLevel, PositionLevel } from "./inputs";
import type { ModelBar } from "./model/bars";
import { Change, type ChartState } from "./model/ChartState";
import { GraphObject } from "./objects/GraphObject";
import type { Motion } from "./paint/Stage";
import { readParams } from "./params";
import type { Reports } from "./reports";

/** The way back to the newest bar shrinks to a third in this time. */
const GLIDE = 80;

/** The bar that has opened: `date` is its time. */
export interface NewBar extends Omit<ModelBar, "time"> {
  readonly date: ModelBar["time"];
  readonly closePriceAsk: number;
}

export interface ToolSwitch {
  readonly show: boolean;
  /** The other tool takes over, or has just gone. */
  readonly switched: boolean;
}

export type ChartCommands = ReturnType<typeof chartCommands>;

/**
 * Everything that the page can tell the chart, by the names that it uses. `drop` takes away what fingers hold: it may
 * be what a command changes.
 */
export function chartCommands(
  state: ChartState,
  reports: Reports,
  move: (motion: Motion | undefined) => void,
  drop: () => void,
) {
  const set = <Key extends keyof ChartState>(key: Key, value: ChartState[Key]) => {
    state[key] = value;
    state.changed();
  };

  /** Objects are known by their id alone: an update may come through the command of another kind. */
  const object = ({ operation, params }: ObjectEntry) => {
    drop();
    const values = readParams(params);
    const before = state.objects.find(({ id }) => id === String(values.data.id));
    if (operation === Operation.delete) {
      state.objects = state.objects.filter((other) => other !== before);
      reports.saveLater();
    } else {
      const read = GraphObject.read(values, before);
      if (!read) return;
      if (before) state.replaceObject(read);
      else if (operation === Operation.add) add(placed(state, read));
      else state.objects = [...state.objects, read];
    }
    state.changed();
  };

  const add = (object: GraphObject) => {
    for (const other of state.select()) reports.object(other);
    state.objects = [...state.objects, object];
    // The page has switched its objects on as well, without a word.
    state.showObjects = true;
    reports.object(object);
  };

  const indicator = (entry: IndicatorEntry) => {
    drop();
    const { view, data } = readParams(entry.params);
    const pane = state.panes.find(({ indicators }) => indicators.some(({ tag }) => tag === data.tag));
    const known = pane?.indicators.find(({ tag }) => tag === data.tag);
    if (!pane || !known) {
      if (entry.operation !== Operation.delete) state.addIndicator(entry);
    } else if (entry.operation !== Operation.delete) {
      pane.replace(known, known.with(new Settings(view, data), state.bars));
    } else if (pane.isPrice) pane.replace(known);
    else state.removePane(pane);
    state.layOut();
    state.changed();
    reports.assume();
  };

  const tool = (mode: CrosshairMode, { show, switched }: ToolSwitch) => {
    drop();
    state.tool = show ? mode : CrosshairMode.eNothing;
    state.toolPoints = [];
    state.toolPane = state.active;
    state.changed();
    // Only the tool that stays has something to tell.
    if (show || !switched) reports.settle();
  };

  const scrollToMarket = () => {
    drop();
    const { axis } = state;
    move((milliseconds) => {
      const rest = axis.scroll * Math.exp(-milliseconds / GLIDE);
      axis.moveBy((Math.abs(rest) < 0.5 ? 0 : rest) - axis.scroll);
      state.changed(Change.place);
      return axis.scroll !== 0;
    });
  };

  return {
    setDrawType: (type: number) => set("drawType", type),
    showGrid: (on: boolean) => set("showGrid", on),
    showPeriods: (on: boolean) => set("showPeriods", on),
    showAskLine: (on: boolean) => set("showAskLine", on),
    showPositions: (on: boolean) => set("showPositions", on),
    showOrders: (on: boolean) => set("showOrders", on),
    showGoObjects: (on: boolean) => set("showObjects", on),
    updatePositions: (list: readonly PositionLevel[]) => set("positions", list),
    updateOrders: (list: readonly OrderLevel[]) => set("orders", list),

    setAutoScale(on: boolean) {
      drop();
      if (on) state.active.autoscale = true;
      else if (state.active.autoscale) state.active.holdScale();
      state.changed();
      reports.settle();
    },

    setIndent(on: boolean) {
      state.axis.indent = on;
      state.changed();
    },

    setAutoScroll(on: boolean) {
      set("autoScroll", on);
      if (on) scrollToMarket();
    },

    scrollToMarket,

    onQuote: ({ bid, ask }: { bid: number; ask: number }) => state.quote(bid, ask),
    onNewBar: ({ date, closePriceAsk, ...bar }: NewBar) =>
      state.openBar({ ...bar, time: date }, closePriceAsk),

    updateColors({
      chartColors,
      goParams,
      indicatorParams,
    }: {
      chartColors: ChartColors;
      goParams: readonly ObjectEntry[];
      indicatorParams: readonly IndicatorEntry[];
    }) {
      state.colors = { ...state.colors, ...chartColors };
      state.orders = state.orders.map((order) => ({
        ...order,
        color: order.buy ? chartColors.orderColorBuy : chartColors.orderColorSell,
      }));
      state.positions = state.positions.map((position) => ({
        ...position,
        color: position.vol1 >= 0 ? chartColors.positionColorBuy : chartColors.positionColorSell,
      }));
      for (const entry of goParams) object({ ...entry, operation: Operation.update });
      for (const entry of indicatorParams) indicator({ ...entry, operation: Operation.update });
      state.changed();
    },

    /** The new order of the panes below the prices. */
    sortIndicatorFrames(ids: readonly number[]) {
      drop();
      const [prices, ...rest] = state.panes;
      // Two indicators may have the same id: each takes its own turn.
      const sorted = ids.flatMap((id) => {
        const next = rest.findIndex(({ indicators }) => indicators[0].id === id);
        return next < 0 ? [] : rest.splice(next, 1);
      });
      state.panes.splice(0, state.panes.length, prices, ...sorted, ...rest);
      state.layOut();
      state.changed();
      reports.assume();
    },

    addCrossHair: (change: ToolSwitch) => tool(CrosshairMode.eCrosshair, change),
    addMeasure: (change: ToolSwitch) => tool(CrosshairMode.eMeasurer, change),

    addIndicator: indicator,
    addTrendLine: object,
    addTrendLineRay: object,
    addHorzline: object,
    addVerticalLine: object,
    addChannel: object,
    addChannelRay: object,
    addFibonacci: object,
    addFibonacciExt: object,
    addRectangle: object,
    addTriangle: object,
    addOval: object,
  };
}

/** The page cannot know the scale of a pane: a new object gets its place in the active one from the view. */
function placed(state: ChartState, object: GraphObject): GraphObject {
  const { axis, bars, active } = state;
  const { kind } = object;
  const decimals = state.decimals(active);
  const anchors = kind.places.map(([across, up]) => ({
    time: bars.timeAt(Math.round(axis.indexAt(axis.left + (axis.right - axis.left) * across))),
    price: Number(active.price(active.bottom - (active.bottom - active.top) * up).toFixed(decimals)),
  }));
  // Rounded prices may break the rule of the kind, such as lines that have to be parallel: a drag to where it is mends that.
  return object.moved(kind.drag(anchors, 0, anchors[0]), active.tag);
}
