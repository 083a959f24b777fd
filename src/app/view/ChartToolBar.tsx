/*
 * Draws the chart's tool bar: the instrument's name over the account line as one button, with the
 * deposit button beside it. The account line has a listening screen of its own, which compares the
 * balance at each event and redraws only when it differs, so that the rest of the bar need not be
 * redrawn for it.
 */
import type { ReactNode } from "react";
import { ListeningScreen } from "#/app/kit/ListeningScreen";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Icon } from "#/app/kit/look/Icon";
import type { ScreenProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { fromVolume } from "#/core/format";
import { intIs_NL } from "#/core/nulls";
import type { App } from "../App";
import styles from "./ChartToolBar.module.css";
import { DepositButton } from "./DepositButton";

/** The login and its balance, which also changes without a dialog: by a stop loss, a swap or a transfer. */
class AccountLine extends ListeningScreen<ScreenProps> {
  /**
   * The balance at the last event, undefined before the first. It serves only the comparison; the
   * view reads the storage itself.
   */
  private balance: number | undefined;

  override onProcess(): boolean {
    const { balance } = this.kernel.storage.margin;
    // Many events leave the balance alone: 500 after 500 draws nothing, 480 after 500 redraws.
    if (balance !== this.balance) this.redraw();
    this.balance = balance;
    return false;
  }
}

function AccountLineView({ app }: { app: App }) {
  useScreen(AccountLine, { root: app.root });
  const { login, storage } = app.kernel;
  const unit = storage.getValutaShortName(storage.accountInfo.balanceCurrencyID);
  return (
    <span className={styles.account}>
      <span>{login.user}</span>
      <span className={styles.balance}>{` / ${fromVolume(storage.margin.balance)} ${unit}`}</span>
    </span>
  );
}

/** Names the chart's instrument, and below it the account. A tap lets the user choose another. */
export function ChartToolBar({ app, menu }: { app: App; menu: ReactNode }) {
  const { kernel } = app;
  // A null id is a special number and not `undefined`, so `??` would not catch it. Without a
  // chosen instrument the default one is named.
  const charted = intIs_NL(kernel.chart_currency) ? kernel.chart_currency_default : kernel.chart_currency;
  return (
    <ToolBar
      start={menu}
      title={
        <button type="button" className={styles.currency} onClick={() => app.currencyChoice.selectCurrency()}>
          <span className={styles.name}>
            <span>{kernel.getCurrency(charted).name}</span>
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
