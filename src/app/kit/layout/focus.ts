/** Also what is no control can hold the focus. */
export function focusPlace(place: HTMLElement): void {
  if (place.tabIndex < 0 && !place.hasAttribute("tabindex")) place.tabIndex = -1;
  place.focus({ preventScroll: true });
}

/**
 * A control may go while it has the focus, or while its dialog is open: the row of a position that is closed.
 * What stood around it then takes the focus, so that a screen reader does not begin at the top again.
 */
export function keepFocusNearby(): () => void {
  let focused: Element | undefined;
  /** What stood around the page's last focused control, from the inside out. */
  let around: HTMLElement[] = [];

  const remember = (event: FocusEvent) => {
    focused = event.target as Element;
    if (!focused.closest("main")) return;
    around = event.composedPath().filter((part) => part instanceof HTMLDivElement);
  };

  const restore = () => {
    const place = around.find((part) => part.isConnected);
    if (!place || document.activeElement !== document.body) return;
    focusPlace(place);
  };

  const observer = new MutationObserver(() => {
    if (!focused || focused.isConnected) return;
    focused = undefined;
    // Dialogs and pages give the focus back themselves where they can.
    requestAnimationFrame(restore);
  });
  observer.observe(document.body, { childList: true, subtree: true });
  document.addEventListener("focusin", remember);
  return () => {
    observer.disconnect();
    document.removeEventListener("focusin", remember);
  };
}
