/*
 * Draws the chart tab: the toolbar, the chart or a notice in its place, the two trade buttons, and
 * the menus and dialogs above them. `ChartPage` takes its state from the `ChartView` screen and
 * passes presses on to its menus, to the root or to the notice's own action. `StockChart` joins
 * the native view to the model through a bridge that lives as long as the mounted component. When
 * a history arrives, the loader's counter changes the component's key, so a new view and bridge
 * start with the new bars.
 */
import { useContext, useLayoutEffect, useRef, useState } from "react";
import { Button, IconButton } from "#/app/kit/Button";
import { PageShown } from "#/app/kit/layout/Page";
import type { TabProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { COLOR_INDEX, slotColors } from "#/chart/colors";
import { NativeChartView } from "#/chart/view/NativeChartView";
import { loadString } from "#/core/strings";
import { PageLayers } from "#/trading/lists/PageMenu";
import { StockChartScreen } from "./bridge/StockChartScreen";
import type { ChartMenus } from "./ChartMenus";
import styles from "./ChartPage.module.css";
import { ChartView, type NoChart } from "./ChartView";
import { ModalScreen } from "./ModalScreen";
import type { Chart } from "./model/Chart";

export function ChartPage(props: TabProps) {
  const page = useScreen(ChartView, props);
  const { root } = props;
  const { drawnChart, loader } = page;
  // A chart that nobody sees has no view, and so costs nothing.
  const isSeen = useContext(PageShown);
  // Goes from the slot through `slotColors` to a colour of the kernel, so the area around the
  // native view follows the same settings.
  const color = (slot: COLOR_INDEX) => root.kernel.getDefaultColor(slotColors[slot]);
  return (
    <div className={styles.page}>
      <Tools menus={page.menus} />
      <div
        className={styles.area}
        style={{ background: color(COLOR_INDEX.CI_BACKGROUND), color: color(COLOR_INDEX.CI_TEXT) }}
      >
        {drawnChart && isSeen ? (
          <StockChart key={loader.history} chart={drawnChart} page={page} />
        ) : (
          <Notice noChart={page.noChart} />
        )}
      </div>
      <div className={styles.trade}>
        <Button onPress={() => root.setOrder(loader.currency)}>{loadString("IDS_SET_ORDER")}</Button>
        <Button kind="main" onPress={() => root.makeDeal(loader.currency)}>
          {loadString("IDS_MAKE_DEAL")}
        </Button>
      </div>
      <PageLayers menu={page.menus.menu} />
      {page.dialogs && <ModalScreen dialogs={page.dialogs} />}
    </div>
  );
}

/**
 * Icons, labels and the autoscroll state are read from the menus at each drawing, so a change
 * shows here once the page redraws. The handlers can be passed without their object because they
 * are arrow functions held in fields.
 */
function Tools({ menus }: { menus: ChartMenus }) {
  return (
    <div className={styles.tools}>
      <IconButton
        icon="indicators"
        label={loadString("IDS_CHART_INDICATORS")}
        onPress={menus.setIndicators}
      />
      <IconButton
        icon="chart_instruments"
        label={loadString("IDS_CHART_GOBJECTS")}
        onPress={menus.setGObject}
      />
      <IconButton
        icon="chart_mesurement"
        label={`${loadString("IDS_CHART_CROSSHAIR")} / ${loadString("IDS_CHART_MEASURER")}`}
        onPress={menus.setMeasure}
      />
      <IconButton icon={menus.typeIcon} label={loadString("IDS_CHART_TYPES")} onPress={menus.setChartType} />
      <IconButton
        icon="autoscroll"
        label={loadString("IDS_CHART_AUTOSCROLL")}
        active={menus.isOn("autoscroll")}
        onPress={menus.setChartAutoscroll}
      />
      <IconButton
        icon={menus.intervalIcon}
        label={`${loadString("IDS_CHART_INTERVALS")}: ${menus.intervalLabel}`}
        onPress={menus.setChartInterval}
      />
      <IconButton
        icon="configurations"
        label={loadString("IDS_CHART_SETTINGS")}
        onPress={menus.openSettings}
      />
    </div>
  );
}

function Notice({ noChart }: { noChart: NoChart | undefined }) {
  // No reason given means that something is still on its way; a `noChart` brings its own text and
  // a button with the way out.
  if (!noChart) return <p className={styles.loading}>{loadString("IDS_LOADING_TEXT")}</p>;
  return (
    <div className={styles.noChart} role="alert">
      <p>{noChart.text}</p>
      <Button kind="main" onPress={noChart.onPress}>
        {noChart.button}
      </Button>
    </div>
  );
}

function StockChart({ chart, page }: { chart: Chart; page: ChartView }) {
  // The initialiser counts at mounting only, so later props do not reach the bridge. Another chart
  // needs another key, as `ChartPage` gives it.
  const [bridge] = useState(() => new StockChartScreen(chart, page));
  const area = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    // One element is observed, so the first entry is the whole report. The observer also reports
    // once when observing begins, which gives the chart its first size without a separate
    // measurement.
    const observer = new ResizeObserver(([{ contentRect }]) =>
      chart.onSize(contentRect.width, contentRect.height),
    );
    // The cast holds because the div is rendered unconditionally, and React sets its ref before
    // layout effects run.
    observer.observe(area.current as HTMLDivElement);
    // Without this, an area that is gone could still pass sizes to the chart.
    return () => observer.disconnect();
  }, [chart]);
  return (
    <div ref={area} className={styles.view}>
      <NativeChartView
        ref={bridge.setStockChartRef}
        {...bridge.inputs}
        infoName={loadString("IDS_PROPERTY")}
        onChange={bridge.handleChange}
      />
    </div>
  );
}
