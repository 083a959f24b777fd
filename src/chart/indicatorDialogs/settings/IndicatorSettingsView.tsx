/*
 * Shows the form of an IndicatorSettings screen in the general form view; leaving it unapproved
 * calls the opener's cancel directly.
 */
import { useScreen } from "#/app/kit/Screen";
import { GObjectView } from "#/chart/dialogs/form/GObjectView";
import type { IndicatorDialogProps } from "#/chart/page/ChartHost";
import { IndicatorSettings } from "./IndicatorSettings";

export function IndicatorSettingsView(props: IndicatorDialogProps) {
  const { form } = useScreen(IndicatorSettings, props);
  return <GObjectView form={form} cancel={props.cancel} />;
}
