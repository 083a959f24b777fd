import type { ColorId } from "#/chart/colors";
import { PS_SOLID } from "#/chart/enums";

/** Where a field does not go by its own name. */
interface Names {
  /** In the settings. */
  readonly key?: string;
  /** In the parameter text. */
  readonly member?: string;
}

export interface NumberField extends Names {
  readonly type: "int" | "real";
  readonly initial: number;
  /** In the display name; as many as it needs otherwise. */
  readonly decimals?: number;
}

export interface ColorField extends Names {
  readonly type: "color";
  /** Its colour in the scheme; without one it starts empty. */
  readonly id?: ColorId;
}

export type Field = NumberField | ColorField;
export type Fields = Readonly<Record<string, Field>>;

export const int = (initial: number, member?: string): NumberField => ({ type: "int", initial, member });
export const real = (initial: number, decimals?: number): NumberField => ({
  type: "real",
  initial,
  decimals,
});
export const color = (id?: ColorId, member?: string): ColorField => ({ type: "color", id, member });
export const style = (member?: string): NumberField => int(PS_SOLID, member);
export const width = (member?: string): NumberField => int(1, member);
