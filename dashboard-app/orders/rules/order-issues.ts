/*
 * Maps the issue enums of an order to translation keys and colour tones, and finds the time an
 * issue last changed. The list of categories is what users may choose from and is shorter than the
 * list of types that can be displayed, which also covers problems such as a traffic delay. The
 * tables are checked against their enums with `satisfies Record`, so a new enum value stops
 * compilation until it gets an entry; the category list has no such check.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { type OrderIssue, OrderIssueSupportStatus, OrderIssueType } from "#sdk/gen/orders/v1/order_pb";

/** What users can report, in the order in which it is offered. */
export const ORDER_ISSUE_CATEGORIES = [
  { key: "wrongAddress", type: OrderIssueType.WRONG_ADDRESS },
  { key: "accessProblem", type: OrderIssueType.ACCESS_PROBLEM },
  { key: "cargoDamaged", type: OrderIssueType.CARGO_DAMAGED },
  { key: "cargoMissing", type: OrderIssueType.CARGO_MISSING },
  { key: "paymentIssue", type: OrderIssueType.PAYMENT_OR_CASH_ISSUE },
  { key: "safety", type: OrderIssueType.SAFETY_CONCERN },
  { key: "other", type: OrderIssueType.OTHER },
] as const;

/** Keys below `orderSheet.issues.type`. */
export const ORDER_ISSUE_TYPE_KEYS = {
  [OrderIssueType.UNSPECIFIED]: "other",
  [OrderIssueType.CUSTOMER_UNAVAILABLE]: "customerUnavailable",
  [OrderIssueType.WRONG_ADDRESS]: "wrongAddress",
  [OrderIssueType.ACCESS_PROBLEM]: "accessProblem",
  [OrderIssueType.CARGO_DAMAGED]: "cargoDamaged",
  [OrderIssueType.CARGO_MISSING]: "cargoMissing",
  [OrderIssueType.CARGO_NOT_READY]: "cargoNotReady",
  [OrderIssueType.VEHICLE_PROBLEM]: "vehicleProblem",
  [OrderIssueType.TRAFFIC_DELAY]: "trafficDelay",
  [OrderIssueType.SAFETY_CONCERN]: "safety",
  [OrderIssueType.ACCIDENT]: "accident",
  [OrderIssueType.PAYMENT_OR_CASH_ISSUE]: "paymentIssue",
  [OrderIssueType.APP_OR_NAVIGATION_ISSUE]: "appIssue",
  [OrderIssueType.OTHER]: "other",
  [OrderIssueType.DRIVER_UNREACHABLE]: "driverUnreachable",
  [OrderIssueType.PICKUP_LATE_RISK]: "pickupLateRisk",
  [OrderIssueType.STOP_LEFT_UNFINISHED]: "stopLeftUnfinished",
  [OrderIssueType.STOP_ARRIVAL_MISSING]: "stopArrivalMissing",
  [OrderIssueType.DRIVER_RESTRICTED]: "driverRestricted",
} as const satisfies Record<OrderIssueType, string>;

/** Keys below `orderSheet.issues.status`. */
export const ORDER_ISSUE_STATUS_KEYS = {
  [OrderIssueSupportStatus.UNSPECIFIED]: "submitted",
  [OrderIssueSupportStatus.SUBMITTED]: "submitted",
  [OrderIssueSupportStatus.UNDER_REVIEW]: "underReview",
  [OrderIssueSupportStatus.WAITING_FOR_CUSTOMER]: "waitingForCustomer",
  [OrderIssueSupportStatus.WAITING_FOR_DRIVER]: "waitingForDriver",
  [OrderIssueSupportStatus.RESOLVED]: "resolved",
  [OrderIssueSupportStatus.CLOSED]: "closed",
} as const satisfies Record<OrderIssueSupportStatus, string>;

/**
 * Review and both kinds of waiting share amber. An unspecified status reads "submitted" like a
 * submitted one but stays muted instead of blue.
 */
export const ORDER_ISSUE_STATUS_TONES = {
  [OrderIssueSupportStatus.UNSPECIFIED]: "muted",
  [OrderIssueSupportStatus.SUBMITTED]: "blue",
  [OrderIssueSupportStatus.UNDER_REVIEW]: "amber",
  [OrderIssueSupportStatus.WAITING_FOR_CUSTOMER]: "amber",
  [OrderIssueSupportStatus.WAITING_FOR_DRIVER]: "amber",
  [OrderIssueSupportStatus.RESOLVED]: "green",
  [OrderIssueSupportStatus.CLOSED]: "muted",
} as const satisfies Record<OrderIssueSupportStatus, string>;

/**
 * Falls back to the creation time for an issue that has not been updated.
 */
export function issueUpdatedAt({ updatedAt, createdAt }: Pick<OrderIssue, "updatedAt" | "createdAt">): Date | null {
  const timestamp = updatedAt ?? createdAt;
  const date = timestamp && timestampDate(timestamp);
  // A `Date` outside the range that JavaScript can represent holds NaN and would throw or print
  // "Invalid Date" when formatted, so callers get null instead.
  return date && !Number.isNaN(date.getTime()) ? date : null;
}
