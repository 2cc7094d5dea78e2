/*
 * Reads from the onboarding status whether invoicing is on for the active organization, and
 * switches it by rewriting that organization's metadata. The switch fetches the status, changes
 * the one profile in it and writes everything back, then refreshes the shared status. If the
 * answer is lost, a new status tells whether the setting already has the wanted value.
 */
import {
  authClient,
  fetchOnboardingStatus,
  platformDate,
  useOnboardingStatus,
  useRefreshOnboardingStatus,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  type FleetInvoicingAccess,
  findActiveOrganization,
  fleetInvoicingAccess,
  withFleetInvoicingProfile,
} from "../rules/fleet-invoicing-access";

/**
 * `setEnabled` rejects when the switch fails, so its callers must handle that.
 */
export type FleetInvoicing = FleetInvoicingAccess & {
  isLoading: boolean;
  isUpdating: boolean;
  setEnabled: (isOn: boolean) => Promise<unknown>;
};

/** Whether the fleet writes its invoices here, and the switch for it. */
export function useFleetInvoicing(): FleetInvoicing {
  const { data: status, isPending } = useOnboardingStatus();
  const refresh = useRefreshOnboardingStatus();
  const { mutateAsync, isPending: isUpdating } = useChange({
    send: async (isOn: boolean) => {
      // The metadata is written as a whole, so what others have changed meanwhile must be in it.
      const organization = findActiveOrganization(await fetchOnboardingStatus());
      // Without an active organization, or with one of another type, nothing is written.
      if (organization?.type !== "fleet") throw new Error("No active fleet organization");
      const metadata = withFleetInvoicingProfile(organization.metadata, isOn, platformDate().toISOString());
      const { error } = await authClient.organization.update({ organizationId: organization.id, data: { metadata } });
      // The client reports a failure in its result, which must be thrown for the change to count
      // as failed.
      if (error) throw new Error(error.message || "Failed to update invoicing");
    },
    ifUnanswered: async (isOn) => {
      // This compares the value only, so a switch that somebody else has set the same way also
      // counts as done.
      const now = await fetchOnboardingStatus();
      return fleetInvoicingAccess(now).enabled === isOn ? now : undefined;
    },
    onSuccess: refresh,
  });
  return { ...fleetInvoicingAccess(status), isLoading: isPending, isUpdating, setEnabled: mutateAsync };
}
