import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";

export default defineConfig({
  plugins: [react()],
  resolve: { tsconfigPaths: true },
  build: { target: "es2022", sourcemap: false },
  test: {
    include: ["{src,host,broker}/**/*.test.{ts,tsx}"],
    setupFiles: "src/platform/testDevice.ts",
    testTimeout: 20_000,
  },
});
