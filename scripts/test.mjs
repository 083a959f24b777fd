// npm test: the same on a laptop and in CI. Types, lint and unit tests first, then the journeys in a browser.
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { installChromium, installPackages, runAtMost } from "./setup.mjs";

installPackages();
installChromium();

const reports = mkdtempSync(join(tmpdir(), "quilo-tests-"));
const failures = [];
let passed = 0;
let failed = 0;

await step("types", 2, "typescript/bin/tsc", "--noEmit");
await step("lint", 1, "@biomejs/biome/bin/biome", "check", "--error-on-warnings");
await tests("unit tests", 4);
await tests("journeys", 15, "--config", "e2e/vitest.config.ts");

rmSync(reports, { recursive: true, force: true });
console.log(`\n${passed} passed, ${failed} failed`);
// Last, where it is read: a lint error leaves all tests passed.
if (failures.length > 0) console.error(`Not in order: ${failures.join(", ")}`);
process.exit(failures.length > 0 ? 1 : 0);

async function step(name, minutes, program, ...args) {
  console.log(`\n== ${name}`);
  const succeeded = await runAtMost(minutes, process.execPath, [join("node_modules", program), ...args]);
  if (!succeeded) failures.push(name);
}

async function tests(name, minutes, ...args) {
  const report = join(reports, name);
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile=${report}`];
  await step(name, minutes, "vitest/vitest.mjs", "run", ...reporters, ...args);
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, "utf8"));
    passed += numPassedTests;
    failed += numFailedTests;
  } catch {
    // It ended before it could report, which has been noted as a failure.
  }
}
