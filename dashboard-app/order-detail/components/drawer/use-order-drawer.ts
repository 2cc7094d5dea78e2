import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { useQueryClient } from "@tanstack/react-query";
import {
  applyStreamOverlay,
  assignedVehicleSummary,
  hasOrderChanged,
  invalidateOrderQueries,
  isFollowedByDispatch,
  type LiveOrder,
  scheduleOrderMutationSync,
  useOrderDetail,
  useOrderDispatchStatus,
  useOrderStream,
  useOrderTracking,
  useRichOrder,
} from "#app/orders";
import { hasFailedToLoad, isGone } from "#app/runtime/queries";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type OrderViewer, policyFor } from "../use-order-viewer";

/** All that the drawer knows of its order, as it changes. */
export function useOrderDrawer(orderId: string, viewer: OrderViewer) {
  const queryClient = useQueryClient();
  const query = useOrderDetail(orderId);
  // An order that was given to somebody else is not followed any more.
  const isLost = isGone(query.error);
  const read = isLost ? undefined : query.data?.order;
  const { organizationId } = viewer;

  const { events } = useOrderStream([read && orderId], {
    organizationId,
    orderOrganizationIds: { [orderId]: read?.organizationId },
    onListening: () => invalidateOrderQueries(queryClient, [orderId]),
    onEvent(latest, previous) {
      // The driver moves every few seconds; everything else changes more than the event says.
      if (previous ? hasOrderChanged(previous, latest) : isNewerThan(latest, read)) {
        scheduleOrderMutationSync({ queryClient, orderId });
      }
    },
  });
  const live = events[orderId];

  const policy = read && policyFor(read, viewer);
  const isInternal = isFollowedByDispatch(read, organizationId);
  const isDispatcher = policy?.kind === "fleet-dispatcher";
  const seesDispatch = isInternal && isDispatcher;
  const rich = useRichOrder(read, organizationId, isDispatcher, seesDispatch);
  const { data: dispatchStatus } = useOrderDispatchStatus(orderId, organizationId, seesDispatch);
  // A query that is switched off still hands out what dispatchers have read before.
  const dispatch = seesDispatch ? dispatchStatus : undefined;
  const { data: tracking } = useOrderTracking(orderId, read !== undefined);

  const order = rich && applyStreamOverlay(rich, live);
  const ops = dispatch?.internalOrder;
  const assigned = order?.assignment && (ops?.assignedDriver ?? tracking?.driver);
  const seenAt = live?.driverLocationUpdatedAt;
  const driver = assigned && seenAt ? { ...assigned, lastSeenAt: timestampFromDate(new Date(seenAt)) } : assigned;
  return {
    order,
    policy,
    ops,
    activity: dispatch?.events,
    tracking,
    live,
    driver,
    vehicle: order ? assignedVehicleSummary(order, ops?.assignedVehicle, driver) : null,
    isInternal,
    isLost,
    wasShown: query.data !== undefined,
    hasFailed: isLost || hasFailedToLoad(query),
    refetch: query.refetch,
    reload: () => invalidateOrderQueries(queryClient, [orderId]),
  };
}

/** The first report tells of a change only by its time: a colleague's may not show in anything that it says. */
function isNewerThan({ status, updatedAt }: LiveOrder, read: Order | undefined): boolean {
  const readAt = read?.updatedAt ? timestampMs(read.updatedAt) : 0;
  return status !== read?.status || Date.parse(updatedAt ?? "") > readAt;
}
