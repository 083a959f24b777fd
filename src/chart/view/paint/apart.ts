/** A stretch of a margin that a label or a number takes. */
export interface Span {
  readonly from: number;
  readonly to: number;
}

export const around = (middle: number, size: number): Span => ({
  from: middle - size / 2,
  to: middle + size / 2,
});

export const touches = (span: Span, others: readonly Span[]): boolean =>
  others.some(({ from, to }) => from < span.to && to > span.from);

/**
 * Places for labels of one size within `room`, the most important first. Each keeps its side of those before it and
 * moves by at most its own size; one that finds no room so is left out.
 */
export function apart(wanted: readonly number[], size: number, room: Span): (number | undefined)[] {
  const placed: { line: number; at: number }[] = [];
  return wanted.map((line) => {
    let from = room.from + size / 2;
    let to = Math.max(room.to - size / 2, from);
    for (const other of placed) {
      if (other.line <= line) from = Math.max(from, other.at + size);
      else to = Math.min(to, other.at - size);
    }
    const at = Math.min(Math.max(line, from), to);
    if (from > to || Math.abs(at - line) > size + 0.01) return undefined;
    placed.push({ line, at });
    return at;
  });
}
