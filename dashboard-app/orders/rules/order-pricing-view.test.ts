/*
 * Checks which price each viewer of an order gets to see and how it is broken down. priceFor takes
 * the real path: it builds the order, lets the viewer policy decide what may be shown, and hands
 * those answers to the pricing view. A table covers the modes of the view, and the tests around it
 * look at the discount, at what a partner must not learn and at the fleet's margin. The sample
 * orders build on each other, so changing one amount moves several expectations.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { formatMoney } from "#app/runtime";
import { DispatchRowAction } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  AssignmentKind,
  BookingProduct,
  CarrierEngagementState,
  OrderOrigin,
  OrderSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { resolveOrderDetailViewerPolicy } from "./order-detail-viewer-policy";
import { sumOfRows } from "./order-money-rows";
import { carriesForeignOrder, isFleetInternalOrder } from "./order-ownership";
import { buildOrderPricingView, type OrderPricingInput } from "./order-pricing-view";

type OrderInit = MessageInitShape<typeof OrderSchema>;

const eur = (cents: number) => ({ amountCents: BigInt(cents), currency: "EUR" });

const labels: OrderPricingInput["labels"] = {
  transport: "Transport",
  serviceFee: "Service fee",
  priorityFee: "Priority fee",
  cargoInsurance: "Cargo insurance",
  extras: "Extras",
  // Returns the key itself, so the expected rows show which key was chosen, such as "voucherCode"
  // for the kind "voucher_code".
  discount: (key) => key,
};

/**
 * The partner and its driver share one organization, which differs from the fleet that owns the
 * order. The driver may even see customer fares, so a case in which he sees none proves that
 * something else hides them.
 */
const viewers = {
  customer: { context: "business", organizationType: "business", organizationId: "shop" },
  fleet: { context: "fleet", organizationType: "fleet", roles: "fleet_dispatcher", organizationId: "fleet" },
  partner: { context: "fleet", organizationType: "fleet", roles: "owner", organizationId: "partner" },
  partnersDriver: {
    context: "fleet-driver",
    roles: "driver",
    organizationId: "partner",
    driverCustomerFareVisible: true,
  },
} as const;

/** The price of an order as the drawer works it out for one of its viewers. */
function priceFor(viewer: keyof typeof viewers, fields: OrderInit, more: Partial<OrderPricingInput> = {}) {
  const order = create(OrderSchema, fields);
  // The policy does not take the organization itself, only the answers that are worked out from it
  // below.
  const { organizationId, ...who } = viewers[viewer];
  const policy = resolveOrderDetailViewerPolicy({
    ...who,
    isInternalOrder: isFleetInternalOrder(order),
    isSpecialTransport: order.bookingProduct === BookingProduct.SPECIAL_TRANSPORT,
    carriesPartnerOrder: isFleetInternalOrder(order) && carriesForeignOrder(order, organizationId),
    isPlacedByCurrentAccount: order.organizationId === organizationId,
  });
  return buildOrderPricingView({
    order,
    showCustomerFareSection: policy.canViewCustomerFare,
    canViewCarrierPrice: policy.kind !== "fleet-driver",
    canViewInternalBilling: policy.canViewInternalBilling,
    isInternalOrder: isFleetInternalOrder(order),
    viewerOrganizationId: organizationId,
    maximumPriorityFeeCents: 50_000,
    labels,
    locale: "en",
    ...more,
  });
}

/**
 * Views of the modes without a breakdown have no such field and read as an empty list.
 */
const readRows = (view: ReturnType<typeof priceFor>) =>
  "priceBreakdownRows" in view
    ? view.priceBreakdownRows.map((row) => `${row.label} ${formatMoney(row.amountCents, view.currency, "en")}`)
    : [];

/**
 * The fare of 5000 is the final price with the discount already taken off. The transport is what
 * remains: 5000 + 1000 - 1200 - 500 - 790 = 3510.
 */
const booked: OrderInit = {
  origin: OrderOrigin.MARKETPLACE,
  organizationId: "shop",
  fareTotal: eur(5000),
  extras: [{ extraId: "lift", name: "Tail lift", totalPriceCents: 1200n }],
  extrasTotalCents: 1200n,
  cargoInsurance: { declaredValueCents: 158_000n, premiumCents: 790n },
  pricingSnapshot: { customerFee: eur(500), discountTotal: eur(1000), discountKind: "voucher_code" },
};

it("breaks a customer's price down to the transport, the discount last", () => {
  const view = priceFor("customer", booked);
  expect(readRows(view)).toEqual([
    "Transport €35.10",
    "Tail lift €12.00",
    "Service fee €5.00",
    "Cargo insurance €7.90",
    "voucherCode −€10.00",
  ]);
  // The rows above must add up to this total, with the discount counted as a negative amount.
  expect(formatMoney(view.totalCents ?? 0, view.currency, "en")).toBe("€50.00");
});

const fleetsOwn: OrderInit = { origin: OrderOrigin.FLEET_INTERNAL, organizationId: "fleet", fareTotal: eur(10_000) };
/**
 * The same 10000 stands in the fare and in the cash to collect, so the customer's price could
 * reach the partner in two ways. The partner's own price is 8500.
 */
const handedOn: OrderInit = {
  ...fleetsOwn,
  cashCollection: { required: true, expectedAmount: eur(10_000) },
  carrierEngagement: {
    state: CarrierEngagementState.ACCEPTED,
    carrierOrganizationId: "partner",
    agreedPrice: eur(8500),
  },
};
/**
 * The route comes to 3000 + 2000 = 5000 and is raised to the minimum of 9000. With the lift's 1000
 * that makes exactly the fare of 10000.
 */
const fleetFareBreakdown = {
  baseFareCents: 3000n,
  distanceLines: [{ distanceMeters: 20_000, pricePerKmCents: 100n, amountCents: 2000n }],
  minFareCents: 9000n,
  minFareApplied: true,
};
const lift = { extraId: "lift", name: "Tail lift", totalPriceCents: 1000n };
const byTariff = {
  ...fleetsOwn,
  pricingSnapshot: { internalPriceSource: "fleet_tariff", fleetFareBreakdown },
  extras: [lift],
};
const special = { organizationId: "shop", bookingProduct: BookingProduct.SPECIAL_TRANSPORT, fareTotal: eur(9000) };

// Each case gives the viewer, the order's fields, the mode, the total and the rows. The old order
// lists no extras and shows their total of 1200 as one row. A tariff price shows only the lift, as
// the route is explained by the tariff; changed to 9500, it no longer fits, and the transport
// becomes 9500 - 1000 = 8500. Extras of 1000 above a price of 500 would leave a negative
// transport, so no rows are expected.
it.each<[string, keyof typeof viewers, OrderInit, string, number | null, string[]]>([
  [
    "an old order",
    "customer",
    { ...booked, extras: [], pricingSnapshot: {} },
    "customer",
    5000,
    ["Transport €30.10", "Extras €12.00", "Cargo insurance €7.90"],
  ],
  [
    "an order with a priority fee",
    "customer",
    {
      ...special,
      bookingProduct: 1,
      extras: [{ extraId: "priority-fee", totalPriceCents: 500n }],
      extrasTotalCents: 500n,
    },
    "customer",
    9000,
    ["Transport €85.00", "Priority fee €5.00"],
  ],
  [
    "a marketplace order",
    "fleet",
    { ...booked, expectedEarnings: { payeeOrganizationId: "fleet", amount: eur(4000), fleet: true } },
    "earnings",
    4000,
    [],
  ],
  [
    "a marketplace order without known earnings",
    "fleet",
    { ...booked, assignment: { organizationId: "fleet" } },
    "hidden",
    5000,
    [],
  ],
  [
    "an agreed price",
    "fleet",
    { ...fleetsOwn, extras: [lift] },
    "internal",
    10_000,
    ["Transport €90.00", "Tail lift €10.00"],
  ],
  ["a tariff price", "fleet", byTariff, "internal", 10_000, ["Tail lift €10.00"]],
  [
    "a tariff price that was changed since",
    "fleet",
    { ...byTariff, fareTotal: eur(9500) },
    "internal",
    9500,
    ["Transport €85.00", "Tail lift €10.00"],
  ],
  [
    "extras above the agreed price",
    "fleet",
    { ...fleetsOwn, fareTotal: eur(500), extras: [lift] },
    "internal",
    500,
    [],
  ],
  ["a special transport", "fleet", { ...special, offeredCarrierPrice: eur(7000) }, "carrier", 7000, []],
  ["a special transport", "partnersDriver", { ...special, offeredCarrierPrice: eur(7000) }, "hidden", null, []],
])("adds up %s for the %s", (_name, viewer, fields, mode, totalCents, rows) => {
  const view = priceFor(viewer, fields);
  expect(view).toMatchObject({ mode, totalCents });
  expect(readRows(view)).toEqual(rows);
  if ("priceBreakdownRows" in view && rows.length > 0) {
    // The tariff's 9000 is not among the rows and has to be added before the sum can match. A
    // breakdown that stayed after the price was changed would make this check fail.
    const tariffCents = view.mode === "internal" && view.fleetFareBreakdown ? 9000 : 0;
    expect(sumOfRows(view.priceBreakdownRows) + tariffCents).toBe(totalCents);
  }
});

it("never tells a partner who carries the order what the customer pays", () => {
  expect(priceFor("partner", handedOn)).toMatchObject({ mode: "carrier", totalCents: 8500 });
  for (const viewer of ["partner", "partnersDriver"] as const) {
    // The engagement alone, a private price and an assignment are different signs that the partner
    // carries the order; none of them may open the customer's price.
    for (const offer of [
      undefined,
      { privateCarrierPrice: eur(8500) },
      { assignment: { organizationId: "partner" } },
    ]) {
      // Searches the whole view as text, so the amount is found in whatever field it turns up.
      expect(JSON.stringify(priceFor(viewer, { ...handedOn, ...offer }))).not.toContain("10000");
    }
  }
});

it("shows a fleet what it keeps", () => {
  const internalOps = { allowedActions: [DispatchRowAction.EDIT_PRICE], accessorials: [] };
  const driver = { kind: AssignmentKind.FLEET_MEMBER, organizationId: "fleet" };
  // The margin is the customer's price less the partner's: 10000 - 8500 = 1500, and 1500 / 10000 =
  // 0.15.
  expect(priceFor("fleet", handedOn, { internalOps })).toMatchObject({
    canEditInternalPrice: true,
    buyPrice: { audience: "carrier", amountCents: 8500, canEdit: true, margin: { cents: 1500, share: 0.15 } },
  });
  // No internalOps are passed here, so no action allows a change of the price, and buyPriceVisible
  // takes the buying price away altogether.
  expect(priceFor("fleet", { ...fleetsOwn, assignment: driver }, { buyPriceVisible: false })).toMatchObject({
    canEditInternalPrice: false,
    buyPrice: null,
  });
});
