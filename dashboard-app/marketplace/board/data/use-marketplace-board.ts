/*
 * Collects what the marketplace board shows for the active organization: available and captured
 * orders, drivers, the map centre and the acceptance settings. The two order lists, the settings
 * and the clock are merged by `orderBoardColumn` into one board of columns. Realtime messages
 * refresh the lists, and `readings` tells for each column whether its source has been read.
 */
import { useMemo } from "react";
import { useLiveFleetDrivers } from "#app/dispatch/board/components";
import {
  useAvailableOrders,
  useAvailableOrdersRealtime,
  useCapturedMarketplaceOrders,
  useMarketplaceDispatchSettings,
} from "#app/marketplace/orders";
import { type OrderBoard, orderBoardColumn } from "#app/orders/carriers";
import { useNow, useOnboardingStatus, useOrganizationMapCenter } from "#app/runtime";
import { readTogether } from "#app/runtime/reading";
import { buildDispatchQueueTopic } from "#sdk/gateway";

/** What a fleet can take from the marketplace, and what it has taken, as it stands now. */
export function useMarketplaceBoard() {
  const organizationId = useOnboardingStatus().data?.activeOrganizationId ?? "";
  const available = useAvailableOrders(organizationId);
  const captured = useCapturedMarketplaceOrders(organizationId);
  const { data: dispatchSettings } = useMarketplaceDispatchSettings();
  const drivers = useLiveFleetDrivers(organizationId);
  const { data: mapCenter } = useOrganizationMapCenter(organizationId);
  const nowMs = useNow();

  useAvailableOrdersRealtime({
    enabled: organizationId !== "",
    queryKey: available.queryKey,
    // Both lists are read again because both feed the one board; refreshing a single list could
    // leave an order in its old column.
    refetch: (told) => Promise.all([available.refresh(told), captured.refetch()]),
    topics: [buildDispatchQueueTopic(organizationId)],
  });

  const { richOrders } = available;
  const { orders: capturedOrders } = captured;
  const acceptanceSettings = dispatchSettings?.settings;
  // The clock is a dependency, so the columns are worked out again as time passes even if no order
  // changes. Without settings the key is left out altogether rather than passed as undefined.
  const board = useMemo(
    (): OrderBoard =>
      orderBoardColumn({
        nowMs,
        vehicleTypes: [],
        richOrders,
        capturedOrders,
        viewerOrganizationId: organizationId,
        ...(acceptanceSettings && { acceptanceSettings }),
      }),
    [nowMs, richOrders, capturedOrders, organizationId, acceptanceSettings],
  );
  // Available and placed share this reading, so they become ready or fail together. Captured
  // orders have their own, which gets false in place of the query while that query is not enabled.
  const open = readTogether({ available });
  return {
    organizationId,
    board,
    drivers,
    mapCenter,
    /** What each group is made of. */
    readings: { available: open, placed: open, captured: readTogether({ captured: captured.enabled && captured }) },
  };
}
export type MarketplaceBoard = ReturnType<typeof useMarketplaceBoard>;
