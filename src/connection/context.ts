import type { AppEvent } from "#/core/events";

/** What the engine needs of the app root that it reports to. */
export interface EngineContext {
  /** Hears every event. The engine waits for it, and the server's messages with it. */
  onProcess(event: AppEvent): unknown;
  readonly state: {
    /** False before the start and after the end: then nothing is heard. */
    readonly mounted: boolean;
    readonly tabPage: number;
    readonly portfolioPage: number;
  };
  /** The chart's colours lie above the engine, which hands them out to everything that the chart shows. */
  get_default_color(scheme: number, slot: number): string;
}
