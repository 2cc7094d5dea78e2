/*
 * Tells a fleet how its external driver is getting on with an order. Such a driver has no account,
 * so his progress is read from the proof links of the order: whether one was opened, and when.
 * Nothing is stored here; the status is derived at each call.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { ExternalTransportStatus } from "#sdk/gen/communications/v1/external_transport_pb";
import type { ExternalTransportService } from "#sdk/gen/communications/v1/external_transport_services_pb";
import { AssignmentKind } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { findOrder } from "./order-changes";

/** How far drivers outside the platform have come with the links to their orders. */
export function externalTransportMethods(backend: Backend): Partial<ServiceImpl<typeof ExternalTransportService>> {
  return {
    getExternalTransportExecution: ({ organizationId, orderId }, context) => {
      // Finds the order as a caller with the fleetControl right, so the checks on access come
      // before the kind of assignment is looked at.
      const order = findOrder(backend, callerWith(context, "fleetControl", organizationId), orderId);
      if (order.assignment?.kind !== AssignmentKind.EXTERNAL_DRIVER) throw notFound("external transport");
      const links = backend.store.proofInvites.list(order.id);
      // Links that nobody has opened have no time and drop out, so the length of this list counts
      // the opened ones.
      const opened = links.flatMap(({ lastAccessedAt }) => lastAccessedAt ?? []);
      const { ACTIVE, COMPLETED, INVITED } = ExternalTransportStatus;
      // He is done once his proof has come too.
      const isDone = order.status === OrderStatus.COMPLETED && order.proofOfDelivery?.dropoffSubmittedAt;
      // Completion outranks the links. Otherwise one opened link out of two is enough for ACTIVE
      // and counts as acknowledgement; with none opened the status is INVITED and there is no last
      // activity.
      return {
        execution: {
          order,
          externalAssignee: order.assignment.externalAssignee,
          status: isDone ? COMPLETED : opened.length > 0 ? ACTIVE : INVITED,
          assignmentAcknowledged: opened.length > 0,
          lastActivityAt: opened.at(-1),
        },
      };
    },
  };
}
