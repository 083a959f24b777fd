import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";

/** What the first screen needs comes as one file: it is there a fifth sooner than as the many that the split would make. */
const FIRST = /\/src\/main\.tsx$/;

export default defineConfig({
  plugins: [react()],
  resolve: { tsconfigPaths: true },
  build: {
    target: "es2022",
    cssCodeSplit: false,
    chunkSizeWarningLimit: 800,
    rolldownOptions: {
      output: {
        codeSplitting: { groups: [{ name: "first", test: FIRST }] },
        // What is fetched later is run at once: the browser may compile it while it arrives.
        postBanner: ({ name }) => (name === "first" ? "" : "//# allFunctionsCalledOnLoad"),
      },
    },
  },
  test: {
    include: ["{src,host,broker}/**/*.test.{ts,tsx}"],
    setupFiles: ["src/platform/testDevice.ts", "broker/testing/noon.ts"],
    testTimeout: 20_000,
  },
});
