/*
 * Reads gateway events about an order into a `LiveOrder` and tells whether two of them say the
 * same. An event's message arrives as JSON or as base64 of protobuf bytes; both become plain JSON,
 * get camel-case names and pass one schema. Status texts and numbers are then reduced to known
 * keys and mapped back to enum values. An event that cannot be decoded or breaks the schema gives
 * undefined as a whole, while an unknown status or stage becomes UNSPECIFIED.
 */
import { fromBinary, toJson } from "@bufbuild/protobuf";
import { base64Decode } from "@bufbuild/protobuf/wire";
import * as z from "zod/mini";
import { isRecord } from "#app/runtime";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderLiveUpdateSchema, OrderTrackingStage } from "#sdk/gen/orders/v1/order_pb";
import { type OrderStatusKey, orderStatusKey, type TrackingStageKey, trackingStageKey } from "./order-status";
import { normalizeOrderSequence } from "./order-stream-cursor";
import { normalizePaymentStatus, type PaymentStatusKey } from "./payment-method";

/** An order as the gateway last reported it. */
export type LiveOrder = {
  orderId: string;
  /** The state of the order itself; it stays while only the driver moves. */
  revision?: string | undefined;
  /**
   * UNSPECIFIED means that the event told no status we know, not that the order has none.
   */
  status: OrderStatus;
  trackingStage: OrderTrackingStage;
  sequence?: bigint;
  etaMinutes: number | null;
  /**
   * Null also stands for a reported distance of 0.
   */
  distanceMeters: number | null;
  routePolyline: string | null;
  updatedAt: string | null;
  driverLocation?: { latitude: number; longitude: number };
  /**
   * The time of the position if it was sent, else the time of the event; null without a position.
   */
  driverLocationUpdatedAt: string | null;
  driverHeadingDegrees: number | null;
  driverSpeedMetersPerSecond: number | null;
  payment: { status: PaymentStatus };
};

/**
 * The way back from a key to the enum: names and numbers from different services are first brought
 * to one key, so equal states end as equal values. `Record` demands an entry for each key.
 */
const statuses: Record<OrderStatusKey, OrderStatus> = {
  pending: OrderStatus.PENDING,
  accepted: OrderStatus.ACCEPTED,
  in_transit: OrderStatus.IN_TRANSIT,
  completed: OrderStatus.COMPLETED,
  cancelled: OrderStatus.CANCELLED,
};

const stages: Record<TrackingStageKey, OrderTrackingStage> = {
  finding_driver: OrderTrackingStage.FINDING_DRIVER,
  driver_assigned: OrderTrackingStage.DRIVER_ASSIGNED,
  driver_en_route_to_pickup: OrderTrackingStage.DRIVER_EN_ROUTE_TO_PICKUP,
  at_pickup: OrderTrackingStage.AT_PICKUP,
  en_route: OrderTrackingStage.EN_ROUTE,
  at_waypoint: OrderTrackingStage.AT_WAYPOINT,
  delivered: OrderTrackingStage.DELIVERED,
  cancelled: OrderTrackingStage.CANCELLED,
};

const paymentStatuses: Record<PaymentStatusKey, PaymentStatus> = {
  unknown: PaymentStatus.UNSPECIFIED,
  pending: PaymentStatus.PENDING,
  requiresAction: PaymentStatus.REQUIRES_ACTION,
  succeeded: PaymentStatus.SUCCEEDED,
  failed: PaymentStatus.FAILED,
  cancelled: PaymentStatus.CANCELLED,
};

const number = z.number();
/**
 * Part of the event schema, so one negative amount makes the whole event unreadable.
 */
const amount = z.number().check(z.minimum(0));
const count = z.int().check(z.minimum(0));
const enumValue = z.nullable(z.union([z.string(), z.number()]));
/**
 * JSON cannot carry 64-bit integers exactly as numbers, and protobuf's JSON form writes them as
 * strings; hence the three types.
 */
const wholeNumber = z.union([z.number(), z.bigint(), z.string()]);

const optional = {
  text: z.optional(z.string()),
  number: z.optional(number),
  amount: z.optional(amount),
  count: z.optional(count),
  enumValue: z.optional(enumValue),
  wholeNumber: z.optional(wholeNumber),
};

export const gatewayTimestampLikeSchema = z.union([
  z.string(),
  z.looseObject({ seconds: optional.wholeNumber, nanos: optional.wholeNumber }),
]);

const timestamp = z.optional(gatewayTimestampLikeSchema);

const waypoint = z.optional(
  z.looseObject({
    kind: z.optional(z.union([z.string(), z.number()])),
    index: count,
    waypointId: optional.text,
  }),
);

/** Services write names in either spelling. */
const inOurSpelling = <Schema extends z.ZodMiniType>(schema: Schema) => z.pipe(z.transform(camelCaseKeys), schema);

/** How far a route has been driven, in events. */
export const orderRouteProgressPayloadSchema = inOurSpelling(
  z.looseObject({
    totalWaypoints: optional.count,
    nextWaypoint: waypoint,
    lastCompletedWaypoint: waypoint,
    lastArrivedWaypoint: waypoint,
    updatedAt: timestamp,
    arrivedAt: timestamp,
    currentWaitingWindow: z.optional(
      z.looseObject({ waypoint, arrivedAt: timestamp, freeUntil: timestamp, freeMinutes: optional.count }),
    ),
    waypoints: z.optional(z.array(z.unknown())),
  }),
);

/**
 * Used for a missing id and for a blank one, which is empty after `trim`.
 */
const missingOrderId = "order realtime payload requires order id";

/** What an event says about an order. */
export const orderRealtimePayloadSchema = inOurSpelling(
  z.looseObject({
    orderId: z.string(missingOrderId).check(z.trim(), z.minLength(1, missingOrderId)),
    orderRevision: optional.text,
    status: optional.enumValue,
    driverLocation: z.optional(z.looseObject({ latitude: number, longitude: number, address: optional.text })),
    estimatedArrival: optional.text,
    eta: optional.text,
    etaMinutes: optional.amount,
    etaSeconds: optional.amount,
    distanceMeters: optional.amount,
    routePolyline: optional.text,
    paymentStatus: optional.enumValue,
    trackingStage: optional.enumValue,
    routeProgress: z.optional(orderRouteProgressPayloadSchema),
    updatedAt: timestamp,
    driverLocationRecordedAt: timestamp,
    driverLocationReceivedAt: timestamp,
    driverHeadingDegrees: optional.number,
    driverSpeedMetersPerSecond: optional.number,
    sequence: z.optional(z.union([amount, z.bigint(), z.string()])),
  }),
);

/**
 * Goes down through arrays and nested objects, since the inner messages may be spelled with
 * underscores too: "driver_location" becomes "driverLocation". Other values pass unchanged.
 */
function camelCaseKeys(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(camelCaseKeys);
  if (!isRecord(value)) return value;
  const entries = Object.entries(value).map(([key, entry]) => [
    key.replace(/_([a-z])/g, (_match, letter: string) => letter.toUpperCase()),
    camelCaseKeys(entry),
  ]);
  // A name in our own spelling wins over its twin.
  return { ...Object.fromEntries(entries), ...Object.fromEntries(entries.filter(([key]) => String(key) in value)) };
}

/** The text of a moment, however it was sent. */
function toIso(value: z.output<typeof gatewayTimestampLikeSchema> | undefined): string | null {
  // Text is handed on as it came, without a check that it is a date; empty text counts as no time.
  if (value === undefined || typeof value === "string") return value || null;
  // `Number` accepts the bigint and string forms as well. Nanoseconds are divided down to
  // milliseconds: 1 s and 500,000,000 ns give 1500 ms.
  const date = new Date(Number(value.seconds ?? 0) * 1000 + Number(value.nanos ?? 0) / 1e6);
  // `toISOString` throws on an invalid date, so this test has to come first.
  return Number.isNaN(date.getTime()) ? null : date.toISOString();
}

/** The message inside an event: as JSON, or as the bytes of an `OrderLiveUpdate`. */
function readMessage(payload: unknown): unknown {
  if (!isRecord(payload)) return undefined;
  // Without `data_base64` the field `data` takes its place, so text in `data` is decoded as bytes
  // as well. If neither gives text, `data` is returned as the JSON message.
  const { data, data_base64: encoded = data } = payload;
  if (typeof encoded !== "string") return data;
  if (!encoded.trim()) return undefined;
  try {
    const message = fromBinary(OrderLiveUpdateSchema, base64Decode(encoded.trim()));
    // Of no use here, and its JSON leaves out the index of the pickup.
    return toJson(OrderLiveUpdateSchema, { ...message, routeProgress: undefined });
  } catch {
    // Broken base64 or bytes make the decoder throw. Undefined then fails the schema in
    // `parseOrderGatewayEvent`, so one bad event does not interrupt the caller.
    return undefined;
  }
}

/** What an event of an order's topic says, or nothing when it cannot be read. */
export function parseOrderGatewayEvent(payload: unknown): LiveOrder | undefined {
  const parsed = orderRealtimePayloadSchema.safeParse(readMessage(payload));
  if (!parsed.success) return undefined;
  const event = parsed.data;
  // The default of 0 lets a missing distance take the same way to null as a reported 0.
  const { driverLocation: location, distanceMeters = 0, etaSeconds } = event;
  const status = orderStatusKey(event.status);
  const stage = trackingStageKey(event.trackingStage);
  const updatedAt = toIso(event.updatedAt);
  // `etaMinutes` wins even when it is 0; otherwise seconds are rounded up, so 61 s become 2
  // minutes. Heading and speed describe the driver's position and are dropped when the event has
  // none.
  return {
    orderId: event.orderId,
    revision: event.orderRevision || undefined,
    status: event.status && status ? statuses[status] : OrderStatus.UNSPECIFIED,
    trackingStage: stage ? stages[stage] : OrderTrackingStage.UNSPECIFIED,
    sequence: normalizeOrderSequence(event.sequence),
    etaMinutes: event.etaMinutes ?? (etaSeconds === undefined ? null : Math.ceil(etaSeconds / 60)),
    distanceMeters: distanceMeters > 0 ? distanceMeters : null,
    routePolyline: event.routePolyline?.trim() || null,
    updatedAt,
    driverLocation: location && { latitude: location.latitude, longitude: location.longitude },
    driverLocationUpdatedAt: location ? (toIso(event.driverLocationRecordedAt) ?? updatedAt) : null,
    driverHeadingDegrees: (location && event.driverHeadingDegrees) ?? null,
    driverSpeedMetersPerSecond: (location && event.driverSpeedMetersPerSecond) ?? null,
    payment: { status: paymentStatuses[normalizePaymentStatus(event.paymentStatus)] },
  };
}

/**
 * These hold plain values that `===` can compare; position and payment are objects and need their
 * own comparison. A change in the sequence, revision, speed or position time alone does not make
 * two reports differ. Nor is `orderId` looked at, so callers have to pass reports about the same
 * order.
 */
const COMPARED = [
  "status",
  "trackingStage",
  "etaMinutes",
  "distanceMeters",
  "routePolyline",
  "updatedAt",
  "driverHeadingDegrees",
] as const satisfies (keyof LiveOrder)[];

/** Whether two reports say the same; one without a position does not contradict the other. */
export function isSameLiveOrder(one: LiveOrder, other: LiveOrder): boolean {
  const [here, there] = [one.driverLocation, other.driverLocation];
  // A missing position matches any other, so a report without one can equal two reports that
  // differ from each other in place.
  const isSamePlace = !here || !there || (here.latitude === there.latitude && here.longitude === there.longitude);
  return isSamePlace && one.payment.status === other.payment.status && COMPARED.every((key) => one[key] === other[key]);
}
