export type Values = Readonly<Record<string, unknown>>;

/** The two records of an object's or an indicator's parameter text: its look and what it is. */
export interface Params {
  readonly view: Values;
  readonly data: Values;
}

const record = (value: unknown): Values =>
  typeof value === "object" && value !== null ? (value as Values) : {};

/** A text that cannot be read gives empty records. */
export function readParams(text = "{}"): Params {
  let whole: Values = {};
  try {
    whole = record(JSON.parse(text));
  } catch {}
  return { view: record(whole.view), data: record(whole.data) };
}
