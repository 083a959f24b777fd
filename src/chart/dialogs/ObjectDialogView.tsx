/*
 * Shows the form of one chart object, or nothing when `objectForm` gives none.
 */
import { useState } from "react";
import type { GObjectDialogProps } from "#/chart/page/ChartHost";
import { GObjectView } from "./form/GObjectView";
import { objectForm } from "./objectForm";

export function ObjectDialogView({ gobject, cancel }: GObjectDialogProps) {
  // The initializer keeps one form across redraws, and with it the typed values.
  const [form] = useState(() => objectForm(gobject, () => cancel(true)));
  return form && <GObjectView form={form} cancel={() => cancel(false)} />;
}
