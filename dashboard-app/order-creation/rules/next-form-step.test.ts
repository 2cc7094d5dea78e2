/*
 * Runs one table of orders through both the button's next step and the form's error text. The two
 * are checked side by side because they may differ: a middle stop without a place changes the step
 * but yields no error.
 */
import { expect, it } from "vitest";
import type { ServiceAreaConfig } from "#sdk/forms";
import { findRouteIssue, nextFormStep, orderFormError } from "./next-form-step";
import type { OrderStop } from "./order-stop";

const pickup: OrderStop = { id: "a", type: "pickup", address: "Ring 1, 50667 Köln", latitude: 50.94, longitude: 6.95 };
const between: OrderStop = { ...pickup, id: "b", type: "stop" };
/**
 * About 0.09 degrees north of the pickup, roughly 10 km, and so outside the 5 km circle of the
 * zone below.
 */
const dropoff: OrderStop = { ...pickup, id: "c", type: "dropoff", latitude: 51.03 };
/**
 * Spread over a stop, it overwrites the address and both coordinates but keeps the id and type,
 * which decide the expected step.
 */
const unknown = { address: "Ring", latitude: undefined, longitude: undefined } as unknown as OrderStop;
const cologne: ServiceAreaConfig = {
  areas: [{ id: "k", label: "Köln", displayOrder: 1, isActive: true }],
  zones: [
    {
      id: "z",
      areaId: "k",
      isActive: true,
      priority: 1,
      mode: "include",
      geometry: { type: "circle", center: { lat: 50.94, lng: 6.95 }, radiusM: 5_000 },
    },
  ],
  rules: { requirePickupInside: true, requireDropoffInside: true },
};

// A row without error expects undefined. The default "van" replaces only an absent vehicle, so the
// null of the second row reaches the functions.
it.each([
  { name: "a whole order", stops: [pickup, dropoff], step: "continue" },
  { name: "no vehicle", stops: [pickup, dropoff], vehicle: null, step: "chooseVehicle", error: "toastSelectVehicle" },
  {
    name: "a vehicle that is no longer offered",
    stops: [pickup, dropoff],
    vehicle: "old",
    step: "chooseVehicle",
    error: "toastSelectVehicle",
  },
  {
    name: "a pickup that was only typed",
    stops: [{ ...pickup, ...unknown }, dropoff],
    step: "addPickup",
    error: "toastInvalidLocations",
  },
  { name: "a stop without place", stops: [pickup, { ...between, ...unknown }, dropoff], step: "addStop" },
  {
    name: "a town instead of an address",
    stops: [pickup, { ...dropoff, locationPrecision: "area" }],
    step: "changeDropoff",
  },
  { name: "a delivery too far away", stops: [pickup, dropoff], area: cologne, step: "changeDropoff" },
  {
    name: "a coordinate of 0",
    stops: [pickup, { ...dropoff, longitude: 0 }],
    step: "continue",
    error: "toastInvalidLocations",
  },
])("offers $step for $name", ({ stops, vehicle = "van", area, step, error }) => {
  const input = { stops, selectedVehicle: vehicle, availableVehicleTypes: [{ id: "van" }] };
  expect(nextFormStep(input, findRouteIssue(stops, area)).key).toBe(step);
  expect(orderFormError(input)).toBe(error);
});
