import type { ClOperType } from "./enums";
import type { Int64, OperId } from "./ids";

/** What the connection engine tells the app root, and the app root its screens. */
export interface AppEvent {
  readonly code: ClOperType;
  /** The request that this answers; 0 for what comes by itself. */
  readonly operId: OperId;
  readonly objectId: number;
  /** 0 for success. For a broker's new price it is the offer's 64-bit id itself, which as a number would lose digits. */
  readonly error: number | Int64;
  readonly extra: number;
  readonly text1: string;
  readonly text2: string;
  readonly text3: string;
  readonly text4: string;
}

/** An event with what is left out as 0 or empty. */
export function appEvent(code: ClOperType, values: Partial<Omit<AppEvent, "code">> = {}): AppEvent {
  return {
    operId: 0 as OperId,
    objectId: 0,
    error: 0,
    extra: 0,
    text1: "",
    text2: "",
    text3: "",
    text4: "",
    ...values,
    code,
  };
}
