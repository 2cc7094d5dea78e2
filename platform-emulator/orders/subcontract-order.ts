/*
 * Answers two calls about the transport order that a subcontractor has in writing: one reads its
 * state, the other sends it again. No document is stored; both calls build it afresh from the
 * recipient found for the order and from the sending time kept under sentKey. Sending again renews
 * that time, and the pause between two sendings is measured against it.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  type Order,
  type OrderService,
  type SubcontractOrderDocument,
  SubcontractOrderDocumentSchema,
  SubcontractOrderDocumentStatus,
} from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { callerOf, callerWith } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { isOwnOrder } from "./order-access";
import { findOrder } from "./order-changes";
import { recipientOf, sendTransportOrder, sentKey } from "./transport-order-mail";

const PAUSE_MS = 60_000;

/** The transport order that a fleet's subcontractor gets by e-mail. */
export function subcontractOrderMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store, clock } = backend;

  // Undefined for an order with neither an external assignee nor a carrier engagement; the reading
  // call then answers without a document.
  function documentOf(order: Order): SubcontractOrderDocument | undefined {
    const recipient = recipientOf(backend, order);
    if (!recipient) return undefined;
    const { email: recipientEmail, since, confirmedAt } = recipient;
    const sentAt = store.values.get(sentKey(order));
    // A confirmation outranks the address: whoever has confirmed counts as confirmed even without
    // an e-mail address, and only then does an empty address mean not sent.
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
    // Finding the order is not enough: one that is not the caller's own gets the same refusal as
    // an order without a document.
    if (!isOwnOrder(order, caller)) throw notFound("document");
    return order;
  }

  return {
    getSubcontractOrderDocument: ({ orderId }, context) => ({ document: documentOf(ownOrder(context, orderId)) }),

    resendSubcontractOrderDocument: ({ orderId }, context) => {
      callerWith(context, "fleetControl");
      const order = ownOrder(context, orderId);
      // sendTransportOrder returns silently when there is no address, so this has to be refused
      // here, or the caller would take the mail as sent.
      if (!documentOf(order)?.recipientEmail) throw notFound("document");
      const now = clock.now().getTime();
      // An order without a recorded sending counts as sent at 0, so it passes. After a sending at
      // 12:00:00, a request at 12:00:59 is refused and one at 12:01:00 goes through. The first
      // mail starts the pause too, as sendTransportOrder records each sending.
      if (now - Number(store.values.get(sentKey(order)) ?? 0) < PAUSE_MS) {
        throw new ConnectError("it has only just been sent", Code.ResourceExhausted);
      }
      sendTransportOrder(backend, order);
      return { document: documentOf(order) };
    },
  };
}
