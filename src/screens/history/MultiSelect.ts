import { _LONG_NULL_ } from "#/core/nulls";
import { textCollator } from "#/core/strings";

/** Any choice among items that stand for bits of a mask. */
export class MultiSelect {
  readonly items: { readonly label: string; readonly id: number; checked: boolean }[];

  constructor(items: readonly { label: string; id: number }[], mask: number) {
    const { compare } = textCollator();
    this.items = items
      .map((item) => ({ ...item, checked: mask === _LONG_NULL_ || (mask & item.id) !== 0 }))
      .sort((a, b) => compare(a.label, b.label));
  }

  /** Holds no bit that is not listed. */
  get mask(): number {
    return this.items.reduce((mask, { id, checked }) => (checked ? mask | id : mask), 0) >>> 0;
  }

  get isAllTypesChecked(): boolean {
    return this.items.every((item) => item.checked);
  }

  /** Items with the same bits change together. */
  changeActive(id: number): void {
    for (const item of this.items) if (item.id === id) item.checked = !item.checked;
  }

  onAllTypesClick(): void {
    const checked = !this.isAllTypesChecked;
    for (const item of this.items) item.checked = checked;
  }
}
