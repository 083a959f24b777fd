import type { InstrumentId } from "#/core/ids";
import { stringcmp } from "#/core/nulls";
import type { TCurrency } from "#/protocol/model/currency";
import type { StorageView } from "#/protocol/model/storageView";
import { matchesName } from "#/trading/lists/nameFilter";

/** The category that all others hang from. */
const ROOT = 0;
const NO_INSTRUMENT = 0 as InstrumentId;

/** A category, or an instrument in one: linked to several, it stands in each. */
export class TreeNode {
  readonly children: TreeNode[] = [];

  constructor(
    readonly category: number,
    readonly name: string,
    readonly instrument = NO_INSTRUMENT,
    readonly descr = "",
  ) {}

  get isCurrency(): boolean {
    return this.instrument !== NO_INSTRUMENT;
  }

  get key(): string {
    return `${this.category}/${this.instrument}`;
  }
}

/** What the list shows of a node. */
export interface TreeRow {
  readonly key: string;
  readonly name: string;
  readonly descr: string;
  readonly instrument: InstrumentId;
  readonly isCurrency: boolean;
  readonly expanded: boolean;
  /** Depth below the top. */
  readonly level: number;
}

/** The server counts its ids as signed: a negative one stands for none. */
const categoryOf = (id: number): number => ((id | 0) < 0 ? ROOT : id);

/** The tree of the instruments that pass the filter, sorted. What hangs from an unknown category is left out. */
export function buildTree(storage: StorageView, filter: string): TreeNode {
  const root = new TreeNode(ROOT, "");
  const categories = new Map<number, TreeNode | undefined>([[ROOT, root]]);

  /** Categories may form a ring: one that is asked for again on the way up counts as unknown. */
  const createCategory = (id: number): TreeNode | undefined => {
    if (categories.has(id)) return categories.get(id);
    categories.set(id, undefined);
    const known = storage.getCatInstr(id);
    const parent = known.valid() ? createCategory(categoryOf(known.parentId)) : undefined;
    if (!parent) return undefined;
    const node = new TreeNode(id, known.name);
    parent.children.push(node);
    categories.set(id, node);
    return node;
  };

  const links = linkedCategories(storage);
  for (const currency of storage.currencies.values()) {
    if (!inFilter(currency, filter)) continue;
    const { name, id, fullname } = currency;
    for (const category of links.get(id) ?? []) {
      createCategory(category)?.children.push(new TreeNode(category, name, id, fullname));
    }
  }
  sortTree(root, filter === "");
  return root;
}

function linkedCategories(storage: StorageView): Map<InstrumentId, Set<number>> {
  const links = new Map<InstrumentId, Set<number>>();
  for (const { objId, categoryId } of storage.instr_category_links) {
    const categories = links.get(objId);
    if (categories) categories.add(categoryOf(categoryId));
    else links.set(objId, new Set([categoryOf(categoryId)]));
  }
  return links;
}

export const inFilter = (currency: TCurrency, filter: string): boolean =>
  currency.valid() && (filter === "" || matchesName(currency, filter));

/** Categories stand before instruments; while a filter is set, after them. */
function sortTree(node: TreeNode, categoriesFirst: boolean): void {
  node.children.sort((a, b) =>
    a.isCurrency === b.isCurrency ? stringcmp(a.name, b.name) : a.isCurrency === categoriesFirst ? 1 : -1,
  );
  for (const child of node.children) sortTree(child, categoriesFirst);
}

const rowOf = (node: TreeNode, expanded: boolean, level: number, name = node.name): TreeRow => {
  const { key, descr, instrument, isCurrency } = node;
  return { key, name, descr, instrument, isCurrency, expanded, level };
};

/** The tree as far as it is open. */
export const treeRows = (node: TreeNode, expanded: ReadonlySet<string>, level = 0): TreeRow[] =>
  node.children.flatMap((child) => {
    const isOpen = expanded.has(child.key);
    return [rowOf(child, isOpen, level), ...(isOpen ? treeRows(child, expanded, level + 1) : [])];
  });

/** What the filter has found, each category under its whole path. */
export function foundRows(node: TreeNode, path = "/"): TreeRow[] {
  const found = node.children.filter((child) => child.isCurrency);
  const header = found.length > 0 && node.category !== ROOT ? [rowOf(node, true, 0, path)] : [];
  return [
    ...header,
    ...found.map((child) => rowOf(child, true, 0)),
    ...node.children
      .filter((child) => !child.isCurrency)
      .flatMap((child) => foundRows(child, `${path}${child.name}/`)),
  ];
}
