/*
 * Seeds whole stores in memory at a fixed moment and checks them for repeatability, for surviving
 * a save and load, for the range of order states and for valid number plates. Each test builds its
 * own store through freshStore, so none sees the changes of another.
 */
import { toJsonString } from "@bufbuild/protobuf";
import { expect, it, vi } from "vitest";
import { validateLicensePlate } from "#sdk/forms";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { emptyAuthTables } from "../auth/auth-tables";
import { createStore, loadStore, type Store, saveStore } from "../store/store";
import { seedAccounts } from "./seed-accounts";
import { seedStore } from "./seed-store";

// Each test seeds at least one full store, and the first one seeds two.
vi.setConfig({ testTimeout: 30_000 });

const monday = new Date("2026-03-09T09:00:00Z");

async function freshStore(now: Date): Promise<Store> {
  const [store, accounts] = [createStore(), emptyAuthTables()];
  // Accounts come first, because seedStore picks the fleet's drivers from the member table.
  await seedAccounts(accounts, now, "usual");
  seedStore(store, accounts, now, "usual");
  return store;
}

/**
 * As JSON text, orders compare by content, and a difference shows up readably.
 */
const textOf = (store: Store) => store.orders.list().map((order) => toJsonString(OrderSchema, order));

it("begins with the same orders at every start, and keeps them in its file", async () => {
  const store = await freshStore(monday);
  expect(textOf(await freshStore(monday))).toEqual(textOf(store));
  const restored = createStore();
  // Going through real JSON text shows that the saved form holds nothing that JSON can't carry,
  // such as a bigint.
  loadStore(restored, JSON.parse(JSON.stringify(saveStore(store))));
  expect(textOf(restored)).toEqual(textOf(store));
});

it("holds 400 orders in every state, and what is done lies in the past", async () => {
  const store = await freshStore(monday);
  const orders = store.orders.list();
  expect(orders).toHaveLength(400);
  const { PENDING, ACCEPTED, IN_TRANSIT, COMPLETED, CANCELLED } = OrderStatus;
  // Equal sets mean that each of these states occurs and no other does.
  expect(new Set(orders.map(({ status }) => status))).toEqual(
    new Set([PENDING, ACCEPTED, IN_TRANSIT, COMPLETED, CANCELLED]),
  );
  const stops = orders.flatMap(({ id }) => store.routeProgress.get(id)?.waypoints ?? []);
  // Stops that are not completed have no time and are passed over.
  const late = stops.filter(({ completedAt }) => completedAt && Number(completedAt.seconds) * 1000 > monday.getTime());
  expect(late).toEqual([]);
});

it("has a fleet whose plates our own forms accept", async () => {
  const vehicles = (await freshStore(monday)).fleetVehicles.list("org-rheinland");
  expect(vehicles).toHaveLength(25);
  expect(vehicles.filter(({ licensePlate }) => !validateLicensePlate(licensePlate).isValid)).toEqual([]);
});
