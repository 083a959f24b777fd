import { loadString } from "#/core/strings";
import type { App } from "../App";
import styles from "./DepositButton.module.css";

/** On the tool bars of the chart and the balance. A demo account takes no money. */
export function DepositButton({ app }: { app: App }) {
  return (
    <button
      type="button"
      className={styles.deposit}
      disabled={!app.kernel.login.real}
      onClick={() => app.tabs.showDeposit()}
    >
      <span>{loadString("IDS_DEPOSIT")}</span>
    </button>
  );
}
