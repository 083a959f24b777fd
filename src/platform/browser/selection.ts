/**
 * A field that is left keeps its caret, since no other text of the app takes it over. The browser then looks for that
 * caret's place in every frame, through the whole page: once somebody had typed, each quote cost a quarter more.
 */
export function forgetCarets(): void {
  document.addEventListener("focusout", () => getSelection()?.removeAllRanges());
}

/** In Safari a field that marks its text when a tap enters it would lose the mark as the finger lifts. */
export function keepMarks(): void {
  let isEntered = false;
  document.addEventListener("mousedown", ({ target }) => {
    isEntered = target !== document.activeElement;
  });
  document.addEventListener("mouseup", (event) => {
    if (isEntered && event.target instanceof HTMLInputElement) event.preventDefault();
  });
}
