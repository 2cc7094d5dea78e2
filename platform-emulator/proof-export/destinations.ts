/*
 * Keeps each organization's proof-of-delivery destinations and its list of proofs in the shared
 * map `store.values`, under two separate key prefixes. A new proof enters through `exportProof`,
 * which builds the event, puts it in front of the organization's list and passes it to `sendProof`
 * for each destination that is active and has an enabled subscription. Until that first write the
 * list is worked out from completed orders, so that deliveries from before can be sent again as
 * well.
 */
import { randomUUID } from "node:crypto";
import type { JsonObject } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Backend } from "../backend";
import { carrierOf } from "../consignments/notes";

export const POD_EVENT = "order.pod.uploaded.v1";

type Subscription = { id: string; eventType: string; enabled: boolean; createdAt: string; updatedAt: string };

export type Destination = {
  id: string;
  organizationId: string;
  name: string;
  type: string;
  status: "active" | "paused" | "disabled";
  config: JsonObject;
  /** What is never read again. */
  secrets: JsonObject;
  isSystem: boolean;
  systemKey?: string;
  lastVerifiedAt: string | null;
  maxAttempts: number;
  createdAt: string;
  updatedAt: string;
  subscriptions: Subscription[];
};

const KEY = "pod-destination/";

/** A proof that was handed in, and can be sent again. */
type ProofEvent = { id: string; at: string; orderId: string; document: string };

/**
 * Destinations of all organizations share one key prefix and the owner stands in the value alone,
 * so the whole map is scanned and then narrowed by organization.
 */
export function destinationsOf({ store }: Pick<Backend, "store">, organizationId: string): Destination[] {
  return [...store.values]
    .filter(([key]) => key.startsWith(KEY))
    .map(([, destination]) => destination as Destination)
    .filter((destination) => destination.organizationId === organizationId);
}

export const keepDestination = ({ store }: Pick<Backend, "store">, destination: Destination) =>
  store.values.set(KEY + destination.id, destination);

export const removeDestination = ({ store }: Pick<Backend, "store">, id: string) => store.values.delete(KEY + id);

export const subscription = (now: string, enabled = true): Subscription => ({
  id: randomUUID(),
  eventType: POD_EVENT,
  enabled,
  createdAt: now,
  updatedAt: now,
});

const eventsKey = (organizationId: string) => `pod-events/${organizationId}`;

/** The proofs that a fleet can have sent again, the latest first: those since the start, and before that one for each delivery. */
export const proofEventsOf = ({ store }: Pick<Backend, "store">, organizationId: string): ProofEvent[] =>
  (store.values.get(eventsKey(organizationId)) as ProofEvent[] | undefined) ??
  store.orders
    .list()
    .filter((order) => order.status === OrderStatus.COMPLETED && carrierOf(order) === organizationId)
    .flatMap(({ id, routeWaypoints, proofOfDelivery }) => {
      // An order without a submitted drop-off proof yields an empty array, which `flatMap` drops.
      // The last waypoint of the route counts as the place of delivery.
      const at = proofOfDelivery?.dropoffSubmittedAt;
      return at ? proofEvent(id, routeWaypoints.at(-1)?.waypointId ?? "", timestampDate(at)) : [];
    })
    .sort((one, other) => other.at.localeCompare(one.at));

function proofEvent(orderId: string, waypointId: string, time: Date): ProofEvent {
  // ISO text in UTC has its largest units first, which is why `proofEventsOf` can sort these times
  // as plain strings.
  const at = time.toISOString();
  // An order "ord-12345678" proven on 7 March 2025 gives "POD-20250307-ORD-123456". The day is the
  // UTC day, so shortly after midnight in Germany it is still the day before.
  const document = `POD-${at.slice(0, 10).replaceAll("-", "")}-${orderId.slice(0, 10).toUpperCase()}`;
  return { id: `${orderId}/${waypointId}`, at, orderId, document };
}

/** What goes out can be seen among what the platform has sent. */
export function sendProof({ deliver }: Pick<Backend, "deliver">, destination: Destination, event: ProofEvent): void {
  // Neither status nor subscriptions are looked at here; `exportProof` does that before it calls.
  deliver({ to: destination.name, kind: "email", subject: POD_EVENT, text: JSON.stringify(event) });
}

/** Sends a new proof to every place that the fleet has set up for it. */
export function exportProof(backend: Backend, organizationId: string, orderId: string, waypointId: string): void {
  const event = proofEvent(orderId, waypointId, backend.clock.now());
  // The old list is read before the new one is stored. On the first call that read derives the
  // earlier proofs from the orders, and storing them fixes the list: from then on it grows through
  // this line and is no longer derived.
  backend.store.values.set(eventsKey(organizationId), [event, ...proofEventsOf(backend, organizationId)]);
  for (const destination of destinationsOf(backend, organizationId)) {
    // One enabled subscription is enough, and several still lead to a single delivery. A
    // destination without subscriptions gets nothing.
    const isWanted = destination.subscriptions.some(({ enabled }) => enabled);
    if (destination.status === "active" && isWanted) sendProof(backend, destination, event);
  }
}
