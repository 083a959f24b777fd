/*
 * Sets the user's choices as fields of the kernel and then has it save its common settings. A
 * chart change is also told to the recipients, a new quotes order is only announced through the
 * app, and a change of language first disconnects the line.
 */
import type { TradeSettings } from "#/app/kit/root";
import { ClOperType } from "#/core/enums";
import { appEvent } from "#/core/events";
import type { App } from "../App";

type Owner = Pick<App, "kernel" | "onProcess" | "tabs" | "line" | "recipients">;

/** The user's settings. The engine keeps them; here they are changed, saved and made known to the screens. */
export class Preferences {
  constructor(private readonly app: Owner) {}

  async loadStates(): Promise<void> {
    await this.app.kernel.loadCommonSettings();
  }

  async saveStates(): Promise<void> {
    const { kernel, tabs } = this.app;
    // The open tab is held by `tabs`, not by the kernel, so it has to be copied over before the
    // save.
    kernel.view_page = tabs.tabPage;
    await kernel.saveCommonSettings();
  }

  async applyTradeSettings(settings: TradeSettings): Promise<void> {
    const { kernel } = this.app;
    Object.assign(kernel, settings);
    await kernel.saveCommonSettings();
  }

  async applyMiscSettings(deals: boolean, orders: boolean, balance: boolean): Promise<void> {
    const { kernel } = this.app;
    kernel.show_deal_res = deals;
    kernel.show_order_res = orders;
    kernel.show_balance_res = balance;
    await kernel.saveCommonSettings();
  }

  async applyChartSettings(depth: number, scheme: string, schemeIndex: number): Promise<void> {
    const { kernel, recipients } = this.app;
    // Here `error` tells whether the depth changes, so it is worked out before the old value is
    // overwritten: 10 to 10 gives 0, 10 to 20 gives 1.
    const error = depth === kernel.chart_depths ? 0 : 1;
    kernel.chart_depths = depth;
    kernel.chart_scheme = scheme;
    kernel.chart_scheme_index = schemeIndex;
    await kernel.saveCommonSettings();
    await recipients.process(appEvent(ClOperType.eChartSchema, { error }));
  }

  async applyQuotesOrder(): Promise<void> {
    await this.app.onProcess(appEvent(ClOperType.eQuotesOrder));
  }

  async languageChanged(language: number): Promise<void> {
    await this.app.line.onDisconnect();
    await this.app.kernel.setLanguage(language);
  }
}
