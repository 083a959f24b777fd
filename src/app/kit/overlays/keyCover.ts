/** The second half of a double press comes sooner; no ear has heard what has changed in less. */
const COVERED_MS = 350;

/** For a moment Enter does nothing in what has just come up: pressed twice, it must not answer a question that nobody has read. */
export function coverEnter(element: HTMLElement): void {
  const ignore = (event: KeyboardEvent) => {
    if (event.key === "Enter") event.preventDefault();
  };
  element.addEventListener("keydown", ignore);
  setTimeout(() => element.removeEventListener("keydown", ignore), COVERED_MS);
}
