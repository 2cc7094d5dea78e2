import { useOnboardingStatus } from "#app/runtime";

/** The id of the workspace that is open, if it is a fleet. */
export function useActiveFleetOrganizationId(): string | null {
  const { data } = useOnboardingStatus();
  const active = data?.organizations.find(({ id }) => id === data.activeOrganizationId);
  return active?.type === "fleet" ? active.id : null;
}
