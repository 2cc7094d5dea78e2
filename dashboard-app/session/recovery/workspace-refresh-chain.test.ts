/*
 * Checks how the refresh chain joins calls, pauses and stops at failures, using a hand-moved clock
 * and steps that record their names.
 */
import { expect, it } from "vitest";
import { createWorkspaceRefreshChain, type RefreshStep } from "./workspace-refresh-chain";

const HOUR_MS = 3_600_000;

function createChain() {
  const state = { now: 0, run: [] as RefreshStep[], failing: "" as RefreshStep | "", reported: [] as RefreshStep[] };
  const step = (name: RefreshStep) => async () => {
    state.run.push(name);
    // Failure is returned, not thrown, as the real steps may do.
    return state.failing === name ? new Error("offline") : null;
  };
  const refresh = createWorkspaceRefreshChain({
    steps: {
      session: step("session"),
      "active-organization": step("active-organization"),
      "organization-list": step("organization-list"),
      "active-member-roles": step("active-member-roles"),
    },
    reportError: (_error, name) => state.reported.push(name),
    now: () => state.now,
  });
  return { state, refresh };
}

it("checks the session once for a whole morning's focus and network signals", async () => {
  const { state, refresh } = createChain();
  await Promise.all([refresh(), refresh()]);
  // Five seconds lie within the one-minute pause, so the third call runs nothing.
  state.now += 5_000;
  await refresh();
  expect(state.run).toEqual(["session", "active-organization", "organization-list", "active-member-roles"]);
  state.now += HOUR_MS;
  await refresh();
  // An hour is past the pause: four steps more make eight.
  expect(state.run).toHaveLength(8);
});

it("asks for nothing more when the session cannot be read, and tries again at the next signal", async () => {
  const { state, refresh } = createChain();
  state.failing = "session";
  await refresh();
  expect(state).toMatchObject({ run: ["session"], reported: ["session"] });
  state.failing = "organization-list";
  await refresh();
  // The clock has not moved, yet the chain runs, since only a full success starts the pause. Both
  // organization steps start together; the failed one keeps the roles from being asked for.
  expect(state.run.slice(1)).toEqual(["session", "active-organization", "organization-list"]);
});
