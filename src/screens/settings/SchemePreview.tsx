/*
 * Draws a fixed sample chart as SVG, so that a colour scheme can be judged before it is chosen.
 * Prices are plain heights in the picture, and one formula turns a height into the text on the
 * scale. The colours are looked up by slot for the given scheme.
 */
import { COLOR_INDEX, get_default_color, slotColors } from "#/chart/colors";
import styles from "./SchemePreview.module.css";

const [WIDTH, HEIGHT] = [300, 400];
/** Where the price scale and the time scale begin. */
const [RIGHT, BOTTOM] = [248, 378];
/**
 * Width of one candle's place. The 17 candles have their centres from 19.5 to 227.5, which leaves
 * the last one clear of the price scale at 248.
 */
const STEP = 13;
/** Heights in the picture: every candle opens where the one before has closed. */
const CLOSES = [300, 272, 288, 326, 304, 250, 226, 244, 196, 210, 238, 184, 132, 150, 96, 118, 162, 140];
const ROWS = [50, 120, 190, 260, 330];
const COLUMNS = [45, 123, 201];

/**
 * Height grows downwards, so the price falls as `y` rises: 50 gives 1.1050, 120 gives 1.1040, and
 * the last close at 140 gives 1.1037.
 */
const priceAt = (y: number): string => (1.105 - (y - ROWS[0]) / 70_000).toFixed(4);

/** A sample chart in the default colours of a scheme. */
export function SchemePreview({ scheme, name }: { scheme: number; name: string }) {
  const color = (slot: COLOR_INDEX) => get_default_color(scheme, slotColors[slot]);
  const last = CLOSES[CLOSES.length - 1];
  // Each piece starts with its own `M`, so the joined text is one valid path.
  const grid = [...ROWS.map((y) => `M0 ${y}H${RIGHT}`), ...COLUMNS.map((x) => `M${x} 0V${BOTTOM}`)];
  return (
    <div className={styles.preview}>
      <svg viewBox={`0 0 ${WIDTH} ${HEIGHT}`} role="img" aria-label={name} textAnchor="middle">
        <rect width={WIDTH} height={HEIGHT} fill={color(COLOR_INDEX.CI_BACKGROUND)} />
        <path d={grid.join("")} stroke={color(COLOR_INDEX.CI_GRID)} strokeDasharray="1 3" />
        <path d={`M${RIGHT} 0V${BOTTOM}H0`} fill="none" stroke={color(COLOR_INDEX.CI_BORDER)} />
        <g fill={color(COLOR_INDEX.CI_TEXT)}>
          {ROWS.map((y) => (
            <text key={y} x={(RIGHT + WIDTH) / 2} y={y + 4}>
              {priceAt(y)}
            </text>
          ))}
          {COLUMNS.map((x, i) => (
            <text key={x} x={x} y={HEIGHT - 7}>{`${10 + i}:00`}</text>
          ))}
        </g>
        {CLOSES.slice(1).map((close, i) => {
          // `i` counts from the second close, so the same index in the full list is the close
          // before.
          const open = CLOSES[i];
          // The first candle goes from 300 to 272: centre 19.5, top 272, height 28.
          const [x, top, height] = [(i + 1.5) * STEP, Math.min(open, close), Math.abs(open - close)];
          // A smaller height is a higher price, so 272 after 300 is a rise.
          const fill = color(close < open ? COLOR_INDEX.CI_CANDLE_UP : COLOR_INDEX.CI_CANDLE_DN);
          return (
            <g key={x} stroke={color(COLOR_INDEX.CI_BAR)}>
              <path d={`M${x} ${top - 6 - (i % 3) * 5}V${top + height + 5 + (i % 4) * 4}`} />
              <rect x={x - 4} y={top} width={8} height={height} fill={fill} />
            </g>
          );
        })}
        <path d={`M0 ${last}H${RIGHT}`} stroke={color(COLOR_INDEX.CI_QUOTE)} />
        <rect x={RIGHT} y={last - 9} width={WIDTH - RIGHT} height={18} fill={color(COLOR_INDEX.CI_QUOTE)} />
        <text x={(RIGHT + WIDTH) / 2} y={last + 4} fill={color(COLOR_INDEX.CI_QUOTE_TEXT)}>
          {priceAt(last)}
        </text>
      </svg>
    </div>
  );
}
