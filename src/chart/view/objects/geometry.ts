/**
 * Calculates with points, segments and rectangles, so that objects can be drawn and touches
 * matched to them. Lengthening, cutting and measuring a line all work out a share of the way from
 * a to b and let between turn it into a point. Nothing is stored and no argument is changed.
 */
export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface Segment {
  readonly a: Point;
  readonly b: Point;
}

export const isPoint = ({ x, y }: Point): boolean => Number.isFinite(x) && Number.isFinite(y);

export const isWithin = ({ x, y }: Point, { left, top, right, bottom }: Area): boolean =>
  x >= left && x <= right && y >= top && y <= bottom;

export const between = (a: Point, b: Point, part: number): Point => ({
  x: a.x + (b.x - a.x) * part,
  y: a.y + (b.y - a.y) * part,
});

/** The end of a line from a through b that has left the area for certain. */
export function beyond(a: Point, b: Point, { left, top, right, bottom }: Area): Point {
  const length = Math.hypot(b.x - a.x, b.y - a.y);
  if (length === 0) return b;
  // No point of the area is further from a than this sum. With a at (10, 10), b at (20, 10) and an
  // area of 100 by 50 from the origin it is 170, which puts the end at x = 180.
  const away = Math.abs(a.x - left) + Math.abs(a.y - top) + (right - left) + (bottom - top);
  return between(a, b, Math.max(away / length, 1));
}

/** The part of the segment within the area, in the same direction. */
export function clip({ a, b }: Segment, area: Area): Segment | undefined {
  let start = 0;
  let end = 1;
  for (const [from, way, low, high] of [
    [a.x, b.x - a.x, area.left, area.right],
    [a.y, b.y - a.y, area.top, area.bottom],
  ]) {
    if (way === 0) {
      if (from < low || from > high) return undefined;
      continue;
    }
    // From x = -10 to 30 in an area from 0 to 20 the shares are 0.25 and 0.75; leftward they come
    // in reverse, hence min and max.
    const first = (low - from) / way;
    const second = (high - from) / way;
    start = Math.max(start, Math.min(first, second));
    end = Math.min(end, Math.max(first, second));
  }
  return start <= end ? { a: between(a, b, start), b: between(a, b, end) } : undefined;
}

export function distanceTo({ x, y }: Point, { a, b }: Segment): number {
  const width = b.x - a.x;
  const height = b.y - a.y;
  // A segment without length divides by 1, so the result is the distance to a.
  const along = ((x - a.x) * width + (y - a.y) * height) / (width * width + height * height || 1);
  const nearest = between(a, b, Math.min(Math.max(along, 0), 1));
  return Math.hypot(x - nearest.x, y - nearest.y);
}

export function isInside({ x, y }: Point, corners: readonly Point[]): boolean {
  let inside = false;
  corners.forEach((a, k) => {
    const b = corners[(k + 1) % corners.length];
    // Counts the edges to the right of the point: an odd number means inside. A level edge fails
    // the first test, so the division is never by zero.
    if (a.y > y !== b.y > y && x < a.x + ((y - a.y) * (b.x - a.x)) / (b.y - a.y)) inside = !inside;
  });
  return inside;
}

export const distance = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y);
