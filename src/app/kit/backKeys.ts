import { useContext, useEffect, useRef } from "react";
import { platform } from "#/platform";
import { PageShown } from "./layout/Page";

/** Answers whether it used the key; the next handler is asked when not. */
export type BackHandler = () => boolean;

const handlers = new Set<BackHandler>();
/** Dialogs that lie above everything: while one is open, it alone gets the key. */
const modals: { layer: number; onBack: () => void }[] = [];
let atRoot: () => void = () => {};

export function addBackHandler(handler: BackHandler): () => void {
  handlers.add(handler);
  return () => handlers.delete(handler);
}

export function addModalBack(layer: number, onBack: () => void): () => void {
  const modal = { layer, onBack };
  const above = modals.findIndex((other) => other.layer > layer);
  modals.splice(above < 0 ? modals.length : above, 0, modal);
  return () => void modals.splice(modals.indexOf(modal), 1);
}

export const isModalOpenBelow = (layer: number): boolean => modals.some((modal) => modal.layer < layer);

/** The app root's handler, asked when nobody else wants the key, whenever it was set. */
export function setRootBackHandler(handler: () => void): () => void {
  atRoot = handler;
  const unsubscribe = platform.onBackKey(pressBack);
  return () => {
    unsubscribe();
    atRoot = () => {};
  };
}

export function pressBack(): void {
  const top = modals.at(-1);
  if (top) top.onBack();
  else if (![...handlers].reverse().some((handler) => handler())) atRoot();
}

/** Asks the screen for the back key while it is on a page that the user sees. */
export function useBackKey(handler: BackHandler): void {
  const shown = useContext(PageShown);
  const latest = useRef(handler);
  latest.current = handler;
  useEffect(() => (shown ? addBackHandler(() => latest.current()) : undefined), [shown]);
}
