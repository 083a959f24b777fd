import { fillsView } from "./place";

/** What a page says to the frame in which one types. */
const SHOW = "quilo-show-field";
/** When a phone is turned, its keyboard gets a new height a moment later. */
const TURN_MS = 2000;

/** The on-screen keyboard makes the view smaller, often by the part with the very field that it came for. */
export function keepFieldInSight(): void {
  addEventListener("message", (event) => {
    if (event.data !== SHOW) return;
    event.stopImmediatePropagation();
    showField(document);
  });
  if (!fillsView) return;
  let [width, height, turned] = [innerWidth, innerHeight, Number.NEGATIVE_INFINITY];
  addEventListener("resize", ({ timeStamp }) => {
    if (innerWidth !== width) turned = timeStamp;
    // The page lays itself out for its new size first.
    if (innerHeight < height || timeStamp - turned < TURN_MS)
      requestAnimationFrame(() => showField(document));
    [width, height] = [innerWidth, innerHeight];
  });
}

function showField(place: DocumentOrShadowRoot): void {
  const field = place.activeElement as HTMLIFrameElement | null;
  const inner = field?.shadowRoot ?? field?.contentDocument;
  if (inner) showField(inner);
  else if (field?.contentWindow) field.contentWindow.postMessage(SHOW, "*");
  // Not at the edge, where a bar of the page may lie over it.
  else if (field?.matches("input, textarea, [contenteditable]")) field.scrollIntoView({ block: "center" });
}
