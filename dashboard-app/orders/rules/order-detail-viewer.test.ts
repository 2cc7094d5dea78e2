/*
 * Pins down which rights each kind of viewer gets in the drawer of an order, and which headings
 * the drawer shows. The rights are compared as whole lists, so a flag that is granted by mistake
 * fails as surely as one that is missing. Further tests cover how the viewer's context and roles
 * are found, and how a reference is read from the notes.
 */
import { expect, it } from "vitest";
import { orderDetailPresentation } from "./order-detail-presentation";
import {
  type OrderDetailViewer,
  type OrderDetailViewerPolicy,
  orderDetailContextFromPath,
  resolveOrderDetailViewerPolicy,
  rolesOfMembership,
} from "./order-detail-viewer-policy";
import { parseReferenceNotes } from "./order-ownership";

/**
 * Keeps the names of the flags that are true; kind is a string and drops out.
 */
const allowed = (policy: OrderDetailViewerPolicy) =>
  Object.entries(policy).flatMap(([flag, value]) => (value === true ? [flag] : []));

const customersOwn = [
  "canAccessCustomerDocuments",
  "canAddPriorityFee",
  "canCancelOrder",
  "canEditRoute",
  "canOrderAgain",
  "canViewCustomerFare",
  "canViewCustomerPayment",
  "canViewOrderIssues",
  "canReportOrderIssue",
  "showCustomerUtilityActions",
];
/**
 * Sharing the tracking is absent because an internal order is trackable only as a special
 * transport or with customerTrackingEnabled, and neither is set.
 */
const fleetsOwn = [
  "canCancelOrder",
  "canEditRoute",
  "canEditDetails",
  "canManageAttachments",
  "canExportEarnings",
  "canOpenDispatch",
  "canWaiveProofOfDelivery",
  "canViewCustomerFare",
  "canViewCustomerPayment",
  "canViewInternalBilling",
  "canViewOrderIssues",
  "canReportOrderIssue",
];
/**
 * Carrying a partner's order makes isFleetsOwn false, which removes editing, cancelling and
 * billing; fare and payment are withheld by the same flag directly.
 */
const partnersOrder = ["canExportEarnings", "canOpenDispatch", "canViewOrderIssues", "canReportOrderIssue"];
const dispatcher = { context: "fleet", organizationType: "fleet", roles: "member, fleet_dispatcher" } as const;

// The three customer rows differ in how the order belongs to the viewer. A linked guest may cancel
// and order again but not edit the route, which needs isPlacedByCurrentAccount. A business that
// booked a fleet may cancel but not order again. In the last row the dispatch variant outranks the
// personal context.
it.each<[string, OrderDetailViewer, string, string[]]>([
  [
    "a customer's own order",
    { context: "personal", isPlacedByCurrentAccount: true },
    "personal-customer",
    customersOwn,
  ],
  [
    "a linked guest booking",
    { isLinkedGuestBooking: true },
    "personal-customer",
    [
      "canCancelOrder",
      "canOrderAgain",
      "canViewCustomerFare",
      "canViewCustomerPayment",
      "canViewOrderIssues",
      "canReportOrderIssue",
      "canOpenGuestBookingPage",
      "showCustomerUtilityActions",
    ],
  ],
  [
    "an order that a business has booked with a fleet",
    { context: "business", organizationType: "business", isBookedWithFleet: true },
    "business-customer",
    [
      "canCancelOrder",
      "canViewCustomerFare",
      "canViewCustomerPayment",
      "canViewOrderIssues",
      "canReportOrderIssue",
      "showCustomerUtilityActions",
    ],
  ],
  ["a fleet's own order", { ...dispatcher, isInternalOrder: true }, "fleet-dispatcher", fleetsOwn],
  [
    "a partner's order",
    { ...dispatcher, isInternalOrder: true, carriesPartnerOrder: true },
    "fleet-dispatcher",
    partnersOrder,
  ],
  ["a fleet's driver", { context: "fleet", organizationType: "fleet", roles: ["driver"] }, "fleet-driver", []],
  [
    "a driver who may see fares",
    { context: "fleet-driver", driverCustomerFareVisible: true },
    "fleet-driver",
    ["canViewCustomerFare"],
  ],
  ["the control centre's drawer", { variant: "dispatch", context: "personal", roles: [] }, "fleet-dispatcher", []],
])("shows %s", (_name, viewer, kind, flags) => {
  const policy = resolveOrderDetailViewerPolicy(viewer);
  expect(policy.kind).toBe(kind);
  // An empty list is compared only for a fleet's driver, who must have no rights at all; for other
  // kinds it means that just the kind is checked. Both sides are sorted, so the order of the flags
  // does not matter.
  if (flags.length > 0 || kind === "fleet-driver") expect(allowed(policy).sort()).toEqual([...flags].sort());
});

it("never cancels a special transport from the drawer", () => {
  for (const viewer of [dispatcher, { context: "personal" }] as const) {
    // Without isSpecialTransport both viewers could cancel: the dispatcher because the internal
    // order is the fleet's own, the customer because he placed it.
    const placed = { isPlacedByCurrentAccount: true, isSpecialTransport: true, isInternalOrder: true };
    expect(resolveOrderDetailViewerPolicy({ ...viewer, ...placed })).toMatchObject({
      canCancelOrder: false,
      canEditRoute: false,
    });
  }
});

it("knows who looks from the page and the membership", () => {
  // "/fleet/driver/jobs" also starts with "/fleet/", so it depends on the longer path being tried
  // first. "/orders/1" is neither the bare page nor one with a query, and stays "general".
  const paths = ["/orders", "/orders?orderId=1", "/orders/1", "/fleet/driver/jobs", "/fleet/orders", "/business/"];
  expect(paths.map(orderDetailContextFromPath)).toEqual([
    "personal",
    "personal",
    "general",
    "fleet-driver",
    "fleet",
    "business",
  ]);
  expect(rolesOfMembership({ role: "admin, driver" }, undefined)).toEqual(["admin", "driver"]);
  // The blank role yields no roles of its own, which sends the search to the members. They cover
  // both shapes: the id as userId or within user, the roles as a text or a list.
  const organization = {
    role: "",
    members: [
      { userId: "u1", role: "owner" },
      { user: { id: "u2" }, roles: ["driver"] },
    ],
  };
  expect(rolesOfMembership(organization, "u2")).toEqual(["driver"]);
  expect(rolesOfMembership(null, "u2")).toEqual([]);
});

// The first row has no timing bucket and falls back to "now". A captured claim keeps the timing
// label but takes the tracking headline. For the accepted order the offer context no longer
// counts, and in the last row the outcome replaces the internal texts.
it.each([
  [{ status: "pending", lifecycleContext: "offer" }, "marketplaceOffer.status.now", "marketplaceOffer.headline"],
  [
    { status: "pending", lifecycleContext: "capturedClaim", pickupTimingBucket: "later", trackingStage: 1 },
    "marketplaceOffer.status.later",
    "tracking.finding_driver.headline",
  ],
  [
    { status: "accepted", lifecycleContext: "offer", trackingStage: 2 },
    "tracking.driver_assigned.label",
    "tracking.driver_assigned.headline",
  ],
  [
    { status: "pending", isInternalOrder: true },
    "internal.status.needsAssignment",
    "internal.headline.needsAssignment",
  ],
  [
    { status: "completed", isInternalOrder: true, outcome: "returned" },
    "outcome.returned.label",
    "outcome.returned.headline",
  ],
] as const)("heads the drawer of %j", (input, statusLabelKey, headlineKey) => {
  expect(orderDetailPresentation(input)).toMatchObject({ statusLabelKey, headlineKey });
});

it("finds the customer's reference in the notes", () => {
  // Only the first reference is taken out; the second stays in the notes as an ordinary line.
  // Blank lines vanish and the others are trimmed.
  expect(parseReferenceNotes("ref: A1\r\nRef: B2\n\n call first ")).toEqual({
    reference: "A1",
    notes: "Ref: B2\ncall first",
  });
  expect(parseReferenceNotes(" ")).toEqual({});
});
