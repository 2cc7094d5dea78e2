/*
 * Loads a fleet's extras and offers three ways to change them. Each change reads the stored extras
 * again, lets the rules in fleet-extra combine them with the user's edit, and only then writes the
 * result. The check for an unanswered change reads once more and looks whether the edit is already
 * stored. After a change has settled, the cached list is invalidated so that it is loaded anew.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { paymentsTransport, QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import { FleetPricingService } from "#sdk/gen/pricing/v1/pricing_pb";
import {
  changedVehicleSettings,
  type ExtraSettingChange,
  type ExtraVehicleSetting,
  type FleetExtraEntry,
  mergedOwnExtra,
  mergedVehicleSettings,
  toFleetExtraEntry,
  vehicleSettingOf,
} from "../rules/fleet-extra";

const pricing = createClient(FleetPricingService, paymentsTransport);

async function loadFleetExtras(organizationId: string, signal?: AbortSignal): Promise<FleetExtraEntry[]> {
  const { extras } = await pricing.getMyFleetExtras({ organizationId }, { signal });
  // An entry without its extra part comes back as null. The empty array in its place is flattened
  // away, so one such entry is dropped and the rest of the list still loads.
  return extras.flatMap((extra) => toFleetExtraEntry(extra) ?? []);
}

/**
 * Reverses the reading of prices: null becomes an unset field, and 1250 becomes the bigint 1250.
 * BigInt throws on a fraction, so prices have to be whole cents here.
 */
const toStoredSettings = (settings: readonly ExtraVehicleSetting[]) =>
  settings.map(({ priceOverrideCents, ...setting }) => ({
    ...setting,
    priceOverrideCents: priceOverrideCents === null ? undefined : BigInt(priceOverrideCents),
  }));

/** What can be booked with the fleet's transports, and how the fleet changes it. */
export function useFleetExtras(organizationId: string | null | undefined, enabled: boolean) {
  const queryClient = useQueryClient();
  // Each organization has its own cached list. A missing id and an empty one share the key with
  // null.
  const queryKey = ["fleet-extras", organizationId || null];
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => loadFleetExtras(organizationId ?? "", signal),
    enabled: enabled && Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  const onSettled = () => queryClient.invalidateQueries({ queryKey });

  /** A save replaces the whole list, so it has to be today's: a colleague may have changed another vehicle type. */
  async function loadFleetExtra(extraId: string): Promise<FleetExtraEntry> {
    const entry = (await loadFleetExtras(organizationId ?? "")).find(({ extra }) => extra.id === extraId);
    // Throwing here ends a change before it writes anything.
    if (!entry) throw new Error("The extra is no longer there.");
    return entry;
  }

  // The change holds only the edited fields. With enabled set to true and a stored price of 1500,
  // the type is saved as enabled at 1500, and the other linked types go along as they are stored
  // now.
  const saveVehicleSetting = useChange({
    async send({ extraId, vehicleTypeId, change }: SaveVehicleSetting) {
      const settings = changedVehicleSettings(await loadFleetExtra(extraId), vehicleTypeId, change);
      await pricing.replaceFleetExtraVehicleSettings({ extraId, settings: toStoredSettings(settings) });
    },
    // A change that is not found in the fresh state gives undefined, not false.
    ifUnanswered: async ({ extraId, vehicleTypeId, change }) =>
      shows(vehicleSettingOf(await loadFleetExtra(extraId), vehicleTypeId), change) || undefined,
    onSettled,
  });
  const setAvailability = useChange({
    // Both places are saved at once. A colleague may have switched the other one.
    async send({ extraId, change }: SwitchPlace) {
      // The change is spread last, so the switched place wins and the other keeps the value that
      // was just read.
      const { internalOrdersEnabled, bookingPagesEnabled } = { ...(await loadFleetExtra(extraId)), ...change };
      await pricing.setFleetExtraAvailability({ extraId, internalOrdersEnabled, bookingPagesEnabled });
    },
    ifUnanswered: async ({ extraId, change }) => shows(await loadFleetExtra(extraId), change) || undefined,
    onSettled,
  });
  // Takes the edited entry and the one that the edit started from. Comparing the two tells what
  // was touched, and only that replaces what is stored.
  const saveExtra = useChange({
    async send({ entry, before }: { entry: FleetExtraEntry; before: FleetExtraEntry }) {
      // For an extra that the fleet has not made itself, only the vehicle settings are written;
      // name, default price and booking places of the entry are not sent.
      if (!entry.fleetOwned) {
        const settings = mergedVehicleSettings(await loadFleetExtra(entry.extra.id), before, entry);
        await pricing.replaceFleetExtraVehicleSettings({
          extraId: entry.extra.id,
          settings: toStoredSettings(settings),
        });
        return;
      }
      // A missing extra is no error here, unlike in loadFleetExtra: a new one is not stored yet
      // and is sent just as it was entered.
      const stored = (await loadFleetExtras(organizationId ?? "")).find(({ extra }) => extra.id === entry.extra.id);
      const { vehicleSettings, ...own } = stored ? mergedOwnExtra(stored, before, entry) : entry;
      await pricing.saveFleetCustomExtra({
        extra: {
          extra: { ...own.extra, defaultPriceCents: BigInt(own.extra.defaultPriceCents) },
          fleetOwned: true,
          internalOrdersEnabled: own.internalOrdersEnabled,
          bookingPagesEnabled: own.bookingPagesEnabled,
          linkedVehicleTypeIds: own.linkedVehicleTypeIds,
          vehicleSettings: toStoredSettings(vehicleSettings),
        },
      });
    },
    // What has arrived changes nothing more.
    async ifUnanswered({ entry, before }) {
      const stored = await loadFleetExtra(entry.extra.id);
      // If a price was edited from 1000 to 1200 and 1200 is already stored, merging again gives
      // 1200 and equals the stored state. If 1000 is still stored, the merge differs from it.
      const merged = entry.fleetOwned
        ? mergedOwnExtra(stored, before, entry)
        : { vehicleSettings: mergedVehicleSettings(stored, before, entry) };
      return shows(stored, merged) || undefined;
    },
    onSettled,
  });
  return { query, saveVehicleSetting, setAvailability, saveExtra };
}

type SwitchPlace = {
  extraId: string;
  change: Partial<Pick<FleetExtraEntry, "internalOrdersEnabled" | "bookingPagesEnabled">>;
};
export type SaveVehicleSetting = { extraId: string; vehicleTypeId: string; change: ExtraSettingChange };
export type FleetExtras = ReturnType<typeof useFleetExtras>;
