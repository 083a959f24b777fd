/** For an element with a number whose digits differ in size: a screen reader would take each size for a number of its own. */
export const readAsOne = (parts: readonly string[]) => ({ role: "text", "aria-label": parts.join("") });
