/*
 * Lists the objects of the chart under the pane that holds them. It keeps no state: names and
 * ticks are read from the objects while drawing, and a press goes to `chartView` with the object
 * itself, which does the selecting, opening or deleting.
 */
import { IconButton } from "#/app/kit/Button";
import { CheckBox } from "#/app/kit/inputs/CheckButton";
import { ToolBar } from "#/app/kit/layout/ToolBar";
import type { ChartListProps } from "#/chart/page/ChartHost";
import { loadString } from "#/core/strings";
import styles from "./GObjectListView.module.css";

/** The chart's objects, pane by pane: to select, to open and to delete. */
export function GObjectListView({ chartView, cancel }: ChartListProps) {
  // Panes without objects must go: the key of a section is read from the first object of its list,
  // and an empty list would throw there.
  const panes = chartView.draw_frames.filter((pane) => pane.gobject_list.length > 0);
  return (
    <>
      <ToolBar title={loadString("IDS_CHART_GOBJECT_LIST")} onBack={() => cancel()} />
      <div className={styles.panes}>
        {panes.map((pane) => (
          <section key={pane.gobject_list[0].frameTag}>
            <h2 className={styles.pane}>
              {pane.isChartFrame ? loadString("IDS_INDICATORS_MAIN_NODE") : pane.getCaption()}
            </h2>
            <ul className={styles.objects}>
              {pane.gobject_list.map((gobject) => {
                // Also part of the label of the delete button, so that those buttons can be told
                // apart when read aloud.
                const name = gobject.getName();
                return (
                  <li key={gobject.id} className={styles.row}>
                    <CheckBox
                      label={name}
                      checked={gobject.selected}
                      onPress={() => chartView.changeSelectedGObject(gobject, !gobject.selected)}
                    />
                    <button
                      type="button"
                      className={styles.name}
                      onClick={() => chartView.editGObject(gobject)}
                    >
                      <Name text={name} />
                    </button>
                    <IconButton
                      icon="delete"
                      label={`${loadString("IDS_DELETE")} ${name}`}
                      onPress={() => chartView.deleteGObject(gobject)}
                    />
                  </li>
                );
              })}
            </ul>
          </section>
        ))}
      </div>
    </>
  );
}

/** The time or price in brackets stays in one piece, and reads from left to right in every language. */
function Name({ text }: { text: string }) {
  // The last bracket counts, since a name may have others before: "Line (2) (1.0850)" is split in
  // front of "(1.0850)".
  const place = text.lastIndexOf("(");
  return (
    <>
      {text.slice(0, place)}
      <bdi dir="ltr" className={styles.place}>
        {text.slice(place)}
      </bdi>
    </>
  );
}
