import { defineConfig } from "vitest/config";

/** Tests in the real window. Each file runs an application of its own, a few files at a time. */
export default defineConfig({
  test: {
    include: ["tests/**/*.test.{ts,tsx}"],
    environment: "node",
    maxWorkers: 4,
    testTimeout: 30_000,
    hookTimeout: 60_000,
  },
});
