import { TIMES_HEIGHT } from "./timeAxis";

const SPLITTER = 1.05;
/** No pane is drawn lower than this. */
const LOWEST_PANE = 30;

interface Band {
  share: number;
  top: number;
  bottom: number;
}

/** Gives the panes their places from top to bottom; the last one takes what is left. */
export function layOut(panes: readonly Band[], height: number): void {
  const end = Math.max(height - TIMES_HEIGHT, 0);
  const room = Math.max(end - 1 - SPLITTER * panes.length, 0);
  let top = SPLITTER;
  let rest = 1;
  panes.forEach((pane, k) => {
    const isLast = k === panes.length - 1;
    pane.share = isLast ? rest : Math.min(pane.share, rest);
    pane.top = top;
    pane.bottom = Math.max(isLast ? end : Math.trunc(top + room * pane.share), top);
    top = pane.bottom + SPLITTER;
    rest -= pane.share;
  });
}

/** The last of the panes is new: it gets its share from the others. */
export function shareWithNew(panes: readonly Band[]): void {
  const added = panes[panes.length - 1];
  const share = panes.length === 1 ? 1 : 1 / (panes.length + 2);
  for (const pane of panes) if (pane !== added) pane.share *= 1 - share;
  added.share = share;
}

/** The others share what the removed pane had. */
export function shareRemoved(panes: readonly Band[], removed: number): void {
  for (const pane of panes) pane.share = removed < 1 ? pane.share / (1 - removed) : 1 / panes.length;
}

/** Moves the border below the k-th pane by that many pixels, as far as both neighbours can give way. */
export function moveBorder(panes: readonly Band[], k: number, distance: number): void {
  const upper = panes[k];
  const lower = panes[k + 1];
  const height = (pane: Band) => pane.bottom - pane.top;
  const free = Math.min(
    Math.max(distance, Math.min(LOWEST_PANE - height(upper), 0)),
    Math.max(height(lower) - LOWEST_PANE, 0),
  );
  const share = (free * (upper.share + lower.share)) / (height(upper) + height(lower) || 1);
  upper.share += share;
  lower.share -= share;
}
