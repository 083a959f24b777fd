import type { IGraphObject } from "#/chart/objects/IGraphObject";
import { fromRateNoBlanks } from "#/core/format";
import { menuOf } from "./form/menus";
import type { Values } from "./form/rows";
import { wholeNumber } from "./form/typedNumbers";

/** Which three prices are typed; the fourth keeps the two lines parallel. */
export enum ChannelMode {
  eFirstStartFirstEndSecondStart = 1,
  eFirstStartFirstEndSecondEnd,
  eSecondStartSecondEndFirstStart,
  eSecondStartSecondEndFirstEnd,
}

export const CHANNEL_MODE_MENU = menuOf("IDS_CHANNEL_MODE", {
  [ChannelMode.eFirstStartFirstEndSecondStart]: "IDS_FIRST_START_FIRST_END_SECOND_START",
  [ChannelMode.eFirstStartFirstEndSecondEnd]: "IDS_FIRST_START_FIRST_END_SECOND_END",
  [ChannelMode.eSecondStartSecondEndFirstStart]: "IDS_SECOND_FIRST_START",
  [ChannelMode.eSecondStartSecondEndFirstEnd]: "IDS_SECOND_FIRST_END",
});

/** The anchors go round the channel: the second line starts at the end time and runs back. */
const CORNERS = 4;

export const derivedAnchor = (values: Values): number => CORNERS - (values.mode as ChannelMode);

/** A corner of a parallelogram is its two neighbours less the one opposite. */
export function deriveRate(values: Values, channel: IGraphObject): Values {
  const anchor = derivedAnchor(values);
  const others = [1, 2, 3].map((step) => wholeNumber(values[`rate${(anchor + step) % CORNERS}`] as string));
  const [next, opposite, previous] = others;
  const sum = next - opposite + previous;
  if (Number.isNaN(sum)) return { [`rate${anchor}`]: "" };
  // Decimals that none of the three has are the noise of the sum.
  const rate = Number(sum.toFixed(Math.max(...others.map((other) => channel.decimalsOf(other)))));
  return { [`rate${anchor}`]: fromRateNoBlanks(rate, channel.decimalsOf(rate)) };
}
