/*
 * Renders the catalogue groups under headings and narrows them by the typed text. The groups are
 * built anew from that text on each render, so no filtered list is kept that could go stale. The
 * back arrow calls cancel; a pick only reports its kind, and closing the catalogue is left to
 * whoever receives it.
 */
import { useState } from "react";
import { SearchField } from "#/app/kit/inputs/SearchField";
import { Chapter } from "#/app/kit/layout/Chapter";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import type { TChartType } from "#/chart/enums";
import type { ChartListProps } from "#/chart/page/ChartHost";
import { loadString } from "#/core/strings";
import { buildItems } from "./catalogue";
import styles from "./lists.module.css";

/** The catalogue of indicators. A pick goes to the chart page, unless the opener takes it. */
export function AddIndicatorView({
  chartView,
  cancel,
  addIndicator = (kind) => chartView.addIndicator(kind),
}: ChartListProps & { addIndicator?: (kind: TChartType) => void }) {
  // Starts empty, which lets the whole offered catalogue through, and is lost when the view is
  // unmounted.
  const [filter, setFilter] = useState("");
  return (
    <>
      <ToolBar title={loadString("IDS_ADD_INDICATOR_CAPTION")} onBack={() => cancel()} />
      <div className={styles.search}>
        <SearchField value={filter} onChange={setFilter} />
      </div>
      <div className={styles.scroll}>
        {buildItems(filter).map((group) => (
          <Chapter key={group.label} title={group.label}>
            {group.members.map(({ id, label }) => (
              <button
                key={id}
                type="button"
                className={`${styles.name} ${styles.kind}`}
                onClick={() => addIndicator(id)}
              >
                <bdi>{label}</bdi>
              </button>
            ))}
          </Chapter>
        ))}
      </div>
    </>
  );
}
