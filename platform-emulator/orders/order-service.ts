/*
 * Puts the whole order service together for one backend. Quoting and creating orders are handled
 * here, with the permission checks in front of the functions that do the work, and everything else
 * is spread in from the method groups. All groups get the same backend, so what one writes the
 * others read. If two groups define the same method, the one spread later wins.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import type { OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { endOrderReview } from "../chat/end-conversation";
import { quoteInternalOrder } from "../pricing/fleet-quote";
import { quoteOrder } from "../pricing/order-quote";
import { callerIn, callerKey, callerWith, hasPermission } from "../rpc/caller-context";
import { forbidden } from "../rpc/refusal";
import { intakeTourChangeMethods } from "./intake-tour-changes";
import { createInternalOrder } from "./internal-order";
import { marketplaceMethods } from "./marketplace";
import { orderFor } from "./order-access";
import { orderCancellationMethods } from "./order-cancellation";
import { orderEditingMethods } from "./order-editing";
import { orderExecutionMethods } from "./order-execution";
import { orderFileMethods } from "./order-files";
import { orderLetterMethods } from "./order-letters";
import { orderReadingMethods } from "./order-reading";
import { pendingChangeMethods } from "./pending-change";
import { placeOrder } from "./place-order";
import { priorityFeeMethods } from "./priority-fee";
import { proofMethods } from "./proof-methods";
import { ratingMethods } from "./rating";
import { routeRevisionMethods } from "./route-revision";
import { subcontractOrderMethods } from "./subcontract-order";

export function orderMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  return {
    // Passes on whatever caller the context holds and checks no permission here, unlike the
    // methods below.
    estimateOrderPrice: (request, context) => quoteOrder(backend, context.values.get(callerKey), request),

    createOrder: (request, context) => {
      const caller = callerIn(context, request.organizationId);
      // The extra permission applies to business organizations alone. It is checked before the
      // order is placed, so a refusal leaves nothing behind.
      if (caller.organizationType === "business" && !hasPermission(caller, "businessOrders")) throw forbidden();
      return { order: orderFor(placeOrder(backend, caller, request), caller) };
    },

    quoteInternalOrder: (request, context) => {
      // The permission is checked for the organization named in the request, and the quote is made
      // for the organization that this yields.
      const { organizationId } = callerWith(context, "fleetControl", request.organizationId);
      return quoteInternalOrder(backend, organizationId, request);
    },

    createInternalOrder: (request, context) => {
      const caller = callerWith(context, "fleetControl");
      const created = createInternalOrder(backend, caller, request);
      // Comes after the creation because it needs the finished order. If creating throws, the
      // review stays open.
      endOrderReview(backend, created.order);
      return created;
    },

    ...orderReadingMethods(backend),
    ...ratingMethods(backend),
    ...orderEditingMethods(backend),
    ...routeRevisionMethods(backend),
    ...orderFileMethods(backend),
    ...orderLetterMethods(backend),
    ...marketplaceMethods(backend),
    ...orderExecutionMethods(backend),
    ...orderCancellationMethods(backend),
    ...priorityFeeMethods(backend),
    ...pendingChangeMethods(backend),
    ...subcontractOrderMethods(backend),
    ...proofMethods(backend),
    ...intakeTourChangeMethods(backend),
  };
}
