/*
 * Gives page tests a desk on which nothing really opens. Calls from the page to the root end up as
 * texts in `opened`, and events go in through `tell`, which waits until the page has dealt with
 * them.
 */
import type { Root, TabProps } from "#/app/kit/root";
import type { Screen } from "#/app/kit/Screen";
import type { ClOperType } from "#/core/enums";
import { type AppEvent, appEvent } from "#/core/events";
import { Desk } from "#/trading/testing";

const OPENS = [
  "makeDeal",
  "setOrder",
  "openChart",
  "showInstrumentInfo",
  "closePosition",
  "posOrders",
  "unlockPositions",
  "closeAllPositions",
  "editOrder",
  "deleteAllOrders",
] as const satisfies readonly (keyof Root)[];

/** A page that the user sees, on a desk whose root notes what it is asked to open, and with which ids. */
export class PageDesk<Page extends Screen<TabProps>> extends Desk {
  readonly page: Page;
  readonly opened: string[] = [];

  constructor(Kind: new (props: TabProps) => Page) {
    super();
    const root = { ...this.props.root } as Root;
    for (const name of OPENS) {
      // `closePosition(6, 501)` is noted as "closePosition 6 501"; a call without ids leaves the
      // bare name.
      Object.assign(root, { [name]: (...ids: number[]) => void this.opened.push([name, ...ids].join(" ")) });
    }
    this.page = new Kind({ root, active: true });
  }

  async tell(code: ClOperType, values: Partial<AppEvent> = {}): Promise<void> {
    if (await this.page.onProcess(appEvent(code, values))) throw new Error("A page must claim no event");
  }
}
