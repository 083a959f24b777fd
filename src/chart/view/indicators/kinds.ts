/*
 * Finds a kind by its type number; overlays come first, and an unknown type gives undefined.
 */
import type { Kind } from "./Kind";
import { oscillators } from "./oscillators";
import { overlays } from "./overlays";

export const hasOwnPane = (type: number): boolean => type in oscillators;
export const kindOf = (type: number): Kind | undefined => overlays[type] ?? oscillators[type];
