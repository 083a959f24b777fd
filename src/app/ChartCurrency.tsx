/*
 * Shows which instrument is charted and lets the user pick another. A tap on the title calls
 * `selectCurrency`, and `CurrencyChoice` then draws what `state.currencyChoice` asks for: nothing,
 * the short list or the full browser. The pick goes back to `app`, by `chooseCurrency` from the
 * list and by `addedCurrency` from the browser. The account line listens to events on its own, so
 * a new balance needs no change in the toolbar's other state.
 */
import type { ReactNode } from "react";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Icon } from "#/app/kit/look/Icon";
import { PopupMenu } from "#/app/kit/overlays/PopupMenu";
import { Screen, useScreen } from "#/app/kit/Screen";
import { fromVolume } from "#/core/format";
import type { InstrumentId } from "#/core/ids";
import { intIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { App } from "./App";
import styles from "./ChartCurrency.module.css";
import { DepositButton } from "./DepositButton";
import { currencyChoice } from "./forms";
import { Guarded } from "./Guarded";
import { CurrencyBrowserView } from "./screens";

/** The picker's commands: an instrument's id above this. */
const FIRST_CURRENCY = 100;
/**
 * Has to stay below `FIRST_CURRENCY`, or it could equal the command of an instrument's row.
 */
const MORE_CURRENCIES = 99;

/** The login and its balance, which also changes without a dialog: by a stop loss, a swap or a transfer. */
class AccountLine extends Screen<App> {
  /**
   * The balance at the last event, undefined before the first one.
   */
  private balance: number | undefined;

  override shown(): void {
    this.owner.addRecipient(this);
  }

  /**
   * Undoes `shown`; without it the line would stay registered with the owner after its removal.
   */
  override removed(): void {
    this.owner.removeRecipient(this);
  }

  /**
   * Compares the balance at each event instead of looking at the event's kind. After 500, another
   * 500 draws nothing, and 480 asks for one redraw.
   */
  override onProcess(): boolean {
    const { balance } = this.owner.kernel.storage.margin;
    if (balance !== this.balance) this.redraw();
    this.balance = balance;
    return false;
  }
}

function AccountLineView({ app }: { app: App }) {
  // `AccountLine` only decides when to draw; the text is read afresh from the kernel each time.
  useScreen(AccountLine, app);
  const { login, storage } = app.kernel;
  const unit = storage.getValutaShortName(storage.accountInfo.balanceCurrencyID);
  return (
    <span className={styles.account}>{`${login.user} / ${fromVolume(storage.margin.balance)} ${unit}`}</span>
  );
}

/** Names the chart's instrument, and below it the account. A tap lets the user choose another. */
export function ChartToolBar({ app, menu }: { app: App; menu: ReactNode }) {
  const { kernel } = app;
  // Until a chart instrument is set, the default one is named.
  const charted = intIs_NL(kernel.chart_currency) ? kernel.chart_currency_default : kernel.chart_currency;
  return (
    <ToolBar
      start={menu}
      title={
        <button type="button" className={styles.currency} onClick={() => app.selectCurrency()}>
          <span className={styles.name}>
            {kernel.getCurrency(charted).name}
            <Icon name="select_arrow" size={18} />
          </span>
          <AccountLineView app={app} />
        </button>
      }
    >
      <DepositButton app={app} />
    </ToolBar>
  );
}

/** The list of instruments with quotes, and behind its last row the browser of all. */
export function CurrencyChoice({ app }: { app: App }) {
  const { kernel, state } = app;
  if (state.currencyChoice === currencyChoice.nothing) return null;
  if (state.currencyChoice === currencyChoice.all) {
    return (
      <Guarded>
        <CurrencyBrowserView root={app} cancel={(currency) => void app.addedCurrency(currency)} />
      </Guarded>
    );
  }

  // Filtering builds a new array, so the sort leaves the storage's order alone. `<` compares
  // character codes, which puts capitals before small letters.
  const rows = [...kernel.storage.currencies.values()]
    .filter((currency) => currency.isSubscribed())
    .sort((one, other) => (one.name < other.name ? -1 : 1))
    .map(({ id, name }) => ({ label: name, command: FIRST_CURRENCY + id }));
  return (
    <PopupMenu
      visible
      title={app.isChoosingForOrder ? loadString("IDS_INSTRUMENT") : ""}
      items={[...rows, { label: loadString("IDS_MORE_CURRENCIES"), command: MORE_CURRENCIES }]}
      selected={FIRST_CURRENCY + (app.isChoosingForOrder ? state.currency : kernel.chart_currency)}
      onCommand={(command) => {
        // Returns before the close below, because this row moves on to the browser and the choice
        // must remain open.
        if (command === MORE_CURRENCIES) return app.setState({ currencyChoice: currencyChoice.all });
        app.closeCurrencyChoice();
        // Turns the command back into an id: 107 gives instrument 7. A lower command just closes
        // the list.
        if (command >= FIRST_CURRENCY) void app.chooseCurrency((command - FIRST_CURRENCY) as InstrumentId);
      }}
    />
  );
}
