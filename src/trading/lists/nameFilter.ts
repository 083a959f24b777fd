import { searchText } from "#/core/typedText";

/** Finds instruments by a part of their short or full name. */
export function matchesName(
  currency: { readonly name: string; readonly fullname: string },
  filter: string,
): boolean {
  const wanted = searchText(filter);
  return [currency.name, currency.fullname].some((name) => searchText(name).includes(wanted));
}
