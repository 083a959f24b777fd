/** The trading dialogs without an engine: `npx vite`, then /src/screens/trade/gallery/?show=deal&language=ar */
import "#/platform/browser/install";
import type { ReactNode } from "react";
import { createRoot } from "react-dom/client";
import "#/app/kit/base.css";
import { GlobalModal } from "#/app/kit/GlobalModal";
import { keepDialogsAboveKeyboard } from "#/app/kit/keyboard";
import { Modal } from "#/app/kit/Modal";
import { Page } from "#/app/kit/Page";
import { ClOperType } from "#/core/enums";
import type { DealKey, InstrumentId } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import { setI18nConfig } from "#/core/strings";
import { CloseAllPositionsView } from "../CloseAllPositionsView";
import { ClosePositionView } from "../ClosePositionView";
import { MakeDealView } from "../MakeDealView";
import { PositionOrdersView } from "../PositionOrdersView";
import { Desk, EURUSD, XAUUSD } from "../testing";
import { UnlockPositionsView } from "../UnlockPositionsView";

/**
 * The query picks both the dialog, by "show", and the language, by "language", which is English
 * when absent.
 */
const query = new URLSearchParams(location.search);
const tag = query.get("language") ?? "en";
// The language is set before the desk and the views are made. Only "ar" and "fa" are laid out from
// right to left.
await setI18nConfig({ languageTag: tag, isRTL: tag === "ar" || tag === "fa" }, true);
keepDialogsAboveKeyboard();

const desk = new Desk();
for (const currency of [EURUSD, XAUUSD]) {
  Object.assign(desk.kernel.getCurrency(currency), { smallDigCount: 1, bigDigCount: 2, maxDealVolume: 5e7 });
}
// A negative volume is a sold position. EURUSD gets positions on both sides, so the unlock dialog
// has something to pair, while gold has a single sold one.
desk.open(100_501, 100_000).openTime.GetLocalTTime();
desk.open(100_502, -250_000, EURUSD, 1.2).openTime.GetLocalTTime();
desk.open(100_503, 50_000, EURUSD, 1.05).openTime.GetLocalTTime();
desk.open(100_504, -10, XAUUSD, 1200).openTime.GetLocalTTime();
const stopLoss = desk.order(71, { priceABS: 1.05, tsDistance: 30 });
// The position refers to its stop loss by id, so the order has to exist first. The orders and
// close dialogs open on this same position.
desk.eurusd.getPosition(100_501 as DealKey).idOrder_StopLoss.copy(stopLoss.idOrder);

const { props } = desk;
const position = { ...props, currency: EURUSD, position: 100_501 as DealKey };
const sheet = (content: ReactNode) => (
  <Modal label="dialog" place="form" onBack={() => {}}>
    {content}
  </Modal>
);
/**
 * Functions, not elements, so that only the chosen dialog is built. The keys are the values that
 * "show" takes.
 */
const screens: Record<string, () => ReactNode> = {
  deal: () => sheet(<MakeDealView {...props} currency={EURUSD} />),
  gold: () => sheet(<MakeDealView {...props} currency={XAUUSD} />),
  orders: () => sheet(<PositionOrdersView {...position} />),
  close: () => sheet(<ClosePositionView {...position} />),
  unlock: () => sheet(<UnlockPositionsView {...props} currency={EURUSD} />),
  // This view stands without the sheet around it and gets the null id in place of an instrument.
  closeall: () => (
    <CloseAllPositionsView {...props} currency={_LONG_NULL_ as InstrumentId} isClosingPositions />
  ),
};

/** From the console: the answers of a broker. */
Object.assign(window, { desk, ClOperType });

// Without "show" the deal dialog appears. An unknown name leaves the page empty.
createRoot(document.getElementById("root") as HTMLElement).render(
  <>
    <Page shown>{screens[query.get("show") ?? "deal"]?.()}</Page>
    <GlobalModal />
  </>,
);
