import type { FleetSettings } from "#app/fleet/settings";
import { changedFields } from "#app/runtime/records";

const DRAFT_FIELDS = [
  "allowDriverSelf",
  "driverCustomerFareVisible",
  "internalOrderLiveMapTrackingEnabled",
  "internalOrderCreatePricingVisible",
  "internalOrderCreateBuyPriceVisible",
  "internalOrderShipmentDetailsVisible",
  "internalOrderStopActivitiesEnabled",
  "internalOrderStopCustomersEnabled",
  "internalOrderOrderingPartyVisible",
  "internalOrderTimeWindowsEnabled",
  "internalOrderTimeWindowsOnly",
  "timeWindowToleranceMinutes",
  "timeSlotMinutes",
  "internalOrderVehicleLayout",
  "dispatcherJoinsOrderChat",
  "trackingLinkChatMode",
  "captureWaypointLocation",
  "proofOfDeliveryPolicy",
] as const satisfies readonly (keyof FleetSettings)[];

/** How a fleet works with its own orders. What belongs to the marketplace is decided elsewhere. */
export type FleetOperationsDraft = Pick<FleetSettings, (typeof DRAFT_FIELDS)[number]>;
export type FleetOperationsSwitch = {
  [Field in keyof FleetOperationsDraft]: FleetOperationsDraft[Field] extends boolean ? Field : never;
}[keyof FleetOperationsDraft];

export const fleetOperationsDraftFromSettings = (settings: FleetSettings): FleetOperationsDraft =>
  Object.fromEntries(DRAFT_FIELDS.map((field) => [field, settings[field]])) as FleetOperationsDraft;

/** What a draft changes. Only that is saved, so that a colleague's changes of other settings stay. */
export function fleetOperationsChanges(
  draft: FleetOperationsDraft,
  saved: FleetOperationsDraft,
): Partial<FleetOperationsDraft> {
  return changedFields(saved, draft, [["internalOrderTimeWindowsEnabled", "internalOrderTimeWindowsOnly"]]);
}

/** How many settings that is for whoever looks at the page: the two fields of the times are one. */
export function countFleetOperationsChanges(changes: Partial<FleetOperationsDraft>): number {
  const { internalOrderTimeWindowsEnabled: _enabled, internalOrderTimeWindowsOnly: _only, ...others } = changes;
  const timeModeChanges = _enabled !== undefined || _only !== undefined;
  return Object.keys(others).length + Number(timeModeChanges);
}

export const TIME_MODES = ["point", "both", "window"] as const;
export type TimeMode = (typeof TIME_MODES)[number];

type TimeModeFields = Pick<FleetOperationsDraft, "internalOrderTimeWindowsEnabled" | "internalOrderTimeWindowsOnly">;

export function timeModeOf(draft: TimeModeFields): TimeMode {
  if (!draft.internalOrderTimeWindowsEnabled) return "point";
  return draft.internalOrderTimeWindowsOnly ? "window" : "both";
}

export const withTimeMode = (mode: TimeMode): TimeModeFields => ({
  internalOrderTimeWindowsEnabled: mode !== "point",
  internalOrderTimeWindowsOnly: mode === "window",
});

export const TIME_WINDOW_TOLERANCE_MINUTES = [0, 5, 10, 15, 30, 60] as const;
