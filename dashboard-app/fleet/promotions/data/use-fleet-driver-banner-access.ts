/*
 * Finds the vehicles for which the signed-in fleet driver may send a photo, by joining the fleet's
 * vehicles assigned to him with the applications that accept photos. Both queries wait until the
 * active organization is known to be a fleet and to match the session.
 */
import { useMemo } from "react";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import { useActiveOrganization, useSession } from "#app/runtime";
import { PromotionVehicleKind } from "#sdk/gen/promotions/v1/promotions_pb";
import { canDriverSubmitBannerProof, vehiclesAssignedToMember } from "../rules/banner-program";
import { BANNER_PROGRAM_KEY } from "../rules/constants";
import { NO_APPLICATIONS, useMyBannerApplications } from "./use-promotions-driver";

/** For which of the fleet's vehicles its signed-in driver may send the monthly photo. */
export function useFleetDriverBannerAccess(enabled = true) {
  const { data: session } = useSession();
  const { data: active, isPending } = useActiveOrganization();
  // The organization and the session come from separate hooks and may disagree for a moment during
  // a switch; until they match, nothing is asked.
  const isOpen = active?.type === "fleet" && active.id === session?.session.activeOrganizationId;
  const fleet = isOpen ? active : undefined;
  const isAsked = enabled && fleet !== undefined;
  const userId = session?.user.id;
  const memberId = fleet?.members?.find((member) => member.userId === userId)?.id;

  const applications = useMyBannerApplications(BANNER_PROGRAM_KEY, isAsked);
  const fleetVehicles = useAllFleetVehicles(fleet?.id, isAsked);
  const { isError, isFetchNextPageError, hasNextPage } = fleetVehicles;
  const hasFailed = isError || isFetchNextPageError;
  // Further pages count as loading, so a driver is not turned away while his vehicle may still be
  // on a later page. A failed page ends the wait.
  const isLoading =
    isPending || (isAsked && (applications.isLoading || fleetVehicles.isLoading || (hasNextPage && !hasFailed)));

  // The shared empty list keeps its identity between renders, so the memo below is not recomputed
  // for nothing.
  const held = applications.data?.applications ?? NO_APPLICATIONS;
  const { vehicles: all } = fleetVehicles;
  const vehicles = useMemo(() => {
    // Vehicles name their driver by his membership, or by himself.
    const own = [memberId, userId].flatMap((id) => vehiclesAssignedToMember(all, id));
    // One accepting application is enough, even if the same vehicle has others that do not accept
    // photos.
    return own.filter(({ id }) =>
      held.some(
        (application) =>
          application.vehicle?.kind === PromotionVehicleKind.FLEET &&
          application.vehicle.vehicleId === id &&
          canDriverSubmitBannerProof(application, enabled),
      ),
    );
  }, [all, held, memberId, userId, enabled]);

  // Vehicles can already be listed while loading goes on or after a failure, so callers must go by
  // `canSubmit` and not by the length of the list.
  return {
    canSubmit: isAsked && !isLoading && !applications.isError && !hasFailed && vehicles.length > 0,
    isLoading,
    vehicles,
  };
}
