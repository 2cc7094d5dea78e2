/*
 * Adds ratings and a few problem reports to delivered orders. It reads the orders from the store,
 * so they must be seeded first.
 */
import { create } from "@bufbuild/protobuf";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  OrderIssueReporter,
  OrderIssueSchema,
  OrderIssueSupportStatus,
  OrderIssueType,
  OrderOrigin,
  OrderRatingSchema,
} from "#sdk/gen/orders/v1/order_pb";
import type { SeedWorld } from "./order-builder";

/**
 * Half of the entries are empty, so about half of the ratings come with stars alone.
 */
const COMMENTS = [
  "Sehr freundlich und pünktlich.",
  "Alles heil angekommen.",
  "Fahrer hat vorher angerufen.",
  "",
  "",
  "",
];

/** What customers thought of their transports, and what went wrong with some. */
export function seedFeedback({ store, random }: SeedWorld): void {
  const delivered = store.orders.list().filter(({ status }) => status === OrderStatus.COMPLETED);
  for (const { id, origin } of delivered) {
    // The origin is tested first, so orders from outside the marketplace use up no random draw.
    if (origin !== OrderOrigin.MARKETPLACE || random.chance(0.35)) continue;
    // Repeated values act as weights: three in six for 5 stars, two for 4, one for 3.
    const rating = { stars: random.pick([5, 5, 5, 4, 4, 3]), comment: random.pick(COMMENTS) };
    store.orderRatings.put(id, create(OrderRatingSchema, rating), id);
  }

  const { CARGO_DAMAGED, TRAFFIC_DELAY, CUSTOMER_UNAVAILABLE } = OrderIssueType;
  const issues = [
    {
      issueType: CARGO_DAMAGED,
      note: "Eine Front hat einen Kratzer.",
      supportStatus: OrderIssueSupportStatus.UNDER_REVIEW,
    },
    { issueType: TRAFFIC_DELAY, note: "Vollsperrung auf der A4.", supportStatus: OrderIssueSupportStatus.RESOLVED },
    { issueType: CUSTOMER_UNAVAILABLE, note: "Niemand öffnet.", supportStatus: OrderIssueSupportStatus.SUBMITTED },
  ];
  for (const [index, fields] of issues.entries()) {
    // Takes the delivered orders at positions 0, 20 and 40, so the issues are spread out. With
    // fewer orders the later issues are dropped.
    const order = delivered[index * 20];
    if (!order) continue;
    const times = { createdAt: order.updatedAt, updatedAt: order.updatedAt };
    const timelineEvents = [
      { id: `issue-${index}-1`, eventType: "issue_submitted", occurredAt: order.updatedAt, visibleToUser: true },
    ];
    const reporter = OrderIssueReporter.DRIVER;
    const issue = create(OrderIssueSchema, {
      ...fields,
      ...times,
      id: `issue-${index}`,
      orderId: order.id,
      reporter,
      timelineEvents,
    });
    store.orderIssues.put(issue.id, issue, order.id);
  }
}
