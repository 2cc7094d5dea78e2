import { defineConfig } from "vitest/config";

/** Tests in the real window. Each file runs an application of its own, a few files at a time. */
export default defineConfig({
  test: {
    include: ["tests/**/*.test.{ts,tsx}"],
    environment: "node",
    globalSetup: "scripts/build-for-tests.js",
    maxWorkers: 4,
    // Each worker loads the emulated platform once; tests keep what they change in platforms of their own.
    isolate: false,
    // A test that only passes at its second try is named in the results of `npm test`.
    retry: 1,
    // What takes half a minute by itself takes five on a machine that is busy with other things.
    testTimeout: 400_000,
    hookTimeout: 240_000,
    // A busy machine takes its time to show what is polled for.
    expect: { poll: { timeout: 60_000 } },
  },
});
