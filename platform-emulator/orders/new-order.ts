/*
 * Turns a requested route into a complete Order message without filing it: the store is only read
 * here, so a refusal leaves nothing to undo. The request names its stops by position, because they
 * have no ids until the order has one. draftOrder therefore checks the places and the vehicle
 * type, derives the waypoints, and then swaps positions for waypoint ids through one shared
 * lookup. The id helpers take that lookup as an argument, so they also serve waypoints from
 * elsewhere.
 */
import { randomUUID } from "node:crypto";
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import {
  type Order,
  type OrderCrmContext,
  OrderCrmContextSchema,
  OrderPartyRole,
  type OrderPartySchema,
  OrderPartySource,
  OrderSchema,
  type OrderStopCrmContext,
  OrderStopCrmContextSchema,
  type OrderWaypointDetails,
  OrderWaypointDetailsSchema,
  type ShipmentDetails,
  ShipmentDetailsSchema,
  type StopDependencyInput,
  type WaypointTimeWindowInput,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { invalid, refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { orderPlaces, routeWaypoints } from "./order-route";

type RouteInput = Pick<Order, "pickup" | "stops" | "dropoff" | "vehicleTypeId"> & {
  waypointTimeWindows: WaypointTimeWindowInput[];
  waypointDetails: OrderWaypointDetails[];
  stopDependencies: StopDependencyInput[];
  shipmentDetails?: ShipmentDetails;
  crmContext?: OrderCrmContext;
};

/** What every new order has, whoever places it: a route with ids for its stops, and goods with ids for their lines. */
export function draftOrder({ store, clock }: Backend, input: RouteInput, id = randomUUID()): Order {
  const places = orderPlaces(input);
  // A position counts as missing when both coordinates are 0, which is what an unset protobuf
  // number reads as. Latitude 0 with longitude 6.9 passes, since only one of them is 0.
  if (!input.pickup || !input.dropoff || places.some(({ latitude, longitude }) => !latitude && !longitude)) {
    throw invalid("every stop needs a position");
  }
  if (!store.vehicleTypes.get(input.vehicleTypeId)) {
    throw refusal(Code.FailedPrecondition, "VEHICLE_TYPE_NOT_OFFERED", "this vehicle type is not offered");
  }
  const waypoints = routeWaypoints(id, input.stops.length);
  // Positions run from 0 to the last waypoint. With -1, or one past the end, the lookup finds
  // nothing and the whole draft is refused, so no dependency or time window can point at a stop
  // that isn't there.
  const waypointAt = (index: number) => {
    const waypoint = waypoints[index];
    if (!waypoint) throw invalid(`there is no stop ${index}`);
    return waypoint;
  };

  return create(OrderSchema, {
    id,
    // A driver may be put on it before it is filed, and histories begin with the order.
    createdAt: timestampFromDate(clock.now()),
    vehicleTypeId: input.vehicleTypeId,
    pickup: input.pickup,
    stops: input.stops,
    dropoff: input.dropoff,
    routeWaypoints: waypoints,
    stopDependencies: input.stopDependencies.map((dependency) => ({
      beforeWaypointId: waypointAt(dependency.beforeWaypointIndex).waypointId,
      afterWaypointId: waypointAt(dependency.afterWaypointIndex).waypointId,
    })),
    waypointDetails: withWaypointIds(input.waypointDetails, waypointAt),
    waypointTimeWindows: input.waypointTimeWindows.map(({ waypointIndex, timeWindow, windowType }) => ({
      waypoint: waypointAt(waypointIndex),
      timeWindow,
      windowType,
    })),
    shipmentDetails: completeGoods(store, input.shipmentDetails, id),
    crmContext:
      input.crmContext &&
      create(OrderCrmContextSchema, {
        ...fieldsOf(input.crmContext),
        stopContexts: withStopIds(input.crmContext.stopContexts, waypointAt),
      }),
  });
}

/**
 * The id is written after the spread, so one sent by the client gives way to the one that belongs
 * to waypointIndex.
 */
export const withWaypointIds = (
  details: readonly OrderWaypointDetails[],
  waypointAt: (index: number) => { waypointId: string },
) =>
  details.map((entry) =>
    create(OrderWaypointDetailsSchema, { ...fieldsOf(entry), waypointId: waypointAt(entry.waypointIndex).waypointId }),
  );

/** Whom the stops belong to, each by the id of its stop. */
export const withStopIds = (
  contexts: readonly OrderStopCrmContext[],
  waypointAt: (index: number) => { waypointId: string } | undefined,
) =>
  contexts.map((context) =>
    create(OrderStopCrmContextSchema, {
      ...fieldsOf(context),
      waypointId: waypointAt(context.waypointIndex)?.waypointId,
    }),
  );

/** Goods lines keep the ids that they have, and get the names of their categories. */
export function completeGoods(
  { itemCatalogs }: Backend["store"],
  details: ShipmentDetails | undefined,
  orderId: string,
): ShipmentDetails | undefined {
  if (!details) return undefined;
  // Without a platform catalog the list is empty, and each line keeps its category as it was sent.
  const categories = itemCatalogs.get("platform")?.goodsCategories ?? [];
  return create(ShipmentDetailsSchema, {
    ...fieldsOf(details),
    lines: details.lines.map((line, index) => {
      // An unknown key ends in the empty object, which leaves key undefined, so the sent category
      // stays. Missing line ids count by position, not by gap: in order o1, a second line without
      // an id becomes o1-line-2 even if the first brought its own.
      const { key, nameDe, nameEn } = categories.find((category) => category.key === line.category?.key) ?? {};
      return {
        ...fieldsOf(line),
        lineId: line.lineId || `${orderId}-line-${index + 1}`,
        category: key ? { key, nameDe, nameEn } : line.category,
      };
    }),
  });
}

/** The caller and his organization as those who ordered. */
export function bookingParties(caller: Caller): MessageInitShape<typeof OrderPartySchema>[] {
  // The two entries are read apart: isBookedBy looks for the CUSTOMER_ORG one, and orderFor drops
  // those with a userId for carriers who could take the order but don't have it yet.
  const organization = {
    organizationId: caller.organizationId,
    organizationName: caller.organizationName,
    organizationType: caller.organizationType,
  };
  const source = OrderPartySource.ORDER_CREATE;
  return [
    { role: OrderPartyRole.CUSTOMER_ORG, source, ...organization, displayName: caller.organizationName },
    { role: OrderPartyRole.CUSTOMER_USER, source, ...organization, userId: caller.userId, displayName: caller.name },
  ];
}
