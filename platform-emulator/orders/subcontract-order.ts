import { create } from "@bufbuild/protobuf";
import { type Timestamp, timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  CarrierEngagementState,
  type Order,
  type OrderService,
  type SubcontractOrderDocument,
  SubcontractOrderDocumentSchema,
  SubcontractOrderDocumentStatus,
} from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { referenceOf } from "../documents/order-paper";
import { callerOf, callerWith } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { isOwnOrder } from "./order-access";
import { findOrder } from "./order-changes";

const PAUSE_MS = 60_000;

const CONFIRMED = [CarrierEngagementState.ACCEPTED, CarrierEngagementState.DRIVER_ASSIGNED];

const keyOf = (order: Order) => `transport-order-sent/${order.id}`;

/** Who has an order in writing: a driver without an account, or a partner on the platform. */
function recipientOf({ accounts, store }: Backend, { id, assignment, carrierEngagement }: Order) {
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
  backend.store.values.set(keyOf(order), backend.clock.now().getTime());
  const text = "Bitte bestätigen Sie den Transportauftrag.";
  backend.deliver({ to, kind: "email", subject: `Transportauftrag #${referenceOf(order)}`, text });
}

/** The transport order that a fleet's subcontractor gets by e-mail. */
export function subcontractOrderMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store, clock } = backend;

  function documentOf(order: Order): SubcontractOrderDocument | undefined {
    const recipient = recipientOf(backend, order);
    if (!recipient) return undefined;
    const { email: recipientEmail, since, confirmedAt } = recipient;
    const sentAt = store.values.get(keyOf(order));
    const { CONFIRMED: confirmed, SENT, NOT_SENT } = SubcontractOrderDocumentStatus;
    return create(SubcontractOrderDocumentSchema, {
      status: confirmedAt ? confirmed : recipientEmail ? SENT : NOT_SENT,
      issuedAt: since,
      sentAt: sentAt ? timestampFromDate(new Date(Number(sentAt))) : since,
      confirmedAt,
      version: 1,
      recipientEmail,
    });
  }

  function ownOrder(context: HandlerContext, orderId: string): Order {
    const caller = callerOf(context);
    const order = findOrder(backend, caller, orderId);
    if (!isOwnOrder(order, caller)) throw notFound("document");
    return order;
  }

  return {
    getSubcontractOrderDocument: ({ orderId }, context) => ({ document: documentOf(ownOrder(context, orderId)) }),

    resendSubcontractOrderDocument: ({ orderId }, context) => {
      callerWith(context, "fleetControl");
      const order = ownOrder(context, orderId);
      if (!documentOf(order)?.recipientEmail) throw notFound("document");
      const now = clock.now().getTime();
      if (now - Number(store.values.get(keyOf(order)) ?? 0) < PAUSE_MS) {
        throw new ConnectError("it has only just been sent", Code.ResourceExhausted);
      }
      sendTransportOrder(backend, order);
      return { document: documentOf(order) };
    },
  };
}
