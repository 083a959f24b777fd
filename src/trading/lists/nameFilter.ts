/** Finds instruments by a part of their short or full name. */
export function matchesName(
  currency: { readonly name: string; readonly fullname: string },
  filter: string,
): boolean {
  const wanted = filter.toUpperCase();
  return currency.name.toUpperCase().includes(wanted) || currency.fullname.toUpperCase().includes(wanted);
}
