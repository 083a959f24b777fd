import { IChart } from "#/chart/indicators/IChart";
import { type IndicatorKind, indicatorKindOf, indicatorKinds } from "#/chart/indicators/kinds";
import { IGraphObject } from "#/chart/objects/IGraphObject";
import { objectKinds } from "#/chart/objects/kinds";
import { TestPage, testPane } from "#/chart/objects/testPage";
import { readParams } from "../params";

/** A model's parameter text with other members in its "data", also such as no model would send. */
function changed(text: string, change: object): string {
  const { view, data } = readParams(text);
  return JSON.stringify({ view, data: { ...data, ...change } });
}

const indicator = (type: number, scheme?: number) =>
  new IChart(indicatorKindOf(type) as IndicatorKind, new TestPage(scheme));

export const indicatorTypes: number[] = Object.values(indicatorKinds).map(({ type }) => type);
export const indicatorName = (type: number) => indicator(type).getChartName();

export const indicatorText = (type: number, scheme: number, id: number, change: object = {}): string =>
  changed(indicator(type, scheme).getParams(), { id, tag: `tag-${id}`, ...change });

type Kind = (typeof objectKinds)[keyof typeof objectKinds];
export type ObjectType = Kind["type"];
export const objects = Object.fromEntries(
  Object.values(objectKinds).map((kind) => [kind.type, kind]),
) as Record<ObjectType, Kind>;

/** An object's parameter text. Without anchors it is a new one, which the view places. */
export function objectText(
  type: ObjectType,
  scheme: number,
  id: string,
  anchors: object = {},
  selected = true,
): string {
  const object = new IGraphObject(objects[type], new TestPage(scheme), testPane(""));
  object.selected = selected;
  return changed(object.getParams(), { id, ...anchors });
}
