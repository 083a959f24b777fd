import { en } from "#/i18n/en";

/** The text of the key in the current language. */
export function loadString(key: string): string {
  return (en as Record<string, string>)[key] ?? key;
}
