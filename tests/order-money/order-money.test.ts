/*
 * Checks the arithmetic behind the prices and receipts that different people see of an order,
 * without opening a page. One platform serves all tests: a connection for each person is made
 * beforehand, orders are fetched as that person, and the app's own functions then turn them into a
 * price view. The first test adds up the rows of these views and receipts, and the second checks
 * that a partner's view keeps the customer's price to itself. What a person may see is decided by
 * the viewer data here together with the order, so both have to fit the person who fetched it.
 */
import { createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import {
  buildOrderPricingView,
  carriesForeignOrder,
  isFleetInternalOrder,
  isOrderOwnedBy,
  type OrderDetailContext,
  resolveOrderDetailViewerPolicy,
  settlementReceiptRows,
  sumOfRows,
  tariffRouteCents,
} from "#app/orders";
import { type Platform, startPlatform, transportFor } from "#platform";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";

type Viewer = { organizationId: string; context: OrderDetailContext; organizationType: string; roles: string };

/**
 * The keys are also the first part of the sign-in addresses. Checking the table with "satisfies"
 * keeps the keys literal, so a test that names an unknown person doesn't compile.
 */
const viewers = {
  "jana.hoffmann": {
    organizationId: "org-hoffmann",
    context: "personal",
    organizationType: "personal",
    roles: "owner",
  },
  "karsten.bergmann": {
    organizationId: "org-bergmann",
    context: "business",
    organizationType: "business",
    roles: "owner",
  },
  "tobias.arndt": {
    organizationId: "org-rheinland",
    context: "fleet",
    organizationType: "fleet",
    roles: "fleet_dispatcher",
  },
  "anton.weber": {
    organizationId: "org-rheinland",
    context: "fleet-driver",
    organizationType: "fleet",
    roles: "driver",
  },
  "holger.lahn": { organizationId: "org-lahn", context: "fleet", organizationType: "fleet", roles: "owner" },
  "emre.yildiz": { organizationId: "org-yildiz", context: "driver", organizationType: "driver", roles: "owner" },
} satisfies Record<string, Viewer>;

let platform: Platform;
const transports = new Map<string, Transport>();
/**
 * The cast holds once the setup has run, for it stores a connection for each person in the table.
 */
const ordersOf = (person: string) => createClient(OrderService, transports.get(person) as Transport);

beforeAll(async () => {
  platform = await startPlatform();
  for (const person of Object.keys(viewers)) {
    transports.set(person, await transportFor(platform, `${person}@trovela.example`));
  }
});
afterAll(() => platform.stop());

/**
 * Decides first what the viewer may see and then builds the view from that. The organization's id
 * is split off because it is compared with the order, while the rest of the viewer goes to the
 * policy unchanged.
 */
function priceFor(order: Order, { organizationId, ...who }: Viewer) {
  const isInternalOrder = isFleetInternalOrder(order);
  const policy = resolveOrderDetailViewerPolicy({
    ...who,
    isInternalOrder,
    carriesPartnerOrder: isInternalOrder && carriesForeignOrder(order, organizationId),
    isPlacedByCurrentAccount: isOrderOwnedBy(order, organizationId),
  });
  return buildOrderPricingView({
    order,
    isInternalOrder,
    showCustomerFareSection: policy.canViewCustomerFare,
    canViewCarrierPrice: policy.kind !== "fleet-driver",
    canViewInternalBilling: policy.canViewInternalBilling,
    viewerOrganizationId: organizationId,
    maximumPriorityFeeCents: 50_000,
    labels: {
      transport: "Transport",
      serviceFee: "Service fee",
      priorityFee: "Priority fee",
      cargoInsurance: "Insurance",
      extras: "Extras",
      // Returns the key itself, as the wording of a row has no part in the sums.
      discount: (key) => key,
    },
    locale: "en",
  });
}

/**
 * Which list is asked for depends on the role: drivers get their own list and customers theirs,
 * while a fleet's orders are spread over two lists that are joined here.
 */
async function everyOrderOf(person: string, { context, organizationId }: Viewer): Promise<Order[]> {
  const client = ordersOf(person);
  const limit = 500;
  if (context === "fleet-driver" || context === "driver") {
    return (await client.listDriverOrders({ limit, organizationId })).orders;
  }
  if (context !== "fleet") return (await client.listOrders({ limit })).orders;
  const lists = await Promise.all([
    client.listInternalOrders({ limit }),
    client.listCapturedMarketplaceOrders({ limit }),
  ]);
  return lists.flatMap(({ orders }) => orders);
}

it.each([
  ["jana.hoffmann", ["customer"]],
  ["karsten.bergmann", ["customer"]],
  // What customers book with his fleet shows what they pay.
  ["tobias.arndt", ["customer", "internal"]],
  ["anton.weber", ["hidden"]],
  ["holger.lahn", ["carrier", "internal"]],
  ["emre.yildiz", ["earnings"]],
] as const)("adds up every price and receipt that %s sees", async (person, expectedModes) => {
  const viewer = viewers[person];
  const orders = await everyOrderOf(person, viewer);
  // Without this, a person with no orders would pass, since the loop would check nothing.
  expect(orders.length).toBeGreaterThan(0);
  const modes = new Set<string>();
  for (const order of orders) {
    const view = priceFor(order, viewer);
    modes.add(view.mode);
    if ("priceBreakdownRows" in view && view.priceBreakdownRows.length > 0) {
      // In an internal view with a tariff the price for the route is kept apart from the rows, so
      // it is added before comparing with the total. In the other cases the rows alone have to
      // make the total, hence the 0.
      const tariffCents =
        view.mode === "internal" && view.fleetFareBreakdown ? tariffRouteCents(view.fleetFareBreakdown) : 0;
      expect(sumOfRows(view.priceBreakdownRows) + tariffCents).toBe(view.totalCents);
    }
    const receipt = settlementReceiptRows(order);
    // Cash receipts are left out, and a receipt of a single row has no parts to add up.
    if (!receipt || receipt.cash || receipt.rows.length === 1) continue;
    // The last row is the payout and the rows before it have to add up to it, deductions being
    // negative: 10000 and -1500 would need a payout of 8500.
    const [payout] = receipt.rows.slice(-1);
    const parts = receipt.rows.slice(0, -1);
    expect(parts.reduce((sum, { amountCents }) => sum + amountCents, 0n)).toBe(payout?.amountCents);
  }
  // The modes come out sorted, so the expected lists above have to be in alphabetical order. A
  // mode too many fails just like a missing one.
  expect([...modes].sort()).toEqual(expectedModes);
});

it("tells a partner what he gets, not what the customer pays", async () => {
  // Two prices that cannot be confused: the customer pays 12345 cents, the partner who drives gets
  // 8500.
  const { order } = await ordersOf("tobias.arndt").createInternalOrder({
    clientIntentId: "handed-on",
    pickup: { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 },
    dropoff: { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 },
    vehicleTypeId: "long-van",
    pricing: { case: "agreedPriceCents", value: 12_345n },
    carrierOffer: { carrierOrganizationId: "org-lahn", agreedPrice: { amountCents: 8500n, currency: "EUR" } },
  });
  // The fleet that hands the order on sees both amounts, its own total and what it pays the
  // carrier.
  expect(order && priceFor(order, viewers["tobias.arndt"])).toMatchObject({
    mode: "internal",
    totalCents: 12_345,
    buyPrice: { audience: "carrier", amountCents: 8500 },
  });
  // Fetched again as the partner, so this is the order as the platform gives it to him. The last
  // check uses the fleet's copy instead, which does hold the customer's price.
  const { order: seen } = await ordersOf("holger.lahn").getOrder({ id: order?.id });
  expect(seen && priceFor(seen, viewers["holger.lahn"])).toMatchObject({ mode: "carrier", totalCents: 8500 });
  // Not even if the platform told too much.
  expect(order && JSON.stringify(priceFor(order, viewers["holger.lahn"]))).not.toContain("12345");
});
