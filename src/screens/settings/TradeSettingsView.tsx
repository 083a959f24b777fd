/*
 * Draws the form for the trade defaults. Every edit goes into the `TradeSettings` screen, which
 * redraws the page; this view holds no state of its own. The tool bar's arrow commits, and the
 * page stays if a field is refused.
 */
import { NumberInput, VolumeInput } from "#/app/kit/inputs/NumberFields";
import type { FormProps } from "#/app/kit/root";
import { useScreen } from "#/app/kit/Screen";
import { TOrdDuration } from "#/core/enums";
import { loadString } from "#/core/strings";
import { DeviationInput } from "#/trading/dialog/DeviationInput";
import { byText, ChoiceRow, FieldRow, FormPage, Panel, SwitchRow } from "./rows";
import { type PipsField, TradeSettings, type VolumeField } from "./TradeSettings";

/**
 * For the field that sets the step itself. The default volume steps by what is typed there.
 */
const STEP_OF_VOLUME_STEP = 1000;

/**
 * Title, key of the unit flag, key of the distance. Both panels are drawn from the same code, and
 * `as const` lets the compiler check the keys.
 */
const exits = [
  ["IDS_DEFAULTS_FOR_STOP_LOSS", "stoploss_in_pips", "stoploss_distance"],
  ["IDS_DEFAULTS_FOR_TAKE_PROFIT", "takeprofit_in_pips", "takeprofit_distance"],
] as const;

export function TradeSettingsView(props: FormProps) {
  const form = useScreen(TradeSettings, props);
  // `change` writes into this same object, so new values show because of the redraw, not because
  // the object is replaced.
  const { values } = form;

  // The text is stored as typed on each change. Only the default volume passes `onBlur`, which
  // formats it once the user has left the field; doing so earlier would disturb the typing.
  const volumeRow = (label: string, field: VolumeField, step: number, onBlur?: () => void) => (
    <FieldRow
      label={label}
      draw={(name) => (
        <VolumeInput
          label={name}
          value={values[field]}
          step={step}
          onChange={(text) => form.change({ [field]: text })}
          onBlur={onBlur}
        />
      )}
    />
  );
  // Also used for the price step: the field's type only says that its text is a plain number.
  const pipsRow = (label: string, field: PipsField) => (
    <FieldRow
      label={label}
      draw={(name) => (
        <NumberInput label={name} value={values[field]} onChange={(text) => form.change({ [field]: text })} />
      )}
    />
  );

  // With locks switched off the default lock is disabled but keeps its value, which is still
  // committed. On comes before Off by hand, while durations and units are sorted by their text.
  // The deviation input changes its object directly, so its `onChange` has only to redraw.
  return (
    <FormPage title="IDS_TRADE_SETTINGS" commit={() => form.commit()} cancel={props.cancel}>
      <Panel title="IDS_LOCKS">
        <SwitchRow
          label="IDS_USE_LOCKS"
          on={values.use_lock}
          onChange={(use_lock) => form.change({ use_lock })}
        />
        <ChoiceRow
          label="IDS_DEFAULT_LOCK"
          choices={[
            [true, loadString("IDS_ON")],
            [false, loadString("IDS_OFF")],
          ]}
          value={values.lock}
          disabled={!values.use_lock}
          onChange={(lock) => form.change({ lock })}
        />
      </Panel>
      <Panel>
        {volumeRow("IDS_DEFAULT_VOLUME", "volume_start", form.volumeStep, () => form.onVolumeLostFocus())}
        <ChoiceRow
          label="IDS_DEFAULT_DURATION"
          choices={byText([
            [TOrdDuration.odGTC, loadString("IDS_GTC")],
            [TOrdDuration.odDaily, loadString("IDS_DAILY")],
          ])}
          value={values.duration}
          onChange={(duration) => form.change({ duration })}
        />
        {pipsRow("IDS_DEFAULT_TSD", "tsd_start")}
        <FieldRow
          label="IDS_DEFAULT_DEVIATION"
          draw={(name) => (
            <DeviationInput
              label={name}
              deviation={form.deviation}
              disabled={false}
              onChange={() => form.redraw()}
            />
          )}
        />
        {volumeRow("IDS_VOLUME_SPIN_STEP", "volume_step", STEP_OF_VOLUME_STEP)}
        {pipsRow("IDS_PRICE_SPIN_STEP", "price_step")}
      </Panel>
      {exits.map(([title, inPips, distance]) => (
        <Panel key={title} title={title}>
          <ChoiceRow
            label="IDS_UNITS_OF_PRICE"
            choices={byText([
              [false, loadString("IDS_UNIT_PRICE")],
              [true, loadString("IDS_UNIT_PIPS")],
            ])}
            value={values[inPips]}
            onChange={(pips) => form.change({ [inPips]: pips })}
          />
          {pipsRow("IDS_DISTANCE_FROM_MARKET", distance)}
        </Panel>
      ))}
    </FormPage>
  );
}
