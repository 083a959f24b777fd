import type { IChart } from "#/chart/indicators/IChart";
import { readInteger } from "#/core/numbers";
import { getSettingValue, setSettingValue } from "#/core/settings";

/** Some of the chart's indicators in the order that the login has given them, for all its instruments. */
export class OrderedList {
  /** Their ids; none until the store has answered. */
  private order: readonly number[] | undefined;

  constructor(
    private readonly section: string,
    private readonly key: string,
    /** The chart's own models, in the chart's order. */
    private readonly models: () => readonly IChart[],
  ) {}

  /** Those that the order does not list come last. */
  get rows(): IChart[] {
    const { order } = this;
    if (!order) return [];
    const place = ({ id }: IChart) => {
      if (order.length === 0) return id;
      return order.includes(id) ? order.lastIndexOf(id) : order.length;
    };
    return [...this.models()].sort((a, b) => place(a) - place(b));
  }

  async load(): Promise<void> {
    const text = await getSettingValue(this.section, this.key, "");
    this.order = text.split(";").map(readInteger).filter(Number.isFinite);
  }

  /** Takes the rows' order, by default the one that is shown, and gives it as ids. */
  save(rows = this.rows): readonly number[] {
    if (!this.order) return [];
    this.order = rows.map(({ id }) => id);
    void setSettingValue(this.section, this.key, this.order.join(";"));
    return this.order;
  }
}
