import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["**/*.test.{ts,tsx}"],
    exclude: ["**/node_modules/**", ".build/**", ".types/**", ".cache/**", "tests/**"],
    environment: "node",
    // Starting the emulated platform takes its time on a busy machine.
    hookTimeout: 30_000,
  },
});
