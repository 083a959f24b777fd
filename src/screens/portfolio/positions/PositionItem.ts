import type { DealKey, InstrumentId } from "#/core/ids";
import type { TCurrency } from "#/protocol/model/currency";
import type { TPosition } from "#/protocol/model/positions";
import type { Digits } from "#/trading/prices/prices";

const FIGURES = [
  "bid",
  "ask",
  "profitLossBalTotal",
  "profitLoss2Total",
  "vol1Total",
  "vol2Total",
  "vol1TotalBuy",
  "vol1TotalSell",
] as const;

type Figures = Pick<TCurrency, (typeof FIGURES)[number]>;

const figuresOf = (currency: TCurrency): Figures =>
  Object.fromEntries(FIGURES.map((name) => [name, currency[name]])) as unknown as Figures;

/** The card of an instrument with open positions. */
export class Item implements Digits {
  readonly id: InstrumentId;
  readonly name: string;
  readonly idValuta2: number;
  readonly decDigCount: number;
  readonly bigDigCount: number;
  readonly smallDigCount: number;
  figures: Figures;
  /** The model's own records: the rows read their figures from them when they are drawn. */
  positions: readonly TPosition[];
  /** The card and its rows are drawn again when it has grown. */
  version = 0;

  constructor(
    currency: TCurrency,
    public expanded: boolean,
  ) {
    this.id = currency.id;
    this.name = currency.name;
    this.idValuta2 = currency.idValuta2;
    this.decDigCount = currency.decDigCount;
    this.bigDigCount = currency.bigDigCount;
    this.smallDigCount = currency.smallDigCount;
    this.figures = figuresOf(currency);
    this.positions = [...currency.positions.values()];
  }

  /** Takes the instrument's present figures; true when one has changed. */
  update(currency: TCurrency): boolean {
    const { figures } = this;
    if (FIGURES.every((name) => currency[name] === figures[name])) return false;
    this.figures = figuresOf(currency);
    this.version++;
    return true;
  }

  /** Takes the positions too, in the model's order; false when none remains. */
  updateEx(currency: TCurrency, closed?: DealKey): boolean {
    this.update(currency);
    this.positions = [...currency.positions.values()].filter(({ idDeal }) => idDeal.get() !== closed);
    this.version++;
    return this.positions.length > 0;
  }
}
