import { type Ref, useImperativeHandle, useLayoutEffect, useRef } from "react";
import type { ChartCommands } from "./commands";
import type { ChartEvent, ChartInputs } from "./inputs";
import styles from "./NativeChartView.module.css";
import { type OpenChart, openChart } from "./openChart";

interface Props extends ChartInputs {
  ref?: Ref<ChartCommands>;
  /** What screen readers call the information sign. */
  infoName: string;
  onChange: (event: ChartEvent) => void;
}

/** The chart that traders see. Its inputs are read when it is created; afterwards it changes by commands. */
export function NativeChartView({ ref, infoName, ...inputs }: Props) {
  const host = useRef<HTMLDivElement>(null);
  const chart = useRef<OpenChart>(null);
  const latest = useRef(inputs);
  latest.current = inputs;

  useLayoutEffect(() => {
    const opened = openChart(host.current as HTMLDivElement, latest.current, (event) =>
      latest.current.onChange(event),
    );
    chart.current = opened;
    return () => opened.close();
  }, []);

  useImperativeHandle(ref, () => chart.current as OpenChart, []);

  return (
    <div className={styles.chart}>
      <div ref={host} className={styles.chart} role="img" aria-label={inputs.chartCaption} />
      {inputs.infoImage && (
        // Fingers reach it through the chart; this is for keyboards and screen readers.
        <input
          type="image"
          className={styles.info}
          src={inputs.infoImage}
          alt={`${infoName} ${inputs.chartCaption}`}
          onClick={() => chart.current?.openInstrument()}
        />
      )}
    </div>
  );
}
