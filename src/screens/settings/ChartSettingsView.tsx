/*
 * Edits the chart's depth, the switch for an interval per instrument and the colour scheme. The
 * form works on its own copy of the kernel's values until it is committed. If the scheme differs
 * then, a question comes first; either answer ends in `apply`, which hands the values over and
 * closes the form.
 */
import type { FormProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { confirmationBox } from "#/core/dialogs";
import { CHART_DEPTHS } from "#/core/enums";
import { loadString } from "#/core/strings";
import { byText, ChoiceRow, FormPage, Panel, SwitchRow } from "./rows";
import { SchemePreview } from "./SchemePreview";
import { SettingsForm } from "./SettingsScreen";

/** A scheme's index counts from 1. */
const SCHEMES = [
  "IDS_SCHEMA_WHITE",
  "IDS_SCHEMA_BLACK",
  "IDS_SCHEMA_GREY",
  "IDS_SCHEMA_GREEN",
  "IDS_SCHEMA_DARK_BLUE",
];

/**
 * Index 1 reads entry 0 and index 5 entry 4; 0 or 6 finds none and takes the fallback.
 */
const getSchemaByIndex = (index: number): string => loadString(SCHEMES[index - 1] ?? "");

export class ChartSettings extends SettingsForm<{ depth: number; perInstrument: boolean; scheme: number }> {
  /**
   * Read once, when the form is created, so leaving without a commit changes nothing in the
   * kernel.
   */
  readonly values = {
    depth: this.kernel.chart_depths,
    perInstrument: this.kernel.chart_interval_per_cur,
    scheme: this.kernel.chart_scheme_index,
  };
  /**
   * Takes back the open question. Its answers call `apply` on this form, so it must not outlast
   * the form.
   */
  private withdrawQuestion: (() => void) | undefined;

  override removed(): void {
    super.removed();
    this.withdrawQuestion?.();
  }

  /** Another scheme replaces all colours that the user has set: that needs a yes. The rest is applied either way. */
  async commit(): Promise<void> {
    // With 2 saved and 4 chosen, "no" applies scheme 2 and "yes" scheme 4; depth and interval come
    // from the form in both cases.
    const saved = this.kernel.chart_scheme_index;
    const chosen = this.values.scheme;
    if (chosen === saved) return this.apply(saved);
    this.withdrawQuestion = confirmationBox(
      loadString("IDS_CHART_COLOR_SCHEME_CONFIRM"),
      loadString("IDS_NO"),
      loadString("IDS_YES"),
      () => void this.apply(saved),
      () => void this.apply(chosen),
    );
  }

  private async apply(scheme: number): Promise<void> {
    // After a "no" the form's own value goes back to the saved scheme too.
    this.change({ scheme });
    this.kernel.chart_interval_per_cur = this.values.perInstrument;
    // The form closes only when the root has finished; if that fails, it stays open.
    await this.owner.root.applyChartSettings(this.values.depth, getSchemaByIndex(scheme), scheme);
    this.owner.cancel();
  }
}

export function ChartSettingsView(props: FormProps) {
  const form = useScreen(ChartSettings, props);
  const { depth, perInstrument, scheme } = form.values;
  const schemeName = getSchemaByIndex(scheme);
  return (
    <FormPage title="IDS_CHART_SETTINGS" commit={() => form.commit()} cancel={props.cancel}>
      <Panel>
        <ChoiceRow
          label="IDS_CHART_DEPTH"
          choices={CHART_DEPTHS.map((bars) => [bars, String(bars)])}
          value={depth}
          otherText={String(depth)}
          onChange={(depth) => form.change({ depth })}
        />
        <SwitchRow
          label="IDS_INTERVAL_EACH_CURRENCY"
          on={perInstrument}
          onChange={(perInstrument) => form.change({ perInstrument })}
        />
      </Panel>
      <Panel title="IDS_CHART_COLOR_SCHEME">
        <ChoiceRow
          label="IDS_COLOR_SCHEME"
          choices={byText(SCHEMES.map((name, i) => [i + 1, loadString(name)]))}
          value={scheme}
          onChange={(scheme) => form.change({ scheme })}
        />
        {schemeName && <SchemePreview scheme={scheme} name={schemeName} />}
      </Panel>
    </FormPage>
  );
}
