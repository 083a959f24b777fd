import { availableParallelism } from "node:os";
import { fileURLToPath } from "node:url";
import { defineConfig } from "vitest/config";

export default defineConfig({
  root: fileURLToPath(new URL("..", import.meta.url)),
  resolve: { tsconfigPaths: true },
  test: {
    include: ["e2e/**/*.test.ts"],
    globalSetup: "e2e/support/setup.ts",
    setupFiles: "broker/testing/noon.ts",
    testTimeout: 120_000,
    hookTimeout: 60_000,
    // As long as a loaded machine may need; a journey that promises a time names its own.
    expect: { poll: { timeout: 10_000 } },
    // A worker has its share of the browser beside it.
    maxWorkers: Math.min(4, Math.max(1, Math.floor(availableParallelism() / 2))),
  },
});
