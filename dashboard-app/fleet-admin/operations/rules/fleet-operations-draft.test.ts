/*
 * Checks the operations draft in two ways. One table turns each time mode into its two fields and
 * reads it back; the other lays an edit over the saved draft, asks which fields differ and counts
 * the settings behind them. Both sides of that comparison start from the same saved draft, so a
 * difference can come from the edit alone.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { normalizeFleetSettings } from "#app/fleet/settings";
import { FleetSettingsSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import {
  countFleetOperationsChanges,
  fleetOperationsChanges,
  fleetOperationsDraftFromSettings,
  TIME_MODES,
  timeModeOf,
  withTimeMode,
} from "./fleet-operations-draft";

/**
 * Time windows start switched on, so that the edit to "point" really differs.
 */
const saved = fleetOperationsDraftFromSettings(
  normalizeFleetSettings(create(FleetSettingsSchema, { internalOrderTimeWindowsEnabled: true })),
);

it.each(TIME_MODES)("keeps the time mode %s", (mode) => {
  expect(timeModeOf(withTimeMode(mode))).toBe(mode);
});

it.each([
  { name: "nothing", edit: {}, changes: {}, count: 0 },
  { name: "a switch put back", edit: { allowDriverSelf: saved.allowDriverSelf }, changes: {}, count: 0 },
  {
    name: "the times, as one setting",
    edit: withTimeMode("point"),
    changes: withTimeMode("point"),
    count: 1,
  },
  {
    name: "one requirement of the proof, as a whole policy",
    edit: { proofOfDeliveryPolicy: { ...saved.proofOfDeliveryPolicy, dropoffMinPhotoCount: 3 } },
    changes: { proofOfDeliveryPolicy: { ...saved.proofOfDeliveryPolicy, dropoffMinPhotoCount: 3 } },
    count: 1,
  },
])("saves $name", ({ edit, changes, count }) => {
  const found = fleetOperationsChanges({ ...saved, ...edit }, saved);
  expect(found).toEqual(changes);
  expect(countFleetOperationsChanges(found)).toBe(count);
});
