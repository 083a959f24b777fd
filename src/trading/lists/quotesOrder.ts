import type { InstrumentId } from "#/core/ids";

// The order in which a login lists its instruments, as it is stored.

export const writeOrder = (ids: readonly InstrumentId[]): string => ids.join(";");

export const readOrder = (text: string): InstrumentId[] =>
  text
    .split(";")
    .map((piece) => Number.parseInt(piece, 10) as InstrumentId)
    .filter((id) => !Number.isNaN(id));

/**
 * Sorts by the stored order. The quotes list puts instruments that it does not hold first and counts an id's last
 * place ("last"); the editor puts them at the end and counts the first place ("first").
 */
export function byOrder(
  ids: readonly InstrumentId[],
  counted: "last" | "first",
): (a: { readonly id: InstrumentId }, b: { readonly id: InstrumentId }) => number {
  const places = new Map<InstrumentId, number>();
  ids.forEach((id, place) => {
    if (counted === "last" || !places.has(id)) places.set(id, place);
  });
  const missing = counted === "last" ? -1 : ids.length;
  const placeOf = (id: InstrumentId): number => places.get(id) ?? missing;
  return (a, b) => placeOf(a.id) - placeOf(b.id);
}
