/**
 * Draws the flags of all countries into one picture, `src/images/flags.webp`, row by row in the order of
 * `src/images/flags.json`. One small picture scrolls smoothly where hundreds of detailed drawings do not.
 * Run it with `npx tsx scripts/flags.ts` when the countries change.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { chromium } from "playwright-core";
import { loadCountries } from "#/core/countries";
import { findChromium } from "./setup.mjs";

const COLUMNS = 16;
/** Three device pixels for each of the 28 by 20 that a flag takes. */
const [WIDTH, HEIGHT] = [84, 60];
/** Names that have no flag of their own any more, or never had one. */
const STAND_INS: Record<string, string> = { an: "cw", cs: "rs", qo: "un" };

/** Stand for languages, and for no country that one can choose. */
const LANGUAGE_FLAGS = ["ru"];

const codes = [...loadCountries().map((country) => country.code.toLowerCase()), ...LANGUAGE_FLAGS];
const drawings = codes.map((code) => {
  const file = `node_modules/flag-icons/flags/4x3/${STAND_INS[code] ?? code}.svg`;
  return `data:image/svg+xml;base64,${readFileSync(file).toString("base64")}`;
});

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
const picture = await page.evaluate(
  async ({ drawings, columns, width, height }) => {
    const canvas = new OffscreenCanvas(columns * width, Math.ceil(drawings.length / columns) * height);
    const context = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
    for (const [index, source] of drawings.entries()) {
      const flag = new Image();
      flag.src = source;
      await flag.decode();
      context.drawImage(flag, (index % columns) * width, Math.floor(index / columns) * height, width, height);
    }
    const blob = await canvas.convertToBlob({ type: "image/webp", quality: 0.9 });
    return [...new Uint8Array(await blob.arrayBuffer())];
  },
  { drawings, columns: COLUMNS, width: WIDTH, height: HEIGHT },
);
await browser.close();
writeFileSync("src/images/flags.webp", Uint8Array.from(picture));
writeFileSync("src/images/flags.json", `${JSON.stringify(codes)}\n`);
console.log(`${codes.length} flags, ${picture.length} bytes`);
