/*
 * Draws the chart's indicators as two reorderable lists, with the catalogue laid over them while
 * `adding` is set. The component keeps no state: rows, names and the flag come from the Indicators
 * screen, and taps and drags go back to its methods. The list's back arrow goes through commit,
 * which stores both orders before it closes.
 */
import { Button, IconButton } from "#/app/kit/Button";
import { ReorderList } from "#/app/kit/layout/ReorderList";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import { Icon } from "#/app/kit/look/Icon";
import { Modal } from "#/app/kit/overlays/Modal";
import { useScreen } from "#/app/kit/Screen";
import type { IChart } from "#/chart/indicators/IChart";
import type { ChartListProps } from "#/chart/page/ChartHost";
import { sprintf } from "#/core/format";
import { loadString } from "#/core/strings";
import { AddIndicatorView } from "./AddIndicatorView";
import { Indicators } from "./Indicators";
import styles from "./lists.module.css";

export function IndicatorsView(props: ChartListProps) {
  const screen = useScreen(Indicators, props);
  const { chartView } = props;
  // Serves the modal and the catalogue's own arrow alike. It only hides the catalogue; the list
  // stays open and nothing is committed.
  const closeCatalogue = () => screen.setAdding(false);

  // One renderer for both lists, but each passes its own handler because the two orders are stored
  // under separate keys. Rows are keyed by tag, not by id, which a later indicator may take over
  // from a deleted one.
  const list = (rows: IChart[], onReorder: (rows: IChart[]) => void) => (
    <ReorderList
      className={styles.list}
      items={rows}
      keyOf={({ tag }) => tag}
      nameOf={(model) => screen.nameOf(model)}
      renderItem={(model) => <IndicatorRow screen={screen} model={model} />}
      onReorder={onReorder}
    />
  );

  return (
    <>
      <ToolBar
        title={sprintf(loadString("IDS_EDIT_INDICATORS_CAPTION"), chartView.getCurrencyFullName())}
        onBack={() => screen.commit()}
      />
      <div className={styles.scroll}>
        <h2 className={styles.heading}>{loadString("IDS_INDICATORS_MAIN_NODE")}</h2>
        {list(screen.overPrices.rows, (rows) => screen.onDragEnd(rows))}
        {list(screen.inPanes.rows, (rows) => screen.onFrameDragEnd(rows))}
      </div>
      <div className={styles.foot}>
        <Button kind="main" onPress={() => screen.setAdding(true)}>
          <Icon name="add" size={20} />
          {loadString("IDS_ADD")}
        </Button>
      </div>
      {screen.adding && (
        <Modal place="full" label={loadString("IDS_ADD_INDICATOR_CAPTION")} onBack={closeCatalogue}>
          <AddIndicatorView
            chartView={chartView}
            addIndicator={(kind) => screen.addIndicator(kind)}
            cancel={closeCatalogue}
          />
        </Modal>
      )}
    </>
  );
}

/**
 * Shows the plain chart name but labels both buttons with nameOf, so two rows that read "RSI (14)"
 * are announced as "RSI (14) 1" and "RSI (14) 2".
 */
function IndicatorRow({ screen, model }: { screen: Indicators; model: IChart }) {
  const name = screen.nameOf(model);
  return (
    <>
      <button
        type="button"
        className={styles.name}
        aria-label={name}
        onClick={() => screen.editIndicator(model)}
      >
        <bdi>{model.getChartName()}</bdi>
      </button>
      <IconButton
        icon="delete"
        label={`${loadString("IDS_DELETE")} ${name}`}
        onPress={() => screen.deleteIndicator(model)}
      />
    </>
  );
}
