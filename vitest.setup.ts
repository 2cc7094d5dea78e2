import { afterAll, vi } from "vitest";

// Test files share their worker: what one puts in place of a global must not meet the next.
afterAll(() => void vi.unstubAllGlobals());
