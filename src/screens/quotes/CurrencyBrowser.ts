/*
 * Shows the offered instruments as a tree or as search results, collects ticks and sends a
 * subscription for each. The tree is built from the storage under the current filter and the rows
 * are made from the tree, so a new filter renews both, while opening a category only remakes the
 * rows. Ticks are kept apart from the rows, by node, and so survive either; they go when the
 * server confirms the instrument.
 */
import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { CurrencyBrowserProps } from "#/app/kit/root";
import { messageBox } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { InstrumentId } from "#/core/ids";
import { loadString } from "#/core/strings";
import { buildTree, foundRows, type TreeRow, treeRows } from "./instrumentTree";

/** The most instruments that may have quotes. */
const MOST_IN_USE = 50;

/** Picks instruments out of all that the broker offers, and subscribes them. */
export class CurrencyBrowser extends ListeningScreen<CurrencyBrowserProps> {
  filter = "";
  /** The picks by their nodes, in the order of picking. */
  readonly selected = new Map<string, InstrumentId>();
  /**
   * The last instrument asked for, even if the server has not agreed yet; close() passes it to the
   * opener, and 0 means that none was asked for.
   */
  last_subscribed_id = 0 as InstrumentId;

  private readonly expanded = new Set<string>();
  /**
   * Fields are set from top to bottom: this one needs the kernel of the base class, and the rows
   * below need this tree and the expanded set.
   */
  private currencies = buildTree(this.kernel.storage, "");
  /** The rows that are shown. */
  data = treeRows(this.currencies, this.expanded);

  override onProcess({ code, objectId, error }: AppEvent): boolean {
    if (objectId === 0 || error !== 0) return false;
    if (code === ClOperType.eQuoteSubscribe) {
      // The same instrument can be picked at several nodes, so the search does not stop at the
      // first match.
      for (const [key, id] of this.selected) if (id === objectId) this.selected.delete(key);
      this.redraw();
    } else if (code === ClOperType.eQuoteUnSubscribe) {
      this.buildList();
      this.redraw();
    }
    return false;
  }

  isSubscribed(id: InstrumentId): boolean {
    return this.kernel.getCurrency(id).isSubscribed();
  }

  private get subscribedCurreciesCount(): number {
    let count = 0;
    for (const currency of this.kernel.storage.currencies.values()) if (currency.isSubscribed()) count++;
    return count;
  }

  private buildList(): void {
    this.currencies = buildTree(this.kernel.storage, this.filter);
    this.makeRows();
  }

  private makeRows(): void {
    this.data = this.filter === "" ? treeRows(this.currencies, this.expanded) : foundRows(this.currencies);
  }

  changeFilter(filter: string): void {
    this.filter = filter;
    this.expanded.clear();
    this.buildList();
    this.redraw();
  }

  changeExpanded({ key }: TreeRow): void {
    // Search results are listed in full, with nothing to fold.
    if (this.filter !== "") return;
    if (!this.expanded.delete(key)) this.expanded.add(key);
    this.makeRows();
    this.redraw();
  }

  changeSelected({ key, instrument }: TreeRow): void {
    if (this.isSubscribed(instrument)) return;
    // Taking a tick away comes first, so it works even when the limit is reached.
    if (!this.selected.delete(key)) {
      if (this.selected.size + this.subscribedCurreciesCount >= MOST_IN_USE) {
        messageBox(loadString("IDS_CANT_ADD_MORE_50_INSTRUMENTS"));
        return;
      }
      this.selected.set(key, instrument);
    }
    this.redraw();
  }

  /** A pick stays until its quotes are there. */
  subscribePicked(): void {
    for (const id of this.selected.values()) {
      this.last_subscribed_id = id;
      this.owner.root.subscribeQuote(id);
    }
  }

  close(): void {
    this.owner.cancel(this.last_subscribed_id);
  }
}
