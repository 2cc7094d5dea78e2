/*
 * Checks how the panel store limits, saves and restores the agent's width, and how its panels and
 * its intent behave. Each test imports the store anew, because the stored state is read while the
 * store is being created. A test that needs saved state must therefore write it before calling
 * `loadStore`.
 */
import { beforeEach, expect, it, vi } from "vitest";

const stored = new Map<string, string>();
// Has to be in place before the store's module is loaded, since `persist` picks up its storage at
// creation.
vi.stubGlobal("window", {
  localStorage: {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  },
});

const loadStore = async () => (await import("./dispatch-panel-store")).useDispatchPanelStore;
beforeEach(() => {
  stored.clear();
  // Without this, the import would return the store of the previous test, with its state.
  vi.resetModules();
});

it.each([
  [200, 360],
  [1000, 720],
  [440.6, 441],
  [Number.NaN, 440],
])("keeps a width of %s as %s", async (width, kept) => {
  const store = await loadStore();
  store.getState().setAgentPanelWidth(width);
  expect(store.getState().agentPanelWidth).toBe(kept);
});

it.each([
  [{ agentPanelWidth: 900, agentDrawerOpen: true }, 720],
  [{ agentPanelWidth: "900" }, 440],
  [null, 440],
])("reads %o back as a width of %s, and nothing else", async (state, width) => {
  // Zustand's `persist` wraps the state like this; 0 is its default version.
  stored.set("trovela.dispatch-panel", JSON.stringify({ state, version: 0 }));
  const store = await loadStore();
  expect(store.getState()).toMatchObject({ agentPanelWidth: width, agentDrawerOpen: false });
});

it("opens the agent in place of the left panel, and hands on an intent once", async () => {
  const store = await loadStore();
  store.getState().toggleLeftPanel("drivers");
  store.getState().requestAgentIntent("new-chat");
  store.getState().toggleAgentDrawer();
  expect(store.getState()).toMatchObject({ agentDrawerOpen: true, leftPanel: null });
  expect([store.getState().takeAgentIntent(), store.getState().takeAgentIntent()]).toEqual(["new-chat", null]);
});
