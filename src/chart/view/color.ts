const texts = new Map<number, string>();

/** The canvas text of a packed alpha-red-green-blue colour. `opacity` thins it. */
export function cssColor(argb: unknown, opacity = 1): string | undefined {
  if (typeof argb !== "number" || !Number.isFinite(argb)) return undefined;
  const key = (argb >>> 0) * 100 + Math.round(opacity * 99);
  let text = texts.get(key);
  if (!text) {
    const alpha = ((argb >>> 24) / 255) * opacity;
    text = `rgba(${(argb >> 16) & 255},${(argb >> 8) & 255},${argb & 255},${alpha.toFixed(3)})`;
    texts.set(key, text);
  }
  return text;
}
