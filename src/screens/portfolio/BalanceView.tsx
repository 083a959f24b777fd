/*
 * Shows the account's balance, profit and margin figures in three panels. Each render reads them
 * straight from the kernel's storage, so a redraw is all it takes to bring them up to date. The
 * screen class asks for that redraw when one of a fixed set of events arrives while the tab is
 * active.
 */
import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { TabProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { fromVolume, fromVolumeInt } from "#/core/format";
import { loadString } from "#/core/strings";
import { LabelValueRow } from "#/trading/lists/LabelValueRow";
import { sideColor } from "#/trading/prices/prices";
import styles from "./BalanceView.module.css";

const { eAuthorized, eDisconnected, eTotalDisconnected } = ClOperType;
const { eMakeDeal, eClosePosition, eChangeBalance, eChangeMarginData } = ClOperType;
/**
 * An event that is not in this set causes no redraw here, so a new kind that alters the margin
 * figures has to be added.
 */
const CHANGES: ReadonlySet<ClOperType> = new Set([
  eAuthorized,
  eDisconnected,
  eTotalDisconnected,
  eMakeDeal,
  eClosePosition,
  eChangeBalance,
  eChangeMarginData,
]);

/** Keeps no figures of its own. It claims no event. */
class Balance extends ListeningScreen<TabProps> {
  override onProcess({ code }: AppEvent): boolean {
    // A hidden tab skips the work. It misses nothing, because turning active is a change of
    // properties, which renders the view again with the figures of that moment.
    if (this.owner.active && CHANGES.has(code)) this.redraw();
    return false;
  }
}

export function BalanceView(props: TabProps) {
  useScreen(Balance, props);
  const { margin } = props.root.kernel.storage;
  const profit = profitLoss(margin.profitLoss);
  return (
    <div className={styles.page}>
      <section className={styles.panel}>
        <Row label="IDS_MA_BAL">{fromVolume(margin.balance)}</Row>
        <Row label="IDS_MA_PRO" className={styles.profit}>
          <span style={{ color: profit.color }}>{profit.text}</span>
        </Row>
        <Row label="IDS_MA_EQU">{fromVolume(margin.equity)}</Row>
      </section>
      <section className={styles.panel}>
        <Row label="IDS_MA_MAR">{fromVolume(margin.neededMargin)}</Row>
        <Row label="IDS_MA_FMA">{fromVolume(margin.freeMargin)}</Row>
        <Row label="IDS_MA_MAL">{fromVolume(margin.marginLevel)} %</Row>
      </section>
      <section className={styles.panel}>
        <Row label="IDS_MA_POS">{fromVolume(margin.maxAvailablePosition)}</Row>
        <Row label="IDS_MA_LEV">1 : {fromVolumeInt(margin.leverage)}</Row>
      </section>
    </div>
  );
}

function Row(props: { label: string; children: React.ReactNode; className?: string }) {
  // The bdi keeps sign, digits and "1 : " in left-to-right order even when the interface runs from
  // right to left.
  return (
    <LabelValueRow label={loadString(props.label)} className={props.className}>
      <bdi dir="ltr">{props.children}</bdi>
    </LabelValueRow>
  );
}

/** A loss that rounds to nothing is still a loss. */
function profitLoss(value: number): { text: string; color: string } {
  const text = fromVolume(value);
  // The sign is taken from the text, not from the value, so that colour and figure agree. A text
  // of "-0.00" gets the loss colour, "0.00" gets the other colour but no plus, and "12.50" becomes
  // "+12.50".
  const isLoss = text.includes("-");
  return { text: isLoss || text === "0.00" ? text : `+${text}`, color: sideColor(!isLoss) };
}
