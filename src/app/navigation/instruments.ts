/*
 * Supplies the null instrument id and a search in the storage's own order, which ends with that
 * same id when nothing matches.
 */
import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import type { TCurrency } from "#/protocol/model/currency";
import type { Storage } from "#/protocol/model/storage";

export const NO_INSTRUMENT = _LONG_NULL_ as InstrumentId;

export function firstInstrument(storage: Storage, counts: (currency: TCurrency) => boolean): InstrumentId {
  for (const currency of storage.currencies.values()) if (counts(currency)) return currency.id;
  return NO_INSTRUMENT;
}
