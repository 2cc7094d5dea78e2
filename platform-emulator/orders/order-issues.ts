/*
 * Files a new issue under its order, adds a warning to the order's happenings and notifies the
 * dispatchers if the driver or the customer reported it. The issue is stored before the notice
 * goes out, so the id in the notice can already be looked up.
 */
import { randomUUID } from "node:crypto";
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { DispatchEventType, DispatchSeverity } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  type Order,
  type OrderIssue,
  OrderIssueReporter,
  OrderIssueSchema,
  OrderIssueSupportStatus,
} from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { notifyDispatchers } from "../notifications/order-notices";
import { changeOrder, type Happening } from "./order-changes";

/** Keeps what went wrong with an order. Its dispatchers hear of what the driver and their customer report. */
export function raiseIssue(
  backend: Backend,
  order: Order,
  report: Exclude<MessageInitShape<typeof OrderIssueSchema>, OrderIssue>,
  actor?: Happening["actor"],
): OrderIssue {
  const now = timestampFromDate(backend.clock.now());
  // `report` is spread last, so a field it brings replaces the default above it.
  const issue = create(OrderIssueSchema, {
    id: randomUUID(),
    orderId: order.id,
    supportStatus: OrderIssueSupportStatus.SUBMITTED,
    createdAt: now,
    updatedAt: now,
    timelineEvents: [{ id: randomUUID(), eventType: "issue_submitted", occurredAt: now, visibleToUser: true }],
    ...report,
  });
  backend.store.orderIssues.put(issue.id, issue, order.id);
  // The callback leaves the draft alone and only adds a happening. A report doesn't build on a
  // version of the order that the client has seen, hence the empty etag.
  changeOrder(backend, order, "", () => [
    { kind: DispatchEventType.EXCEPTION_RAISED, severity: DispatchSeverity.WARNING, actor, reason: issue.note },
  ]);
  const { DRIVER, CUSTOMER } = OrderIssueReporter;
  // An issue reported by a dispatcher sends no notice. The customer's notice also carries a name,
  // which is empty when there is no actor.
  if (issue.reporter === DRIVER) notifyDispatchers(backend, "order.issue_status_changed", order, { issueId: issue.id });
  if (issue.reporter === CUSTOMER) {
    const report = { issueId: issue.id, customerName: actor?.label ?? "" };
    notifyDispatchers(backend, "order.issue_status_changed", order, report);
  }
  return issue;
}
