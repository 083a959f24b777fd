import { platform } from "#/platform";

/**
 * Dictionaries are kept as text: records joined by "|", fields by ";". The server's texts may hold both,
 * so inside a text they stand as control characters that no text holds.
 */
const RECORD = "|";
const FIELD = ";";
const ESCAPED_RECORD = "\u0001";
const ESCAPED_FIELD = "\u0002";

export const escapeText = (text: string): string =>
  text.replaceAll(RECORD, ESCAPED_RECORD).replaceAll(FIELD, ESCAPED_FIELD);
const unescapeText = (text: string): string =>
  text.replaceAll(ESCAPED_RECORD, RECORD).replaceAll(ESCAPED_FIELD, FIELD);

/** The line of a record: the named fields in that order. */
export function writeLine<R extends object>(record: R, names: readonly (keyof R)[]): string {
  return names
    .map((name) => {
      const value = record[name];
      return typeof value === "string" ? escapeText(value) : String(value);
    })
    .join(FIELD);
}

/** Fills the named fields from a line. False, and nothing filled, when the line is short or a number is none. */
export function readLine<R extends object>(record: R, names: readonly (keyof R)[], line: string): boolean {
  const texts = readFields(line);
  if (texts.length < names.length) return false;
  const values = names.map((name, i) =>
    typeof record[name] === "string" ? texts[i] : Number.parseFloat(texts[i]),
  );
  if (values.some(Number.isNaN)) return false;
  names.forEach((name, i) => {
    record[name] = values[i] as R[keyof R];
  });
  return true;
}

export function readFields(line: string): string[] {
  return line.split(FIELD).map(unescapeText);
}

/** The records of a file; none when it cannot be read. */
export async function readRecords(path: string): Promise<string[]> {
  try {
    return (await platform.files.readText(path)).split(RECORD);
  } catch {
    return [];
  }
}

/** A copy that cannot be written is no loss: the server sends everything again. */
export async function writeRecords(path: string, records: string[]): Promise<void> {
  try {
    await platform.files.writeText(path, records.join(RECORD));
  } catch {}
}

export interface CachedEntry {
  save(): string;
  load(line: string): boolean;
}

/**
 * The entries among the records. One damaged record makes all of them worthless: its version would tell the
 * server that nothing is missing.
 */
export function readEntries<E extends CachedEntry>(records: string[], Entry: new () => E): E[] | undefined {
  const entries: E[] = [];
  for (const record of records) {
    const entry = new Entry();
    if (!entry.load(record)) return undefined;
    entries.push(entry);
  }
  return entries;
}
