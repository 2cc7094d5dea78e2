/*
 * Answers which outside carriers have driven a wanted way before, from the caller's own past
 * orders. It keeps the orders that went to an external assignee and whose two ends lie near the
 * wanted ones, gathers them per assignee, and reduces each group to its latest contact, a trip
 * count and the time of its latest order.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import type { GeoPoint } from "#sdk/gen/common/v1/types_pb";
import type { Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { routeLength } from "../geo/route-length";
import { callerWith } from "../rpc/caller-context";

const SAME_PLACE_METERS = 30_000;

/** Who has driven a way for the fleet before, the latest first. */
export const laneSubcontractorMethods = ({
  store,
}: Backend): Pick<ServiceImpl<typeof OrderService>, "listLaneSubcontractors"> => ({
  listLaneSubcontractors: ({ pickup, dropoff, excludeOrderId }, context) => {
    const caller = callerWith(context, "fleetControl");
    // An unknown place on either side counts as not near, so a request without pickup or dropoff
    // gives an empty list.
    const isNear = (wanted: GeoPoint | undefined, place: Order["pickup"]) =>
      wanted !== undefined && place !== undefined && routeLength([wanted, place]).distanceMeters < SAME_PLACE_METERS;
    const driven = new Map<string, Order[]>();
    for (const order of store.orders.list(caller.organizationId)) {
      const assignee = order.assignment?.externalAssignee;
      if (!assignee || order.id === excludeOrderId) continue;
      if (!isNear(pickup, order.pickup) || !isNear(dropoff, order.dropoff)) continue;
      // The first key that isn't empty decides, so a change of name doesn't split an assignee that
      // has a directory account.
      const key = assignee.crmAccountId || assignee.email || assignee.name;
      driven.set(key, [...(driven.get(key) ?? []), order]);
    }
    const ageOf = ({ updatedAt }: Order) => (updatedAt ? timestampDate(updatedAt).getTime() : 0);
    const subcontractors = [...driven.values()].map((orders) => {
      const [last] = orders.sort((a, b) => ageOf(b) - ageOf(a));
      return { contact: last?.assignment?.externalAssignee, trips: orders.length, lastTripAt: last?.updatedAt };
    });
    return { subcontractors };
  },
});
