/** The canvas text of a packed alpha-red-green-blue colour. `opacity` thins it. */
export function cssColor(argb: unknown, opacity = 1): string | undefined {
  if (typeof argb !== "number" || !Number.isFinite(argb)) return undefined;
  const alpha = ((argb >>> 24) / 255) * opacity;
  return `rgba(${(argb >> 16) & 255},${(argb >> 8) & 255},${argb & 255},${alpha.toFixed(3)})`;
}
