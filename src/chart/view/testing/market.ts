import { CTTime } from "#/core/time";
import type { ModelBar } from "../model/bars";

/** The same numbers in every run. */
export function dice(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}

const WEEK = 7 * 86_400;

/** A market that closes from Friday to Sunday; newest bar first, as the account model keeps them. */
export function makeBars(count: number, price: number, minutes: number, seed = 5, gapWeek = -1): ModelBar[] {
  const random = dice(seed);
  const bars: ModelBar[] = [];
  const size = price * 0.0004 * Math.sqrt(minutes / 5);
  let seconds = 1_767_225_600 - count * minutes * 60 * 1.4;
  let last = price;
  let drift = 0;
  for (let i = 0; i < count; i++) {
    seconds += minutes * 60;
    if (minutes < 1440) {
      // 1970 began on a Thursday.
      while ((seconds + 3 * 86_400) % WEEK > 4.9 * 86_400) seconds += minutes * 60;
    }
    if (count - i === gapWeek) seconds += WEEK;
    const time = new CTTime();
    time.ttime.gmtime(seconds - (seconds % (minutes * 60)));
    // Short moves that are drawn back to where the market began.
    drift = drift * 0.93 + (random() - 0.5) * size * 0.5 + (price - last) * 0.0004;
    const openPrice = last + (random() - 0.5) * size * 0.1;
    const closePrice = Math.max(openPrice + drift + (random() - 0.5) * size * 2, price / 10);
    bars.push({
      time,
      openPrice,
      closePrice,
      highPrice: Math.max(openPrice, closePrice) + random() * size * 0.7,
      lowPrice: Math.min(openPrice, closePrice) - random() * size * 0.7,
      volume: 20 + Math.floor(random() ** 3 * 2000),
    });
    last = closePrice;
  }
  return bars.reverse();
}
