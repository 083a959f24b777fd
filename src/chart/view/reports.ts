import type { ChartEvent } from "./inputs";
import type { ChartState } from "./model/ChartState";
import type { Pane } from "./model/pane";
import { niceIndex } from "./model/timeLabels";
import type { GraphObject } from "./objects/GraphObject";

type Members = Readonly<Record<string, unknown>>;

const scaleOf = ({ autoscale, scaleFactor, scrollPos, scrollHeight }: Pane): Members => ({
  enabled: autoscale,
  scaleFactor,
  scrollPos,
  scrollHeight,
});

/**
 * Tells the page what the user has changed. The page saves the whole chart after nearly every report, so gestures are
 * told when they have settled, and only what differs from what the page knows.
 */
export class Reports {
  /** The texts of what the page knows, by a name for each matter. */
  private known: Map<string, string>;

  constructor(
    private readonly state: ChartState,
    private readonly send: (event: ChartEvent) => void,
  ) {
    this.known = this.current();
    // Where the bars stand is known only after the first drawing, and the page places new objects by it.
    this.known.delete("place");
  }

  /** The page knows what stands now: it has asked for it, or does the same by itself. */
  assume(): void {
    const place = this.known.get("place");
    this.known = this.current();
    if (place !== undefined) this.known.set("place", place);
  }

  settle(): void {
    const { state, known } = this;
    const current = this.current();
    this.known = current;
    const isNew = (matter: string) => current.get(matter) !== known.get(matter);
    if (isNew("heights")) this.update(0, { initHeight: current.get("heights") });
    for (const pane of state.panes) {
      if (isNew(`scale ${pane.tag}`) || (pane === state.toolPane && isNew("tool"))) this.tellScale(pane);
    }
    if (isNew("active")) this.update(2, { tag: state.active.tag });
    if (isNew("step")) this.update(3, { step: this.step });
    if (isNew("place")) {
      const { chartScrollPos, ...place } = this.place;
      this.update(4, { ...place, scrollPos: chartScrollPos });
    }
  }

  object(object: GraphObject): void {
    this.send({ action: "graphObjectEvent", id: object.id, ...object.report() });
  }

  longPress(object: GraphObject): void {
    this.send({ action: "graphObjectLongPressEvent", id: object.id });
  }

  /** The page takes a deleted object out of its list only after its command: it must not save before. */
  saveLater(): void {
    setTimeout(() => this.send({ action: "graphObjectEvent", id: "" }), 0);
  }

  openInstrument(): void {
    this.send({ action: "graphObjectEvent", id: "-2" });
  }

  private tellScale(pane: Pane): void {
    const { showOrders, showPositions, tool, toolPane } = this.state;
    this.update(1, {
      tag: pane.tag,
      ...scaleOf(pane),
      ...this.place,
      showOrders,
      showPositions,
      crosshairMode: tool,
      crosshairModeTag: tool ? toolPane.tag : "",
    });
  }

  private update(command: number, members: Members): void {
    this.send({ action: "updateChartState", id: "", command, ...members });
  }

  private get step(): number {
    return Math.max(Math.round(this.state.axis.barWidth / 1.05), 1);
  }

  /** The page counts bars from the newest one. */
  private get place() {
    const { axis, bars } = this.state;
    const fromNewest = (index: number) => Math.min(Math.max(bars.last - index, 0), bars.last);
    return {
      niceIndex: niceIndex(bars),
      firstPos: axis.firstPos,
      chartScrollPos: axis.scroll,
      firstVisibleIndex: fromNewest(axis.to),
      lastVisibleIndex: fromNewest(axis.from),
      barWidth: axis.barWidth,
      barSpace: axis.barSpace,
    };
  }

  private current(): Map<string, string> {
    const { panes, active, tool, toolPane } = this.state;
    return new Map([
      ["heights", `[${panes.map((pane) => Number(pane.share.toFixed(6))).join(",")}]`],
      ["active", active.tag],
      ["tool", tool ? `${tool} ${toolPane.tag}` : ""],
      ["step", String(this.step)],
      ["place", JSON.stringify(this.place)],
      ...panes.map((pane): [string, string] => [`scale ${pane.tag}`, JSON.stringify(scaleOf(pane))]),
    ]);
  }
}
