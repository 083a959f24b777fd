/*
 * Builds the flat object that screens call, out of methods that live on separate parts of the app.
 * Functions are bound once, when the root is built, so a part must exist by then and replacing it
 * later would not reach the screens. Values that change are read at the time of use instead,
 * through small functions or a getter.
 */
import type { Root } from "#/app/kit/root";
import type { App } from "./App";

/** Screens know one flat `Root`. This says which part of the app answers to which of its names. */
export function rootForScreens(app: App): Root {
  const { kernel, tabs } = app;
  return {
    kernel,
    ...methods(app.recipients, "addRecipient", "removeRecipient"),
    ...methods(app.results, "showError", "showDealSuccess", "showOrderSuccess"),

    ...methods(tabs, "selectPortfolioPage", "openChart", "updateCurrency"),
    ...methods(app.currencyChoice, "selectCurrency"),
    ...methods(app.dialogs, "makeDeal", "posOrders", "closePosition", "unlockPositions"),
    ...methods(app.dialogs, "setOrder", "editOrder", "showInstrumentInfo"),
    ...methods(app.forms, "netSettings", "tradeSettings", "miscSettings", "chartSettings"),
    ...methods(app.forms, "closeAllPositions", "deleteAllOrders", "registerReal"),

    ...methods(app.accounts, "logon", "registerDemo", "registerExist", "deleteLogin", "accountConfirm"),
    ...methods(app.preferences, "applyTradeSettings", "applyMiscSettings", "applyChartSettings"),
    ...methods(app.preferences, "applyQuotesOrder", "languageChanged"),
    ...methods(app.histories, "requestAccountHistory", "requestOrderHistory", "keepHistory", "keptHistory"),

    ...methods(app.subscriptions, "subscribeQuote"),
    ...methods(kernel, "unsubscribeQuote"),
    removeInstrument: (currency) => kernel.unsubscribeQuote(currency),
    webSettingsVersion: () => app.lkSettings.flVersion(),
    getCurrentInsets: () => app.insets,
    isFoldingDev: () => app.isFoldingDevice,
    // A getter, so each read gives the current id; a plain property, or a spread copy of this
    // root, would freeze the value of that moment.
    get askedChart() {
      return tabs.askedChart;
    },
  };
}

/** The named methods of a part, bound to it. */
function methods<Name extends string, Part extends Record<Name, (...args: never[]) => unknown>>(
  part: Part,
  ...names: Name[]
): Pick<Part, Name> {
  // Without the bind, a method called through the root would get the root as its `this`, not its
  // own part.
  return Object.fromEntries(names.map((name) => [name, part[name].bind(part)])) as Pick<Part, Name>;
}
