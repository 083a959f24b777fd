/**
 * A field that is left keeps its caret, since no other text of the app takes it over. The browser then looks for that
 * caret's place in every frame, through the whole page: once somebody had typed, each quote cost a quarter more.
 */
export function forgetCarets(): void {
  document.addEventListener("focusout", () => getSelection()?.removeAllRanges());
}
