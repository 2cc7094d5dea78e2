import { defineConfig } from "vitest/config";

/** Benchmarks print their figures beside their limits, one after the other, and fail on none. */
export default defineConfig({
  test: {
    include: ["**/*.bench.{ts,tsx}"],
    exclude: ["**/node_modules/**", ".build/**"],
    environment: "node",
    globalSetup: "scripts/build-for-tests.js",
    fileParallelism: false,
    testTimeout: 600_000,
    hookTimeout: 120_000,
    disableConsoleIntercept: true,
  },
});
