import { useOnboardingStatus } from "#app/runtime";

export type InternalOrdersAvailability = "loading" | "unavailable" | "enabled" | "disabled";

/** Whether the organization's plan covers orders of its own, on which the schedule is built. */
export function useInternalOrdersAvailability(): { status: InternalOrdersAvailability; retry: () => void } {
  const { data, isPending, isError, refetch } = useOnboardingStatus();
  const entitlement = data?.organizationEntitlements?.find(({ module }) => module === "internal_orders");
  const known = isError || !entitlement ? "unavailable" : entitlement.enabled ? "enabled" : "disabled";
  return { status: isPending ? "loading" : known, retry: () => refetch() };
}
