/*
 * Runs both stores against a fake host and follows drafts over restarts, sign-out and changes from
 * another tab. Each page gets freshly imported modules, so nothing in memory carries over and only
 * what the host has stored comes back. Loading and writing take time, so the tests wait for them
 * before they go on. Pages opened earlier stay usable and still react to the session.
 */
import { expect, it, vi } from "vitest";
import { createFakeHost, type FakeHost, fakeSession } from "#app/runtime/testing";
import { newPlaceOrderForm } from "../rules/place-order-form";

const anna = "u:anna|o:rhein";
const draft = { stops: [], scheduledAt: "", contact: { name: "Anna", phone: "" }, createIntentId: "" };
const extras = { selected: {}, tipAmount: 0, notes: "" };

/** Starts the dashboard's page anew, as a restart of the application does. */
async function openPage({ bridge }: FakeHost) {
  // Without this the imports below would return the modules already loaded, with their old state.
  vi.resetModules();
  // Imported after the reset, so the stores below share this instance. The platform is installed
  // before they load, because loading them already uses the runtime.
  const { createDesktopPlatform, installDashboardPlatform } = await import("#app/runtime");
  installDashboardPlatform(createDesktopPlatform({ bridge, embeddedStripe: false, reloadPage: vi.fn() }));
  const { usePlaceOrderFormStore } = await import("./place-order-form-store");
  const { useOrderDraftStore } = await import("./order-draft-store");
  const isLoaded = () => usePlaceOrderFormStore.persist.hasHydrated() && useOrderDraftStore.persist.hasHydrated();
  return {
    ...usePlaceOrderFormStore.getState(),
    ...useOrderDraftStore.getState(),
    isLoaded,
    // These replace the fields of the same name from the spreads above, which are snapshots and
    // would never show a later change.
    forms: () => usePlaceOrderFormStore.getState().forms,
    drafts: () => useOrderDraftStore.getState().drafts,
    unopened: () => useOrderDraftStore.getState().unopened,
  };
}

it("keeps a begun order over a restart and a mistake, and forgets it with the session", async () => {
  const host = createFakeHost({ session: fakeSession("anna", "rhein") });
  const first = await openPage(host);
  await vi.waitFor(() => expect(first.isLoaded()).toBe(true));
  // The day is midnight on 29 March 2027, which the store must turn into noon.
  const form = {
    ...newPlaceOrderForm(new Date()),
    selectedVehicle: "van",
    scheduledDate: new Date(2027, 2, 29).toISOString(),
  };
  first.setFormForUser(anna, form);
  first.setDraftForUser(anna, { ...draft, extras, goodsAllocations: undefined });
  // The store has given the draft this id; it must outlast the patch and the restart.
  const intent = first.getDraftForUser(anna)?.createIntentId;
  // The whole patch must fail: "X" does not appear in the drafts compared after the restart.
  expect(() => first.updateDraftForUser(anna, { createIntentId: "none", promoCode: "X" })).toThrow(
    "valid create-order",
  );
  first.updateDraftForUser(anna, { driverNotes: "Ring twice" });
  // Writing is asynchronous, and a page opened too early would read the older text.
  await vi.waitFor(() => expect(host.stored.get("order-draft-storage")).toContain("Ring twice"));

  const second = await openPage(host);
  // Something begins before the stored drafts are there.
  second.setFormForUser("u:anna|o:main", form);
  await vi.waitFor(() => expect(second.isLoaded()).toBe(true));
  // At noon it is the same day on computers far away.
  const kept = { ...form, scheduledDate: new Date(2027, 2, 29, 12).toISOString() };
  // The stored form and the one begun before loading are both there: loading adds to the state and
  // does not replace it.
  expect(second.forms()).toEqual({ [anna]: kept, "u:anna|o:main": kept });
  expect(second.drafts()).toEqual({
    [anna]: { ...draft, extras, createIntentId: intent, driverNotes: "Ring twice" },
  });

  // The window ends on the way to an order that is placed.
  second.clearDraftForUser(anna, "/en/orders?orderId=o1");
  await vi.waitFor(() => expect(host.stored.get("order-draft-storage")).not.toContain("Ring twice"));
  const next = await openPage(host);
  await vi.waitFor(() => expect(next.isLoaded()).toBe(true));
  // The draft is gone, but the link to the placed order has survived the restart.
  expect([next.drafts(), next.unopened()]).toEqual([{}, { [anna]: "/en/orders?orderId=o1" }]);

  await host.changeSession(null, "signed-out");
  // Signing out empties the memory of a page that is still open as well as the host's storage.
  await vi.waitFor(() => expect([second.forms(), second.drafts(), host.stored.size]).toEqual([{}, {}, 0]));
  await host.changeSession(fakeSession("bert", "rhein"), "authenticated");
  const third = await openPage(host);
  await vi.waitFor(() => expect(third.isLoaded()).toBe(true));
  // Bert works in the same organization, yet finds nothing of Anna's.
  expect([third.forms(), third.drafts()]).toEqual([{}, {}]);
});

it("goes on with what another tab has typed, and keeps what that one has sent", async () => {
  const listeners: ((event: object) => void)[] = [];
  // Has to come before the page opens, because the stores add their listeners while they are
  // imported.
  vi.stubGlobal("addEventListener", (_: string, listener: (event: object) => void) => listeners.push(listener));
  const host = createFakeHost({ session: fakeSession("anna", "rhein") });
  const tab = await openPage(host);
  await vi.waitFor(() => expect(tab.isLoaded()).toBe(true));
  const [mine, typed] = ["mine", "typed"].map((driverNotes) => ({ ...draft, extras, driverNotes, weight: 5n }));
  tab.setDraftForUser("u:anna|o:main", { ...draft, extras });
  // Builds the text as the store writes it. The version must equal the store's own, or the text is
  // read as holding no drafts.
  const stored = (drafts: object) =>
    JSON.stringify({ state: { drafts }, version: 10 }, (_, value) =>
      typeof value === "bigint" ? { $bigint: String(value) } : value,
    );
  // `latest` is what the storage holds when the event is handled, which may be newer than the
  // event's own value.
  const change = (before: object, after: object, latest = after) => {
    const storageArea = { getItem: () => stored(latest) };
    const event = { key: "order-draft-storage", oldValue: stored(before), newValue: stored(after), storageArea };
    for (const listener of listeners) listener(event);
  };
  // No reset has happened since the page opened, so this is the module instance the stores use,
  // with the same count of running sends.
  const { holdDrafts } = await import("./session-drafts");
  const release = holdDrafts();
  // The event speaks of `mine`, but by the time of the release the storage holds `typed`, and that
  // is what must be taken over.
  change({}, { [anna]: mine }, { [anna]: typed });
  expect(tab.getDraftForUser(anna)).toBeNull();
  release();
  expect(tab.getDraftForUser(anna)).toEqual(typed);
  // The other tab has removed the draft; it must stay here.
  change({ [anna]: typed }, {});
  expect(Object.keys(tab.drafts())).toEqual(["u:anna|o:main", anna]);
  expect(tab.getDraftForUser(anna)).toEqual(typed);
  // What was taken over is not written again by this tab.
  expect(host.stored.get("order-draft-storage")).not.toContain("typed");
});
