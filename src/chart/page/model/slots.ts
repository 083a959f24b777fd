import { COLOR_INDEX, slotColors } from "#/chart/colors";
import { PS_SOLID } from "#/chart/enums";
import type { ColorScheme } from "#/chart/indicators/IChart";
import type { StyleSlot } from "#/chart/objects/providers";

const OBJECT_WIDTH = 1.3;
const FIBONACCI_LEVELS =
  "0.000:1;0.236:1;0.382:1;0.500:1;0.618:1;0.764:1;1.000:1;1.382:1;1.618:0;2.618:0;4.236:0";

/** The look of every element of a chart and of the next object of each kind, by `COLOR_INDEX`. They are not stored. */
export const defaultSlots = (scheme: ColorScheme): StyleSlot[] =>
  slotColors.map((id, index) => ({
    color: scheme.getDefaultColor(id),
    width: OBJECT_WIDTH,
    style: PS_SOLID,
    showValues: false,
    levels:
      index === COLOR_INDEX.CI_FIBONACCI || index === COLOR_INDEX.CI_FIBONACCIEXT ? FIBONACCI_LEVELS : "",
  }));
