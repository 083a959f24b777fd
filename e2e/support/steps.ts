/*
 * Short walks through the app that tests share, each built on the terminal's taps and fields.
 */
import type { Terminal } from "./terminal";

/** From the first screen to the page that shows the new account's passwords. */
export async function openDemoAccount(terminal: Terminal): Promise<void> {
  await terminal.tap("Practice on a demo account");
  // The asterisk is part of the label, which is matched whole.
  await terminal.type("First name*", "Maria");
  await terminal.type("Last name*", "Silva");
  await terminal.tap("Country*");
  await terminal.tap("Albania");
  await terminal.type("Email*", "maria@example.com");
  await terminal.tap("Open account");
  await terminal.sees("New demo account");
}

/**
 * Rows are tapped in the order given, outer menu first.
 */
export async function fromMenu(terminal: Terminal, ...rows: string[]): Promise<void> {
  await terminal.tap("Menu");
  for (const row of rows) await terminal.tap(row);
}

export async function openPortfolio(terminal: Terminal, page: "Positions" | "Orders"): Promise<void> {
  await terminal.tap("Portfolio");
  await terminal.tap(page);
}

/** By its number, as in "#17". */
export async function tapPosition(terminal: Terminal, number: string): Promise<void> {
  // The space after the number keeps "#1" from matching "#17" as well.
  await terminal.tap(new RegExp(`^${number} `));
}
