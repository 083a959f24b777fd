import { useEffect, useState, useSyncExternalStore } from "react";
import type { AppEvent } from "#/core/events";

/**
 * The part of a screen that lives: its view state, its answers to events and its work.
 * The view only draws it and is told by `redraw` when to do so again.
 */
export class Screen<Owner = unknown> {
  private version = 0;
  private readonly listeners = new Set<() => void>();

  /** What the parent passes; always the newest. */
  constructor(public owner: Owner) {}

  /** The view stands on the page. Register here, never in the constructor: a discarded twin would stay registered. */
  shown(): void {}

  removed(): void {}

  /** True claims the event: nobody after this screen hears of it. */
  onProcess(_event: AppEvent): boolean | Promise<boolean> {
    return false;
  }

  redraw(): void {
    this.version++;
    for (const listener of this.listeners) listener();
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  readonly getVersion = (): number => this.version;
}

/** Redraws the calling view whenever the screen says so. */
export function useRedraws(screen: Screen): void {
  useSyncExternalStore(screen.subscribe, screen.getVersion);
}

/** The screen of this view, made when the view first appears and kept until it leaves. */
export function useScreen<Owner, S extends Screen<Owner>>(Kind: new (owner: Owner) => S, owner: Owner): S {
  const [screen] = useState(() => new Kind(owner));
  screen.owner = owner;
  useRedraws(screen);
  useEffect(() => {
    screen.shown();
    return () => screen.removed();
  }, [screen]);
  return screen;
}
