import { TObjType_type } from "#/chart/enums";
import { type Area, between, beyond, type Point, type Segment } from "./geometry";

/** A moment and a price; not a number where one is missing. */
export interface Anchor {
  readonly time: number;
  readonly price: number;
}

interface Label {
  readonly at: Point;
  readonly text: string;
  /** A price to be written behind the text. */
  readonly price?: number;
}

/** All that is seen of an object, and all that a finger can hit. */
export interface Shape {
  readonly lines: readonly Segment[];
  /** Corners of a filled figure, whose edge is a line as well. */
  readonly area?: readonly Point[];
  readonly handles: readonly Point[];
  readonly labels?: readonly Label[];
  /** Thin lines that only connect anchors. */
  readonly guides?: readonly Segment[];
}

interface Features {
  readonly anchors: readonly Anchor[];
  readonly ray: boolean;
  readonly levels: readonly number[];
}

/** Where a new object is placed: parts of the pane's width from the left and of its height from the bottom. */
type Place = readonly [across: number, up: number];

export interface ObjectKind {
  readonly places: readonly Place[];
  /** Names under which prices are reported, where they are not numbered. */
  readonly priceKeys?: readonly string[];
  /** The margin in which the object marks its place. */
  readonly marked?: "price" | "time";
  /** The handle that moves the whole object. */
  readonly center?: number;
  /** `points` are the anchors on the screen. */
  shape(points: readonly Point[], features: Features, area: Area): Shape;
  /** The anchors after one handle was taken elsewhere. */
  drag(anchors: readonly Anchor[], handle: number, to: Anchor): Anchor[];
}

const replaced = (anchors: readonly Anchor[], handle: number, to: Anchor): Anchor[] =>
  anchors.map((anchor, k) => (k === handle ? to : anchor));

const level = (y: number, left: number, right: number): Segment => ({
  a: { x: left, y },
  b: { x: right, y },
});
const percent = (value: number) => `${(value * 100).toFixed(2)}%`;

const trendLine: ObjectKind = {
  places: [
    [1 / 4, 1 / 4],
    [3 / 4, 3 / 4],
  ],
  shape: ([a, b], { ray }, area) => ({ lines: [{ a, b: ray ? beyond(a, b, area) : b }], handles: [a, b] }),
  drag: replaced,
};

const channel: ObjectKind = {
  places: [
    [1 / 4, 1 / 5],
    [3 / 4, 3 / 5],
    [3 / 4, 4 / 5],
    [1 / 4, 2 / 5],
  ],
  shape([start, end, otherEnd, otherStart], { ray, levels }, area) {
    const line = (part: number): Segment => {
      const a = between(start, otherStart, part);
      const b = between(end, otherEnd, part);
      return { a, b: ray ? beyond(a, b, area) : b };
    };
    return {
      lines: [line(0), line(1), ...levels.map(line)],
      handles: [start, end, otherEnd, otherStart],
      // On the side that the line does not take.
      labels: levels.map((value) => {
        const { a, b } = line(value);
        return { at: { x: a.x, y: b.y < a.y ? a.y + 14 : a.y }, text: percent(value) };
      }),
    };
  },
  /** The lines stay parallel: the first one turns about its other end, the second one only moves nearer or further. */
  drag([start, end, otherEnd, otherStart], handle, to) {
    const width = otherStart.price - start.price;
    if (handle < 2) {
      const first = handle === 0 ? to : start;
      const last = handle === 1 ? to : end;
      return [first, last, { ...last, price: last.price + width }, { ...first, price: first.price + width }];
    }
    const moved = to.price - (handle === 2 ? otherEnd : otherStart).price;
    const first = handle === 2 ? start.time : to.time;
    const last = handle === 2 ? to.time : end.time;
    return [
      { ...start, time: first },
      { ...end, time: last },
      { time: last, price: otherEnd.price + moved },
      { time: first, price: otherStart.price + moved },
    ];
  },
};

const ELLIPSE_CORNERS = 72;

export const objectKinds: Readonly<Record<number, ObjectKind>> = {
  [TObjType_type.eTrendline]: trendLine,
  [TObjType_type.eTrendlineRay]: trendLine,
  [TObjType_type.eChannel]: channel,
  [TObjType_type.eChannelRay]: channel,

  [TObjType_type.eHorizontalLevel]: {
    places: [[1 / 2, 1 / 2]],
    marked: "price",
    shape: ([{ y }], _, { left, right }) => ({
      lines: [level(y, left, right)],
      handles: [{ x: (left + right) / 2, y }],
    }),
    drag: ([{ time }], _, { price }) => [{ time, price }],
  },

  [TObjType_type.eVerticalLevel]: {
    places: [[1 / 2, 1 / 2]],
    marked: "time",
    shape: ([{ x }], _, { top, bottom }) => ({
      lines: [{ a: { x, y: top }, b: { x, y: bottom } }],
      handles: [{ x, y: (top + bottom) / 2 }],
    }),
    drag: ([{ price }], _, { time }) => [{ time, price }],
  },

  [TObjType_type.eFibonacci]: {
    places: trendLine.places,
    shape([a, b], { anchors, ray, levels }, area) {
      const left = Math.min(a.x, b.x);
      const right = ray ? Math.max(area.right, left) : Math.max(a.x, b.x);
      const [from, to] = anchors;
      return {
        lines: levels.map((value) => level(between(a, b, value).y, left, right)),
        guides: [{ a, b }],
        handles: [a, b],
        labels: levels.map((value) => ({
          at: { x: left, y: between(a, b, value).y },
          text: percent(value),
          price: from.price + value * (to.price - from.price),
        })),
      };
    },
    drag: replaced,
  },

  [TObjType_type.eFibonacciExt]: {
    places: [
      [1 / 4, 1 / 4],
      [3 / 4, 5 / 8],
      [1 / 3, 3 / 8],
    ],
    shape([a, b, base], { anchors, levels }, area) {
      const y = (value: number) => base.y + value * (b.y - a.y);
      const [from, to, start] = anchors;
      return {
        lines: levels.map((value) => level(y(value), base.x, Math.max(area.right, base.x))),
        guides: [
          { a, b },
          { a: b, b: base },
        ],
        handles: [a, b, base],
        labels: levels.map((value) => ({
          at: { x: base.x, y: y(value) },
          text: percent(value),
          price: start.price + value * (to.price - from.price),
        })),
      };
    },
    drag: replaced,
  },

  [TObjType_type.eRectangle]: {
    places: [
      [1 / 3, 2 / 3],
      [2 / 3, 1 / 3],
    ],
    priceKeys: ["UpperRate", "LowerRate"],
    shape([a, b]) {
      const corners = [a, { x: b.x, y: a.y }, b, { x: a.x, y: b.y }];
      return { lines: edges(corners), area: corners, handles: corners };
    },
    drag([a, b], handle, to) {
      const times = handle % 3 === 0 ? [to.time, b.time] : [a.time, to.time];
      const prices = handle < 2 ? [to.price, b.price] : [a.price, to.price];
      // The first corner stays the upper left one, also when a corner was taken past another.
      return [
        { time: Math.min(...times), price: Math.max(...prices) },
        { time: Math.max(...times), price: Math.min(...prices) },
      ];
    },
  },

  [TObjType_type.eTriangle]: {
    places: [
      [1 / 3, 1 / 3],
      [1 / 2, 2 / 3],
      [2 / 3, 1 / 3],
    ],
    shape: (corners) => ({ lines: edges(corners), area: corners, handles: corners }),
    drag: replaced,
  },

  [TObjType_type.eEllipse]: {
    places: [
      [1 / 2, 1 / 2],
      [2 / 3, 1 / 2],
      [1 / 2, 2 / 3],
    ],
    priceKeys: ["CenterRate", "FirstRate", "SecondRate"],
    center: 0,
    /** Its axes run along time and price, wherever a dialog has put their ends. */
    shape([center, side, top]) {
      const width = side.x - center.x;
      const height = top.y - center.y;
      const corners = Array.from({ length: ELLIPSE_CORNERS }, (_, k) => {
        const angle = (2 * Math.PI * k) / ELLIPSE_CORNERS;
        return { x: center.x + width * Math.cos(angle), y: center.y + height * Math.sin(angle) };
      });
      return {
        lines: edges(corners),
        area: corners,
        handles: [center, { x: side.x, y: center.y }, { x: center.x, y: top.y }],
      };
    },
    drag: ([center, side, top], handle, to) => [
      center,
      handle === 1 ? { time: to.time, price: center.price } : side,
      handle === 2 ? { time: center.time, price: to.price } : top,
    ],
  },
};

const edges = (corners: readonly Point[]): Segment[] =>
  corners.map((a, k) => ({ a, b: corners[(k + 1) % corners.length] }));
