/*
 * Tables of orders and viewers pin down which steps the drawer offers. Each row gives only the
 * fields that matter; offeredTo turns them into an order message, asks policyFor for the viewer's
 * policy and hands both to orderDrawerActions. The real policy is used, so a change in either
 * function can turn a row red. The last table looks at lacksProof by itself, because offeredTo
 * leaves that flag out.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CarrierEngagementState,
  CarrierKind,
  MarketplaceClaimStatus,
  OrderOrigin,
  OrderSchema,
  OrderVisibility,
} from "#sdk/gen/orders/v1/order_pb";
import { type OrderViewer, policyFor } from "../use-order-viewer";
import { orderDrawerActions } from "./order-drawer-actions";

type OrderFields = MessageInitShape<typeof OrderSchema>;
/**
 * The organization id may be left out, as the tests fill in "own" for it.
 */
type Viewer = Partial<OrderViewer> & Pick<OrderViewer, "context">;

const { PENDING, ACCEPTED, COMPLETED } = OrderStatus;
const { OFFERED, DECLINED } = CarrierEngagementState;

const dispatcher: Viewer = { context: "fleet", organizationType: "fleet", roles: "fleet_dispatcher" };
const driver: Viewer = { context: "fleet-driver", organizationType: "fleet", roles: "driver" };
const business: Viewer = { context: "business", organizationType: "business" };

/**
 * Its organizationId equals the viewer's default id, which makes the order the viewer's own;
 * partners differs in that id alone.
 */
const own = { organizationId: "own", origin: OrderOrigin.FLEET_INTERNAL, status: PENDING };
const partners = { ...own, organizationId: "partner" };
const placed = { organizationId: "own", origin: OrderOrigin.MARKETPLACE, visibility: OrderVisibility.MARKETPLACE };
const place = { address: "Venloer Straße 601, 50827 Köln" };
/**
 * The carrier's id decides the viewer's side: "partner" means the viewer's fleet has handed the
 * order on, "own" means it is being asked to drive.
 */
const engaged = (carrierOrganizationId: string, state = OFFERED, carrierKind = CarrierKind.FLEET) => ({
  carrierEngagement: { carrierOrganizationId, state, carrierKind },
});
const claimed = { organizationId: "own", status: MarketplaceClaimStatus.CLAIMED };

// The last column is the complete list of offered steps, so a step too many fails as well as one
// too few. An open offer to a partner takes canAssign away, and the partner's DECLINED brings it
// back.
it.each<[string, Viewer, OrderFields, string]>([
  ["its own new order", dispatcher, own, "canAssign canEditDetails"],
  ["its order that has a driver", dispatcher, { ...own, status: ACCEPTED, assignment: {} }, "canEditDetails"],
  ["its delivered order", dispatcher, { ...own, status: COMPLETED }, ""],
  ["what it has offered to a partner", dispatcher, { ...own, ...engaged("partner") }, "canEditDetails"],
  ["what the partner declined", dispatcher, { ...own, ...engaged("partner", DECLINED) }, "canAssign canEditDetails"],
  ["what a partner offers", dispatcher, { ...partners, ...engaged("own") }, "canAnswer"],
  ["what it sells on the marketplace", dispatcher, { ...placed, status: PENDING }, ""],
  [
    "what it took from the marketplace",
    dispatcher,
    { ...placed, organizationId: "shipper", status: ACCEPTED, marketplaceClaim: claimed },
    "canAssign canRelease",
  ],
])("offers a fleet's dispatcher, for %s", (_name, viewer, order, offered) => {
  expect(offeredTo(viewer, order)).toBe(offered);
});

it.each<[string, Viewer, OrderFields, string]>([
  ["a driver on his way", driver, { ...own, status: ACCEPTED, assignment: {} }, ""],
  [
    "a driver whom somebody asks, who has to name his vehicle",
    { context: "driver", organizationType: "driver" },
    { ...partners, ...engaged("own", OFFERED, CarrierKind.DRIVER) },
    "",
  ],
  ["a business that waits", business, { ...placed, status: PENDING }, "canEditRoute"],
  [
    "a business that has its goods",
    business,
    { ...placed, status: COMPLETED, pickup: place, dropoff: place },
    "canRepeat",
  ],
])("offers %s what he can do", (_name, viewer, order, offered) => {
  expect(offeredTo(viewer, order)).toBe(offered);
});

/**
 * Flags whose names don't begin with "can", such as isOpen or followsSearch, are left out. Sorting
 * keeps the result independent of the order in which the flags are returned, so expected names
 * must be written alphabetically.
 */
function offeredTo(who: Viewer, fields: OrderFields): string {
  // The default id comes first, so a viewer with an id of its own would override it.
  const viewer = { organizationId: "own", ...who } as OrderViewer;
  const order = create(OrderSchema, fields);
  const actions = Object.entries(orderDrawerActions(order, policyFor(order, viewer), viewer));
  return actions
    .flatMap(([name, isOffered]) => (isOffered && name.startsWith("can") ? name : []))
    .sort()
    .join(" ");
}

it.each([
  ["misses the proof of a delivery", COMPLETED, undefined, true],
  ["misses none where none was wanted", COMPLETED, { policy: { disabled: true } }, false],
  ["misses none while the goods are on the road", ACCEPTED, undefined, false],
])("%s", (_name, status, proofOfDelivery, lacksProof) => {
  const viewer = { organizationId: "own", ...dispatcher } as OrderViewer;
  // Spreading undefined adds no field, so the first and last rows have no proof record at all.
  const order = create(OrderSchema, { ...own, status, ...(proofOfDelivery && { proofOfDelivery }) });
  expect(orderDrawerActions(order, policyFor(order, viewer), viewer).lacksProof).toBe(lacksProof);
});
