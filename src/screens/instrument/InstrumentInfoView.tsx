/*
 * Draws an instrument's terms as titled chapters of label and value pairs in a scrolling area,
 * with the close button below it. The currency and the groups come ready from the InstrumentInfo
 * screen, and nothing is computed here beyond choosing how a value is drawn.
 */
import { Button, ButtonRow } from "#/app/kit/Button";
import { Chapter } from "#/app/kit/layout/Chapter";
import type { InstrumentInfoProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { OpenURLFunc } from "#/core/resources";
import { loadString } from "#/core/strings";
import { PointsText } from "#/trading/prices/PointsText";
import { InstrumentInfo } from "./InstrumentInfo";
import styles from "./InstrumentInfoView.module.css";
import type { InfoRow } from "./specification";

/** Content for the root's dialog. */
export function InstrumentInfoView(props: InstrumentInfoProps) {
  // Labels serve as React keys further down, so they must differ between groups and also within
  // one group.
  const { currency, items } = useScreen(InstrumentInfo, props);
  return (
    <>
      <h2 className={styles.title}>{currency.name}</h2>
      <div className={styles.scroll}>
        {items.map(({ label, childs }) => (
          <Chapter key={label} title={label}>
            <dl className={styles.rows}>
              {childs.map((row) => (
                <div key={row.label} className={styles.row}>
                  <dt>{row.label}</dt>
                  <dd>
                    <Value row={row} smallDigits={currency.smallDigCount} />
                  </dd>
                </div>
              ))}
            </dl>
          </Chapter>
        ))}
      </div>
      <ButtonRow>
        <Button onPress={props.close}>{loadString("IDS_CLOSE_BTN")}</Button>
      </ButtonRow>
    </>
  );
}

function Value({ row: { value, points, url }, smallDigits }: { row: InfoRow; smallDigits: number }) {
  // Compared with undefined and not by truthiness, because a distance of 0 is a real value and
  // must be drawn. A row with points has an empty value, so nothing is lost by returning early.
  if (points !== undefined) return <PointsText points={points} smallDigits={smallDigits} />;
  return (
    <>
      {value}
      {url && (
        <button type="button" className={styles.link} onClick={() => void OpenURLFunc(url)}>
          {loadString("IDS_INSTRUMENT_MORE")}
        </button>
      )}
    </>
  );
}
