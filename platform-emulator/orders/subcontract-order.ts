import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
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

/** The transport order that a fleet's subcontractor gets by e-mail. */
export function subcontractOrderMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store, clock, accounts, deliver } = backend;
  const keyOf = (order: Order) => `transport-order-sent/${order.id}`;

  function emailOf(organizationId: string): string {
    const owner = accounts.member.find((row) => row.organizationId === organizationId && row.role === "owner");
    return String(accounts.user.find(({ id }) => id === owner?.userId)?.email ?? "");
  }

  function documentOf(order: Order): SubcontractOrderDocument | undefined {
    const offer = order.carrierEngagement;
    if (!offer) return undefined;
    const recipientEmail = emailOf(offer.carrierOrganizationId);
    const resentAt = store.values.get(keyOf(order));
    const { CONFIRMED: confirmed, SENT, NOT_SENT } = SubcontractOrderDocumentStatus;
    const accepted = store.orderEvents
      .list(order.id)
      .findLast(({ kind }) => kind === DispatchEventType.CARRIER_ACCEPTED);
    const isConfirmed = CONFIRMED.includes(offer.state);
    return create(SubcontractOrderDocumentSchema, {
      status: isConfirmed ? confirmed : recipientEmail ? SENT : NOT_SENT,
      issuedAt: offer.offeredAt,
      sentAt: resentAt ? timestampFromDate(new Date(Number(resentAt))) : offer.offeredAt,
      confirmedAt: isConfirmed ? (accepted?.occurredAt ?? offer.offeredAt) : undefined,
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
      const to = documentOf(order)?.recipientEmail;
      if (!to) throw notFound("document");
      const now = clock.now().getTime();
      if (now - Number(store.values.get(keyOf(order)) ?? 0) < PAUSE_MS) {
        throw new ConnectError("it has only just been sent", Code.ResourceExhausted);
      }
      store.values.set(keyOf(order), now);
      const text = "Bitte bestätigen Sie den Transportauftrag.";
      deliver({ to, kind: "email", subject: `Transportauftrag #${referenceOf(order)}`, text });
      return { document: documentOf(order) };
    },
  };
}
