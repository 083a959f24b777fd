import type { Terminal } from "./terminal";

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

// Of the dark blue scheme.
export const RISING = [0, 209, 126];
export const TRENDLINE = [255, 173, 91];

/** The chart with that caption, once it has been drawn. */
export async function seeChart({ page }: Terminal, caption: string): Promise<void> {
  await page.locator(`[role=img][aria-label="${caption}"] canvas[width]`).first().waitFor();
}

export async function chooseInstrument(terminal: Terminal, name: string): Promise<void> {
  await terminal.touch(terminal.page.locator("h1 button:not([inert] *)"));
  await terminal.tap(name);
}

export async function chooseTimeframe(terminal: Terminal, label: string): Promise<void> {
  await terminal.touch(terminal.page.getByRole("button", { name: /^Timeframes: / }));
  await terminal.tap(label);
}

export async function draw(terminal: Terminal, row: string): Promise<void> {
  await terminal.tap("Graphical objects");
  await terminal.tap(row);
}

/** From the chart and back to it, with the dialog's own values. */
export async function addIndicator(terminal: Terminal, name: string): Promise<void> {
  await terminal.tap("Indicators");
  const dialog = terminal.page.getByRole("dialog");
  await dialog.getByRole("heading").first().waitFor();
  if ((await dialog.getByRole("searchbox").count()) === 0) await terminal.tap("Add");
  await terminal.tap(name);
  await terminal.tap("OK");
  await terminal.control("Add").waitFor();
  await terminal.tap("Back");
  await dialog.waitFor({ state: "detached" });
}

/** One finger that rests before it lets go: after a fling the browser takes the next tap only to stop it. */
export async function drag({ page }: Terminal, from: [number, number], to: [number, number]): Promise<void> {
  // A menu that has just closed still covers the page.
  await page.locator("[role=img]:has(canvas)").tap({ trial: true });
  const session = await page.context().newCDPSession(page);
  for (let step = 0; step <= 5; step++) {
    const [x, y] = from.map((start, k) => start + ((to[k] - start) * step) / 5);
    const type = step === 0 ? "touchStart" : "touchMove";
    await session.send("Input.dispatchTouchEvent", { type, touchPoints: [{ x, y }] });
  }
  await page.waitForTimeout(150);
  await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}

/** Two fingers around that point, from one distance to the other. Gives how much the page itself is enlarged then. */
export async function pinch({ page }: Terminal, [x, y]: [number, number], from: number, to: number) {
  const session = await page.context().newCDPSession(page);
  for (let step = 0; step <= 10; step++) {
    const apart = from + ((to - from) * step) / 10;
    const touchPoints = [-apart / 2, apart / 2].map((side, id) => ({ x: x + side, y, id }));
    const type = step === 0 ? "touchStart" : "touchMove";
    await session.send("Input.dispatchTouchEvent", { type, touchPoints });
    await page.waitForTimeout(16);
  }
  await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await page.waitForTimeout(200);
  return page.evaluate(() => visualViewport?.scale);
}

/** Every text on the canvas. It draws itself anew when letters have arrived. */
export const paintedTexts = ({ page }: Terminal): Promise<string[]> =>
  page.evaluate(async () => {
    const texts: string[] = [];
    const { prototype } = CanvasRenderingContext2D;
    const { fillText } = prototype;
    prototype.fillText = function (text, x, y) {
      texts.push(text);
      fillText.call(this, text, x, y);
    };
    document.fonts.dispatchEvent(new Event("loadingdone"));
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
    prototype.fillText = fillText;
    return [...new Set(texts)];
  });

/** Where on the page the chart has pixels of about that colour; null when it has none. */
export const paintedBox = ({ page }: Terminal, color: readonly number[]): Promise<Box | null> =>
  page.evaluate((rgb) => {
    const canvas = document.querySelector("[role=img] canvas") as HTMLCanvasElement;
    const { width, height } = canvas;
    const { data } = (canvas.getContext("2d") as CanvasRenderingContext2D).getImageData(0, 0, width, height);
    const place = canvas.getBoundingClientRect();
    const xs: number[] = [];
    const ys: number[] = [];
    for (let k = 0; k < width * height; k++) {
      if (!rgb.every((part, n) => Math.abs(data[k * 4 + n] - part) < 30)) continue;
      xs.push(place.left + (k % width) / devicePixelRatio);
      ys.push(place.top + Math.floor(k / width) / devicePixelRatio);
    }
    if (xs.length === 0) return null;
    return { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) };
  }, color);
