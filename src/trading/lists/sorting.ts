/** A sorted copy. Equal rows keep their order, in both directions; texts compare by their characters' codes. */
export function sorted<Row, Key extends number | string | boolean>(
  rows: readonly Row[],
  key: (row: Row) => Key,
  descending: boolean,
): Row[] {
  const greater = descending ? -1 : 1;
  const keys = rows.map((row) => key(row));
  return keys
    .map((_, place) => place)
    .sort((a, b) => (keys[a] === keys[b] ? 0 : keys[a] > keys[b] ? greater : -greater))
    .map((place) => rows[place]);
}
