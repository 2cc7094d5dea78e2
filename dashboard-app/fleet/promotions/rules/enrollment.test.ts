/*
 * Checks which vehicles enrolment selects, offers and finds. The rows are built by hand, so the
 * rules for missing photos are not exercised here.
 */
import { expect, it } from "vitest";
import { PromotionVehicleKind } from "#sdk/gen/promotions/v1/promotions_pb";
import type { BannerVehicleRequirement } from "./banner-program";
import { type EnrollmentRow, enrollmentSelection, matchesVehicleSearch, offeredRows } from "./enrollment";

const { DRIVER, FLEET } = PromotionVehicleKind;
const vehicle = (id: string) => ({
  id,
  licensePlate: "K-RT 1",
  licensePlateCountry: "DE",
  brandName: "Halvar",
  modelName: "Cargo",
  photoUrl: "a",
  secondaryPhotoUrl: "b",
});
/**
 * With no reasons given, the vehicle can be chosen.
 */
const row = (id: string, ...missing: BannerVehicleRequirement[]): EnrollmentRow => ({ vehicle: vehicle(id), missing });

// Rows without chosen stand for a user who has not touched the list; only then may a driver's
// single vehicle be selected for him. Vehicle "a", chosen but hidden by a search, stays, while one
// that is listed with a missing photo drops out.
it.each([
  { name: "a driver's only vehicle", kind: DRIVER, rows: [row("a")], selected: ["a"] },
  { name: "it when it lacks a photo", kind: DRIVER, rows: [row("a", "rear_photo_missing")], selected: [] },
  { name: "it during a search", kind: DRIVER, rows: [row("a")], search: "x", selected: [] },
  { name: "a fleet's only vehicle", kind: FLEET, rows: [row("a")], selected: [] },
  { name: "what a search hides", kind: FLEET, rows: [row("b")], chosen: ["a"], selected: ["a"] },
  {
    name: "what has lost its photo",
    kind: FLEET,
    rows: [row("a", "front_photo_missing"), row("b")],
    chosen: ["b", "a"],
    selected: ["b"],
  },
])("selects $selected for $name", ({ kind, rows, search = "", chosen, selected }) => {
  expect(enrollmentSelection({ chosen, rows, kind, search })).toEqual(selected);
});

it("offers what can be chosen first, and nothing that takes part", () => {
  // "b" takes part already and disappears; "a" lacks a photo and moves behind "c".
  const rows = [row("a", "front_photo_missing"), row("b", "already_applied"), row("c")];
  expect(offeredRows(rows).map((entry) => entry.vehicle.id)).toEqual(["c", "a"]);
  expect([matchesVehicleSearch(vehicle("a"), "rt 1 halvar"), matchesVehicleSearch(vehicle("a"), "norvik")]).toEqual([
    true,
    false,
  ]);
});
