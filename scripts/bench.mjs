// npm run bench: runs what lies in bench/, one after another, or only what is named: npm run bench -- quotes chart
// Benchmarks print their figures and judge nothing.
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { fail, installPackages, root, run } from "./setup.mjs";

installPackages();
const all = readdirSync(join(root, "bench"), { withFileTypes: true })
  .filter((entry) => entry.isFile() && entry.name.endsWith(".ts"))
  .map((entry) => entry.name.slice(0, -3));
const wanted = process.argv.slice(2);
const unknown = wanted.filter((name) => !all.includes(name));
if (unknown.length > 0) fail(`There is no ${unknown.join(", ")}, only ${all.join(", ")}.`);

let broken = false;
for (const name of wanted.length > 0 ? wanted : all) {
  console.log(`\n== ${name}`);
  if (!run(process.execPath, ["--expose-gc", "--import", "tsx", `bench/${name}.ts`])) broken = true;
}
process.exit(broken ? 1 : 0);
