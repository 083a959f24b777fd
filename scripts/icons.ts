// Draws the installed app's icons from public/icon.svg: npx tsx scripts/icons.ts
import { readFileSync } from "node:fs";
import { chromium } from "playwright-core";
import { findChromium } from "./setup.mjs";

interface Manifest {
  background_color: string;
  icons: { src: string; sizes: string; purpose?: string }[];
}

const manifest: Manifest = JSON.parse(readFileSync("public/manifest.webmanifest", "utf8"));
const drawing = readFileSync("public/icon.svg", "utf8");

const browser = await chromium.launch({ executablePath: findChromium() });
for (const { src, sizes, purpose } of manifest.icons) {
  const [width, height] = sizes.split("x").map(Number);
  // A launcher cuts its own shape out of a maskable icon, and spares only a circle of four fifths of its width.
  const ground = purpose === "maskable" ? `padding: 14vw; background: ${manifest.background_color}` : "";
  const page = await browser.newPage({ viewport: { width, height } });
  await page.setContent(`<body style="display: grid; margin: 0; ${ground}">${drawing}</body>`);
  await page.screenshot({ path: `public${src}`, omitBackground: true });
}
await browser.close();
