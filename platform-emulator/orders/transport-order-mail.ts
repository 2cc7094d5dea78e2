import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { CarrierEngagementState, type Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { referenceOf } from "../documents/order-paper";

const CONFIRMED = [CarrierEngagementState.ACCEPTED, CarrierEngagementState.DRIVER_ASSIGNED];

export const sentKey = (order: Order) => `transport-order-sent/${order.id}`;

/** Who has an order in writing: a driver without an account, or a partner on the platform. */
export function recipientOf({ accounts, store }: Backend, { id, assignment, carrierEngagement }: Order) {
  if (assignment?.externalAssignee) {
    const { externalAssignee, assignedAt } = assignment;
    // Whoever opens the link to the order has taken it over.
    const isNewer = (time: Timestamp) => !assignedAt || timestampMs(time) >= timestampMs(assignedAt);
    const opened = store.proofInvites.list(id).flatMap(({ lastAccessedAt }) => lastAccessedAt ?? []);
    return { email: externalAssignee.email, since: assignedAt, confirmedAt: opened.find(isNewer) };
  }
  if (!carrierEngagement) return undefined;
  const { carrierOrganizationId, offeredAt, state } = carrierEngagement;
  const owner = accounts.member.find((row) => row.organizationId === carrierOrganizationId && row.role === "owner");
  const email = String(accounts.user.find((user) => user.id === owner?.userId)?.email ?? "");
  const accepted = store.orderEvents.list(id).findLast(({ kind }) => kind === DispatchEventType.CARRIER_ACCEPTED);
  const confirmedAt = CONFIRMED.includes(state) ? (accepted?.occurredAt ?? offeredAt) : undefined;
  return { email, since: offeredAt, confirmedAt };
}

/** Sends a subcontractor his transport order, when he gets the order and whenever somebody asks for it. */
export function sendTransportOrder(backend: Backend, order: Order): void {
  const to = recipientOf(backend, order)?.email;
  if (!to) return;
  backend.store.values.set(sentKey(order), backend.clock.now().getTime());
  const text = "Bitte bestätigen Sie den Transportauftrag.";
  backend.deliver({ to, kind: "email", subject: `Transportauftrag #${referenceOf(order)}`, text });
}
