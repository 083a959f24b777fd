export interface Place {
  readonly at: number;
  /** How firmly it stays where it is. */
  readonly weight: number;
}

/**
 * Moves labels of one size apart where they would overlap, in their order and each as little as possible. Labels that
 * push each other become a block, which lies in the middle of their places.
 */
export function apart(places: readonly Place[], size: number): number[] {
  const order = places.map((_, k) => k).sort((a, b) => places[a].at - places[b].at);
  const blocks: { sum: number; weight: number; count: number }[] = [];
  order.forEach((k, rank) => {
    const { at, weight } = places[k];
    const block = { sum: weight * (at - rank * size), weight, count: 1 };
    for (let last = blocks.at(-1); last; last = blocks.at(-1)) {
      if (last.sum / last.weight <= block.sum / block.weight) break;
      blocks.pop();
      block.sum += last.sum;
      block.weight += last.weight;
      block.count += last.count;
    }
    blocks.push(block);
  });
  const result: number[] = [];
  let rank = 0;
  for (const { sum, weight, count } of blocks) {
    for (const end = rank + count; rank < end; rank++) result[order[rank]] = sum / weight + rank * size;
  }
  return result;
}
