/*
 * Gathers what is already known of a fleet from its organization, the signed-in user and its
 * vehicles, and shapes it into a partial company form. The result stays undefined until these
 * sources have settled, because the editor takes the prefill once, when editing starts, and would
 * miss anything that came later.
 */
import { useMemo } from "react";
import { parseFleetProfile } from "#app/fleet/settings";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import { readMetadataAddress, useActiveOrganization, useSession } from "#app/runtime";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { guessHeavyVehicles } from "../rules/business-profile";
import { legalFormOfName } from "../rules/legal-forms";
import type { BusinessProfilePrefill } from "./use-business-profile-editor";

type PrefillOptions = { organizationId: string; enabled: boolean; askVehicles: boolean };

/** What the fleet has told elsewhere, so that nobody types it twice. Nothing until all of it is known. */
export function useBusinessProfilePrefill({ organizationId, enabled, askVehicles }: PrefillOptions) {
  const { data: organization, isPending } = useActiveOrganization();
  const { data: session } = useSession();
  const types = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL, enabled });
  const { vehicles, ...vehicleList } = useAllFleetVehicles(organizationId, enabled);
  // The vehicles count as known when the last page is in. An error counts as well, since waiting
  // for pages that do not come would hold up the form.
  const isFleetKnown = !vehicleList.isLoading && (!vehicleList.hasNextPage || vehicleList.isError);
  const isReady = enabled && !isPending && !types.isLoading && isFleetKnown;
  const { data: knownTypes } = types;
  const user = session?.user;

  return useMemo((): BusinessProfilePrefill | undefined => {
    if (!isReady) return undefined;
    // The active organization may differ from the one asked for; its name, address and vehicle
    // types are then left out.
    const own = organization?.id === organizationId ? organization : null;
    const { street, country, postalCode, city } = readMetadataAddress(own?.metadata);
    const typeIds = [
      ...(parseFleetProfile(own?.metadata)?.vehicleTypes ?? []),
      ...vehicles.map(({ vehicleTypeId }) => vehicleTypeId),
    ];
    const known: BusinessProfilePrefill = {
      legalName: own?.name,
      legalForm: legalFormOfName(own?.name ?? ""),
      line1: street,
      postalCode,
      city,
      countryCode: country,
      contactEmail: user?.email,
      contactPhone: user?.phoneNumberVerified ? (user.phoneNumber ?? "") : "",
    };
    // Empty values are removed because the editor lays the prefill over the stored profile, where
    // they would wipe out what is there. The guess on vehicles is added after this filter, as
    // false is a real answer that the filter would drop.
    const given = Object.fromEntries(Object.entries(known).filter(([, value]) => value));
    const heavyVehicles = guessHeavyVehicles((knownTypes ?? []).filter(({ id }) => typeIds.includes(id)));
    return { ...given, ...(askVehicles && { heavyVehicles }) };
  }, [isReady, organization, organizationId, vehicles, knownTypes, user, askVehicles]);
}
