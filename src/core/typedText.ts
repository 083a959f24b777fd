/** Those of other scripts that numbers are written with. */
const SIGNS: Readonly<Record<string, string>> = { "\u066b": ".", "\u066c": ",", "\u2212": "-" };

function plainSign(sign: string): string {
  const code = sign.charCodeAt(0);
  if (/\p{Default_Ignorable_Code_Point}/u.test(sign)) return "";
  if (/[\u0660-\u0669\u06f0-\u06f9]/.test(sign)) return String(code & 15);
  if (/[\uff01-\uff5e]/.test(sign)) return String.fromCharCode(code - 0xfee0);
  return SIGNS[sign] ?? sign;
}

/**
 * Typed or pasted text in plain digits and letters: other keyboards have digits of their own, or signs of full width,
 * and copied text brings signs that nobody sees. Not for passwords.
 */
export const plainText = (text: string): string => text.replace(/[^ -~]/gu, plainSign);

/** The same for all ways to write the same, Turkish letters included: a search compares these. */
export const searchText = (text: string): string =>
  plainText(text).normalize("NFKC").toUpperCase().replaceAll("İ", "I");
