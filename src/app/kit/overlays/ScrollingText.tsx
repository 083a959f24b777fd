import type { ComponentProps } from "react";

/** A text that may be longer than its dialog. */
export function ScrollingText(props: ComponentProps<"p">) {
  // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
  return <p tabIndex={0} {...props} />;
}
