import styles from "./tapCover.module.css";

/** The second half of a double tap comes sooner; no eye reads what has changed in less. */
const COVERED_MS = 350;

/** For a moment taps hit this instead of what has just come up beneath it. */
export function coverTaps(style: Partial<CSSStyleDeclaration>, className = ""): void {
  const cover = document.createElement("div");
  cover.className = `${styles.cover ?? ""} ${className}`;
  Object.assign(cover.style, style);
  // The finger may lift after the cover has gone. The browser would then tap what lies there by now.
  cover.addEventListener("touchend", (event) => event.preventDefault());
  document.body.append(cover);
  setTimeout(() => cover.remove(), COVERED_MS);
}

/**
 * The second half of a double tap is meant for what the first half has hit. When that has gone, its place is
 * covered: the tap would hit what came instead. The app root calls it once.
 */
export function coverAfterTaps(): () => void {
  const onClick = ({ target, detail, clientX, clientY }: MouseEvent) => {
    const fromKeyboard = detail === 0;
    if (fromKeyboard || !(target instanceof Element)) return;
    setTimeout(() => {
      if (target.isConnected && !target.closest("[inert]")) return;
      coverTaps({ inset: `${clientY - 24}px auto auto ${clientX - 24}px`, width: "48px", height: "48px" });
    });
  };
  document.addEventListener("click", onClick, true);
  return () => document.removeEventListener("click", onClick, true);
}
