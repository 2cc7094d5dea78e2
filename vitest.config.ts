import { defineConfig } from "vitest/config";

/** Tests of what the whole page shares: a module of theirs keeps its state, so each file loads its own. */
const WITH_SHARED_STATE = [
  "dashboard-app/{runtime,session}/**/*.test.{ts,tsx}",
  "dashboard-app/order-creation/state/*.test.ts",
  "dashboard-app/customers/booking-pages/*.test.ts",
  "dashboard-app/support-chat/web-push/*.test.ts",
];

const shared = {
  environment: "node",
  pool: "threads",
  // Long enough for a busy machine: no test fails on a time.
  testTimeout: 30_000,
  hookTimeout: 60_000,
} as const;

export default defineConfig({
  test: {
    projects: [
      { test: { ...shared, name: "state", include: WITH_SHARED_STATE } },
      {
        test: {
          ...shared,
          name: "rules",
          include: ["**/*.test.{ts,tsx}"],
          exclude: ["**/node_modules/**", ".build/**", ".types/**", ".cache/**", "tests/**", ...WITH_SHARED_STATE],
          // Loading again what the file before had loaded took most of the time.
          isolate: false,
          setupFiles: ["vitest.setup.ts"],
        },
      },
    ],
  },
});
