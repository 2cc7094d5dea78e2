import { sameJson } from "#app/runtime";
import { laidOver } from "#app/runtime/records";
import type { FleetExtra, FleetExtraVehicleSetting } from "#sdk/gen/pricing/v1/pricing_pb";

/** What a fleet has decided about an extra for one vehicle type. Without a price of its own, the usual one applies. */
export type ExtraVehicleSetting = { vehicleTypeId: string; enabled: boolean; priceOverrideCents: number | null };

/** Something that can be booked with a transport. */
export type FleetExtraEntry = {
  extra: { id: string; name: string; description: string; defaultPriceCents: number; type: string };
  /** The fleet has made it itself. */
  fleetOwned: boolean;
  internalOrdersEnabled: boolean;
  bookingPagesEnabled: boolean;
  enabled: boolean;
  configured: boolean;
  priceOverrideCents: number | null;
  linkedVehicleTypeIds: string[];
  vehicleSettings: ExtraVehicleSetting[];
};

const centsOf = (cents: bigint | undefined) => (cents === undefined ? null : Number(cents));

export function toFleetExtraEntry({ extra, setting, ...offer }: FleetExtra): FleetExtraEntry | null {
  if (!extra) return null;
  const { id, name, description, type } = extra;
  return {
    extra: { id, name, description, defaultPriceCents: Number(extra.defaultPriceCents), type },
    fleetOwned: offer.fleetOwned,
    internalOrdersEnabled: offer.internalOrdersEnabled ?? true,
    bookingPagesEnabled: offer.bookingPagesEnabled ?? true,
    enabled: setting?.enabled ?? false,
    configured: setting !== undefined,
    priceOverrideCents: centsOf(setting?.priceOverrideCents),
    linkedVehicleTypeIds: [...offer.linkedVehicleTypeIds],
    vehicleSettings: offer.vehicleSettings.map((known: FleetExtraVehicleSetting) => ({
      vehicleTypeId: known.vehicleTypeId,
      enabled: known.enabled,
      priceOverrideCents: centsOf(known.priceOverrideCents),
    })),
  };
}

export const newFleetExtra = (id: string = crypto.randomUUID()): FleetExtraEntry => ({
  extra: { id: `fleet-extra-${id}`, name: "", description: "", defaultPriceCents: 0, type: "boolean" },
  fleetOwned: true,
  internalOrdersEnabled: true,
  bookingPagesEnabled: false,
  enabled: false,
  configured: true,
  priceOverrideCents: null,
  linkedVehicleTypeIds: [],
  vehicleSettings: [],
});

export type ExtraSettingChange = Partial<Omit<ExtraVehicleSetting, "vehicleTypeId">>;

export const vehicleSettingOf = (
  { vehicleSettings }: Pick<FleetExtraEntry, "vehicleSettings">,
  vehicleTypeId: string,
): ExtraVehicleSetting | undefined => vehicleSettings.find((setting) => setting.vehicleTypeId === vehicleTypeId);

/** The settings of all vehicle types with one changed: a save replaces the whole list. */
export const changedVehicleSettings = (
  entry: Pick<FleetExtraEntry, "linkedVehicleTypeIds" | "vehicleSettings">,
  vehicleTypeId: string,
  change: ExtraSettingChange,
): ExtraVehicleSetting[] =>
  entry.linkedVehicleTypeIds.map((id) => ({
    enabled: false,
    priceOverrideCents: null,
    ...vehicleSettingOf(entry, id),
    ...(id === vehicleTypeId && change),
    vehicleTypeId: id,
  }));

/** The vehicle types that a fleet offers once one of them is switched. While it has not chosen, it offers all. */
export function offeredVehicleTypeIds(
  settings: { serviceCatalogConfigured: boolean; enabledVehicleTypeIds: readonly string[] },
  allIds: readonly string[],
  vehicleTypeId: string,
  offered: boolean,
): string[] {
  const before = settings.serviceCatalogConfigured ? settings.enabledVehicleTypeIds : allIds;
  const others = before.filter((id) => id !== vehicleTypeId);
  return offered ? [...others, vehicleTypeId] : others;
}

/** What has been edited, laid over what is stored by now: types that nobody touched here keep a colleague's change. */
export const mergedVehicleSettings = (
  stored: Pick<FleetExtraEntry, "linkedVehicleTypeIds" | "vehicleSettings">,
  before: Pick<FleetExtraEntry, "vehicleSettings">,
  edited: Pick<FleetExtraEntry, "vehicleSettings">,
): ExtraVehicleSetting[] =>
  changedVehicleSettings(stored, "", {}).map((setting) => {
    const next = vehicleSettingOf(edited, setting.vehicleTypeId);
    return next && !sameJson(next, vehicleSettingOf(before, setting.vehicleTypeId)) ? next : setting;
  });

/** The same for an extra that the fleet has made itself: it also goes with the vehicle types that it is offered for. */
export function mergedOwnExtra(
  stored: FleetExtraEntry,
  before: FleetExtraEntry,
  edited: FleetExtraEntry,
): FleetExtraEntry {
  const byType = ({ vehicleSettings }: FleetExtraEntry): Record<string, ExtraVehicleSetting | undefined> =>
    Object.fromEntries(vehicleSettings.map((setting) => [setting.vehicleTypeId, setting]));
  const settings = laidOver(byType(before), byType(edited), byType(stored));
  const vehicleSettings = Object.values(settings).filter((setting) => setting !== undefined);
  return {
    ...laidOver(before, edited, stored),
    linkedVehicleTypeIds: vehicleSettings.map(({ vehicleTypeId }) => vehicleTypeId),
    vehicleSettings,
  };
}
