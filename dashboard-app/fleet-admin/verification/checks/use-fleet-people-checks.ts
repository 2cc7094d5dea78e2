/*
 * Loads the identity checks of the active fleet and wraps the actions so that the fleet's
 * readiness is loaded again after each. An effect covers changes that arrive by loading alone,
 * such as a check finished on another device.
 */
import { useEffect, useRef } from "react";
import { useSession } from "#app/runtime";
import {
  captureWithVerificationSdk,
  type FleetPersonIdentity,
  getIdentityVerificationClient,
  useFleetIdentityVerifications,
} from "#app/verification/identity";
import { useActiveFleetOrganizationId, useInvalidateFleetMarketplaceReadiness } from "#app/verification/readiness";
import { useLocale } from "#ui/environment";

export type IdentityCheckEntry = FleetPersonIdentity;

/** The identity checks of the open fleet. How ready the fleet is follows them. */
export function useFleetPeopleChecks() {
  const organizationId = useActiveFleetOrganizationId();
  const { data: session } = useSession();
  const userId = session?.user.id;
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  // Without both an organization and a user there is no scope.
  const checks = useFleetIdentityVerifications({
    client: getIdentityVerificationClient(),
    scope: organizationId && userId ? { organizationId, userId } : undefined,
    locale: useLocale(),
    capture: captureWithVerificationSdk,
  });

  const { data } = checks;
  // Only the statuses are compared, the business first and then the people in order. A missing
  // entry becomes null in the JSON, so it keeps its place.
  const signature =
    data &&
    JSON.stringify([data.business, ...data.people.map(({ snapshot }) => snapshot)].map((entry) => entry?.state.status));
  const known = useRef(signature);
  useEffect(() => {
    // The first load has nothing to compare with and refreshes nothing; later a differing status
    // does.
    if (known.current && signature && known.current !== signature) refreshReadiness();
    known.current = signature;
  }, [signature, refreshReadiness]);

  return {
    ...checks,
    // Waits for readiness too, whereas sharing and sending hand back their answer at once.
    start: async (...input: Parameters<typeof checks.start>) => {
      await checks.start(...input);
      await refreshReadiness();
    },
    share: async (...input: Parameters<typeof checks.share>) => {
      const link = await checks.share(...input);
      refreshReadiness();
      return link;
    },
    sendLink: async (...input: Parameters<typeof checks.sendLink>) => {
      const sending = await checks.sendLink(...input);
      refreshReadiness();
      return sending;
    },
  };
}

export type FleetPeopleChecks = ReturnType<typeof useFleetPeopleChecks>;
