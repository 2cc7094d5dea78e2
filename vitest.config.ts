import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["**/*.test.{ts,tsx}"],
    exclude: ["**/node_modules/**", ".build/**", ".types/**", ".cache/**", "tests/**"],
    environment: "node",
    pool: "threads",
    // Long enough for a busy machine: no test fails on a time.
    testTimeout: 30_000,
    hookTimeout: 60_000,
  },
});
