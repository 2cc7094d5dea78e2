/*
 * Checks who is named around an order: whether it still waits for payment, who looks after it,
 * which carrier drives it, whom to ask and who booked it. The cases start from one pending
 * marketplace order and override the fields they are about. Where several sources could answer,
 * the fixtures contain competing entries, so the tests fix the order of precedence as well as the
 * result.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  MarketplaceClaimStatus,
  OrderOrigin,
  OrderPartyRole,
  OrderPartySource,
  OrderSchema,
  OrderVisibility,
  TrovelaHandlingMode,
} from "#sdk/gen/orders/v1/order_pb";
import { type BookerPresentation, type BookerViewer, resolveOrderBookerPresentation } from "./order-booker";
import {
  isOrderAwaitingOnlinePayment,
  pickDispatcherParty,
  resolveOrderFulfillmentParty,
  resolveOrderHandling,
  shortPersonName,
} from "./order-handling";

type OrderInit = MessageInitShape<typeof OrderSchema>;
/**
 * `fields` is spread last, so a case can replace the origin and the status too.
 */
const order = (fields: OrderInit = {}) =>
  create(OrderSchema, { origin: OrderOrigin.MARKETPLACE, status: OrderStatus.PENDING, ...fields });

// The first row is the one that waits. The others change a single circumstance that is enough to
// end the waiting.
it.each<[boolean, string, OrderInit]>([
  [true, "paid by card", {}],
  [false, "in cash", { paymentMethod: "cash" }],
  [false, "already offered to carriers", { visibility: OrderVisibility.MARKETPLACE }],
  [false, "on the monthly invoice", { billingMode: "monthly_invoice" }],
  [false, "free of charge", { pricingSnapshot: { quoteId: "q1" }, fareTotal: { amountCents: 0n } }],
  [false, "taken", { status: OrderStatus.ACCEPTED }],
])("waits for its payment: %s, %s", (waits, _name, fields) => {
  expect(isOrderAwaitingOnlinePayment(order({ paymentMethod: "stripe", ...fields }))).toBe(waits);
});

it("names who looks after an order", () => {
  const handling = { name: "Trovela", organizationId: "o1", mode: TrovelaHandlingMode.MANAGED };
  // Sent through `order` to turn the plain fields into the message type that
  // `resolveOrderHandling` takes.
  const { trovelaHandling } = order({ trovelaHandling: handling });
  const card = (status: string, hasDriver = false) =>
    resolveOrderHandling({ handling: trovelaHandling, status, hasDriver });
  // With MANAGED the platform is not the carrier, so the subtitle depends on the status: a driver
  // is announced once the order is accepted, a carrier is still sought while it is pending.
  expect(card("accepted")).toMatchObject({ awaitingDriver: true, subtitleKey: "orderHandling.driverDetailsFollow" });
  expect(card("pending")).toMatchObject({ principal: false, subtitleKey: "orderHandling.carrierPending" });
  expect(card("accepted", true)?.awaitingDriver).toBe(false);
});

const claim = { status: MarketplaceClaimStatus.CLAIMED, fleetName: "Lahn Kurier", organizationId: "f1" };

// The second row puts the claim on hold, which leaves the fleet name from the driver. The third
// has a claim as well as a party, and the party wins.
it.each<[string | undefined, OrderInit]>([
  ["claim", { marketplaceClaim: claim }],
  ["driverSnapshot", { marketplaceClaim: { ...claim, opsHold: true } }],
  [
    "party",
    {
      marketplaceClaim: claim,
      parties: [{ role: OrderPartyRole.FULFILLMENT_ORG, organizationType: "fleet", organizationName: "Rhein" }],
    },
  ],
])("takes the carrier from the %s", (source, fields) => {
  // The driver's fleet is passed in every row, so the first and third also show that it ranks
  // below claim and party.
  expect(resolveOrderFulfillmentParty(order(fields), { fleetName: "Rheinland", fleetLogoUrl: "" }).source).toBe(source);
});

it("asks the dispatcher who assigned the order, never its driver", () => {
  const dispatcher = (userId: string, source: OrderPartySource) => ({
    role: OrderPartyRole.DISPATCHER_USER,
    userId,
    source,
  });
  // The driver stands before "assigned" with the same source; picking by source before leaving the
  // driver out would return the wrong person.
  const parties = [
    dispatcher("placed", OrderPartySource.ORDER_CREATE),
    dispatcher("drives", OrderPartySource.ASSIGNMENT),
    dispatcher("assigned", OrderPartySource.ASSIGNMENT),
  ];
  expect(pickDispatcherParty(order({ parties, assignment: { driverUserId: "drives" } }))?.userId).toBe("assigned");
  // Without the third entry the driver is the only one from the assignment, so the search moves on
  // to whoever placed the order.
  expect(
    pickDispatcherParty(order({ parties: parties.slice(0, 2), assignment: { driverUserId: "drives" } }))?.userId,
  ).toBe("placed");
});

const person = { role: OrderPartyRole.CUSTOMER_USER, displayName: "Jana Hoffmann", userId: "u1" };
const company = {
  role: OrderPartyRole.CUSTOMER_ORG,
  organizationName: "Bergmann Küchen",
  organizationType: "business",
};

// Rows list just the fields they are about. " jana  hoffmann" differs from the booker in case and
// spacing alone and so counts as the same person, not as a separate contact. "guest:7" must not be
// linked as a user account, and the unknown channel "fax" is shown as the guest portal.
it.each<[string, OrderInit, BookerViewer, Partial<BookerPresentation>]>([
  [
    "a company and the person to call",
    { parties: [person, company], bookerContact: { name: "Karsten", phone: "0221", email: "k@b.example" } },
    {},
    { primaryName: "Bergmann Küchen", bookingContactName: "Karsten", contactDetail: "0221 · k@b.example" },
  ],
  [
    "a person who is the contact",
    { parties: [person], bookerContact: { name: " jana  hoffmann" } },
    {},
    { primaryName: "Jana Hoffmann", bookingContactName: undefined, linkedUserId: "u1" },
  ],
  [
    "a guest through a way we do not know",
    { userId: "guest:7", bookingChannel: "fax", bookerContact: { phone: "0221" } },
    {},
    { primaryName: "0221", intakeKey: "guestPortal", linkedUserId: undefined },
  ],
  [
    "the viewer's own company",
    { organizationId: "b1", userId: "u2" },
    { activeOrganizationId: "b1", activeOrganizationType: "business", activeOrganizationName: "Bergmann" },
    { primaryName: "Bergmann", isCurrentAccount: true, intakeKey: "account" },
  ],
  [
    "a customer that the fleet typed in",
    { origin: OrderOrigin.FLEET_INTERNAL, organizationId: "f1", crmContext: { crmAccountDisplayName: "Möbel Kern" } },
    { activeOrganizationId: "f1", activeOrganizationType: "fleet", activeOrganizationName: "Rheinland" },
    { primaryName: "Möbel Kern", isCurrentAccount: false, intakeKey: "manual" },
  ],
])("booked by %s", (_name, fields, viewer, booker) => {
  expect(resolveOrderBookerPresentation(order(fields), viewer)).toMatchObject(booker);
});

it("shortens names", () => {
  // Middle names are skipped, the initial is put in upper case, and a single or empty name gets no
  // initial.
  expect([" Jana ", "Anna Maria berg", ""].map(shortPersonName)).toEqual(["Jana", "Anna B.", ""]);
});
