import { useQuery } from "@connectrpc/connect-query";
import { useMemo } from "react";
import {
  platformNow,
  QUERY_GC_TIMES,
  QUERY_STALE_TIMES,
  orderTransport as transport,
  useOnboardingStatus,
} from "#app/runtime";
import { fleetModuleEnabled } from "#app/session";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { type CapturedOrdersFilter, capturedOrdersRequest } from "../rules/claim-requests";

const { listCapturedMarketplaceOrders, getMarketplaceDispatchSettings } = OrderService.method;
const NO_ORDERS: Order[] = [];
const REFRESH_MS = 60_000;

/** Whether this is the fleet that is at work, and one that may take orders from the marketplace. */
function useTakesOrders(organizationId: string | null | undefined): boolean {
  const status = useOnboardingStatus().data;
  return (
    Boolean(organizationId) &&
    status?.activeOrganizationId === organizationId &&
    fleetModuleEnabled(status?.organizationEntitlements, "marketplace_dispatch")
  );
}

type CapturedOrdersOptions = CapturedOrdersFilter & { enabled?: boolean };

/** What the fleet has taken from the marketplace. */
export function useCapturedMarketplaceOrders(
  organizationId: string | null | undefined,
  { enabled: isWanted = true, includeAssigned = false, includeFinished = false }: CapturedOrdersOptions = {},
) {
  const enabled = useTakesOrders(organizationId) && isWanted;
  // The time only decides from which day on: the request stays the same for as long as the screen is open.
  const request = useMemo(
    () => capturedOrdersRequest({ includeAssigned, includeFinished }, platformNow()),
    [includeAssigned, includeFinished],
  );
  const query = useQuery(listCapturedMarketplaceOrders, request, {
    transport,
    enabled,
    staleTime: QUERY_STALE_TIMES.REALTIME,
    refetchOnMount: "always",
    refetchOnWindowFocus: "always",
    refetchOnReconnect: "always",
    refetchInterval: REFRESH_MS,
    meta: { silent: true },
  });
  return { ...query, enabled, orders: (enabled && query.data?.orders) || NO_ORDERS };
}

/** How the fleet may take orders: before their driver is known, or only together with him. */
export function useMarketplaceDispatchSettings({ enabled = true }: { enabled?: boolean } = {}) {
  const status = useOnboardingStatus().data;
  const organizationId = status?.activeOrganizationId;
  const active = status?.organizations.find(({ id }) => id === organizationId);
  const takesOrders = useTakesOrders(organizationId);
  return useQuery(
    getMarketplaceDispatchSettings,
    {},
    {
      transport,
      enabled: enabled && takesOrders && active?.type === "fleet",
      staleTime: QUERY_STALE_TIMES.STATIC,
      gcTime: QUERY_GC_TIMES.STATIC,
      meta: { silent: true },
    },
  );
}
