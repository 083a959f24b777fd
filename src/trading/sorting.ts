/** A sorted copy. Equal rows keep their order, in both directions; texts compare by their characters' codes. */
export function sorted<Row, Key extends number | string | boolean>(
  rows: readonly Row[],
  key: (row: Row) => Key,
  descending: boolean,
): Row[] {
  const greater = descending ? -1 : 1;
  return [...rows].sort((a, b) => {
    const [keyA, keyB] = [key(a), key(b)];
    return keyA === keyB ? 0 : keyA > keyB ? greater : -greater;
  });
}
