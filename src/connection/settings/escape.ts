/**
 * Names come from users and servers and may hold the characters that stored texts are joined by. Those alone are
 * written as %XX, and a % that would read back as such; all other names stay as they are.
 */
const hex = (character: string): string =>
  `%${character.charCodeAt(0).toString(16).toUpperCase().padStart(2, "0")}`;

const escapeAll = (text: string, characters: RegExp): string =>
  text.replace(/%(?=[0-9A-F]{2})/gi, hex).replace(characters, hex);

/** As a field of a text that is joined by ":" and "|". */
export const escapeField = (text: string): string => escapeAll(text, /[:|]/g);

export const unescapeField = (text: string): string =>
  text.replace(/%(3A|7C|25)/g, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));

/** As the name of one folder: it must not lead out of the folder that it lies in. */
export const escapeFolder = (name: string): string =>
  /^\.{1,2}$/.test(name) ? name.replaceAll(".", hex) : escapeAll(name, /[/\\\0]/g);
