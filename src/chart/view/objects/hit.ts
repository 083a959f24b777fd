import type { GraphObject } from "./GraphObject";
import { type Area, clip, distanceTo, isInside, isPoint, isWithin, type Point } from "./geometry";
import type { Shape } from "./kinds";

/** A pane as objects see it. */
export interface Plane {
  readonly area: Area;
  x(time: number): number;
  y(price: number): number;
}

/** None when an anchor that the kind needs has no time or no price. */
export function shapeOf(object: GraphObject, plane: Plane): Shape | undefined {
  const points = object.anchors.map(({ time, price }) => ({ x: plane.x(time), y: plane.y(price) }));
  const shape = object.kind.shape(points, object, plane.area);
  const isWhole = shape.handles.every(isPoint) && shape.lines.every(({ a, b }) => isPoint(a) && isPoint(b));
  return isWhole ? shape : undefined;
}

/** How near a finger must come. */
const REACH = 22;
const BODY = -1;

export interface Hit {
  readonly object: GraphObject;
  /** The number of the handle, or -1 for the object as a whole. */
  readonly handle: number;
}

/**
 * What a finger means, of all that is seen: handles win over lines, a selected object over the others, the nearest
 * over the rest.
 */
export function findObject(
  objects: readonly GraphObject[],
  planeOf: (object: GraphObject) => Plane,
  at: Point,
): Hit | undefined {
  let found: Hit | undefined;
  let best = Number.POSITIVE_INFINITY;
  const offer = (object: GraphObject, handle: number, distance: number, rank: number) => {
    if (distance > REACH || rank * 100 + distance >= best) return;
    best = rank * 100 + distance;
    found = { object, handle };
  };
  for (const object of objects) {
    const plane = planeOf(object);
    const shape = shapeOf(object, plane);
    if (!shape) continue;
    if (object.selected) {
      shape.handles.forEach((point, handle) => {
        if (isWithin(point, plane.area)) offer(object, handle, Math.hypot(point.x - at.x, point.y - at.y), 0);
      });
    }
    const rank = object.selected ? 1 : 2;
    for (const line of [...shape.lines, ...(shape.guides ?? [])]) {
      const seen = clip(line, plane.area);
      if (seen) offer(object, BODY, distanceTo(at, seen), rank);
    }
    if (shape.area && isWithin(at, plane.area) && isInside(at, shape.area)) offer(object, BODY, REACH, rank);
  }
  return found;
}
