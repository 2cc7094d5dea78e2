/*
 * Checks how the money of an order is divided, first by pure calculation and then through the
 * services. The table feeds bare orders to moneyOf and settlementOf, which need no platform. The
 * second group shares one running platform, reads and changes its store directly to reach states
 * such as paid or completed, and then looks at what the services make of them. Amounts are bigint
 * cents throughout.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CarrierOfferAnswer,
  CashCollectionOutcome,
  type Order,
  OrderOrigin,
  OrderPartyRole,
  OrderPartySchema,
  OrderSchema,
  OrderService,
} from "#sdk/gen/orders/v1/order_pb";
import { FleetInvoiceService } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { type Platform, startPlatform, transportFor } from "..";
import { moneyOf } from "./order-money";
import { settlementOf } from "./settlement";

const euro = (amountCents: bigint) => ({ amountCents, currency: "EUR" });
const { COLLECTED_PARTIAL, NOT_COLLECTED } = CashCollectionOutcome;

/**
 * A marketplace fare already contains the tax, so 10_400 is due as it stands. Less the fee of 400,
 * this leaves 10_000 for the transport.
 */
const plain = {
  origin: OrderOrigin.MARKETPLACE,
  paymentMethod: "stripe",
  fareTotal: euro(10_400n),
  pricingSnapshot: { customerFee: euro(400n) },
};
/** 100 € for the transport, 4 € for the platform, 30 € for the insurance, less 25 €. */
const insured = {
  ...plain,
  fareTotal: euro(10_900n),
  pricingSnapshot: { customerFee: euro(400n), discountTotal: euro(2_500n) },
  cargoInsurance: { premiumCents: 3_000n },
};
/**
 * Reports nothing as taken unless told otherwise. The expected amount stays at 10_900 in all the
 * cases, which does no harm to the unpaid one: NOT_COLLECTED makes the cash zero before any amount
 * is read.
 */
const inCash = (outcome: CashCollectionOutcome, cents = 0n) => ({
  paymentMethod: "cash",
  cashCollection: { required: true, expectedAmount: euro(10_900n), reportedAmount: euro(cents), outcome },
});

/**
 * The order and the optional tip go in, and the six amounts are what must come out. Record makes
 * all six required, so a new case cannot leave one unchecked.
 */
type Case = { name: string; order: MessageInitShape<typeof OrderSchema>; tip?: bigint } & Record<
  "due" | "cash" | "transport" | "fee" | "commission" | "earned",
  bigint
>;
/**
 * The result when nothing is missing: 10_900 due, less 400 fee and 3_000 premium, plus the 2_500
 * voucher, is 10_000 for the transport. Of this 1_200 is commission and 8_800 is earned. Cases
 * spread it first and then override what differs, so an override must come after the spread.
 */
const whole = { due: 10_900n, cash: 0n, transport: 10_000n, fee: 400n, commission: 1_200n, earned: 8_800n };

// Missing cash is taken from the platform's share before the driver's. With 7_000 in cash and the
// 2_500 voucher there are 9_500 to share: 8_800 earned, 400 fee, and 300 left as commission. With
// 5_000 there are 7_500, less than the 8_800, so he gets all of it and fee and commission fall to
// zero.
it.each<Case>([
  { name: "without anything else", order: plain, ...whole, due: 10_400n },
  { name: "insured, with a voucher", order: insured, ...whole },
  { name: "with a tip", order: insured, tip: 500n, ...whole, earned: 9_300n },
  {
    name: "in cash, all of it",
    order: { ...insured, ...inCash(CashCollectionOutcome.UNSPECIFIED, 10_900n) },
    ...whole,
    cash: 10_900n,
  },
  {
    name: "in cash, without the premium",
    order: { ...insured, ...inCash(COLLECTED_PARTIAL, 7_900n) },
    ...whole,
    cash: 7_900n,
  },
  {
    name: "in cash, with a part of the fees",
    order: { ...insured, ...inCash(COLLECTED_PARTIAL, 7_000n) },
    ...whole,
    cash: 7_000n,
    commission: 300n,
  },
  {
    name: "in cash, less than he earns",
    order: { ...insured, ...inCash(COLLECTED_PARTIAL, 5_000n) },
    ...whole,
    cash: 5_000n,
    fee: 0n,
    commission: 0n,
    earned: 7_500n,
  },
  {
    name: "in cash that nobody paid",
    order: { ...plain, ...inCash(NOT_COLLECTED) },
    ...whole,
    due: 10_400n,
    fee: 0n,
    commission: 0n,
    earned: 0n,
  },
])("shares an order out: $name", ({ order, tip, due, cash, transport, fee, commission, earned }) => {
  const priced = create(OrderSchema, order);
  expect(moneyOf(priced)).toMatchObject({ due, cash, transport });
  // The gross amount is the sum of the three shares, without the premium: 8_800 + 400 + 1_200 =
  // 10_400 for the insured order.
  expect(settlementOf(priced, tip).summary).toMatchObject({
    customerFeeCents: fee,
    commissionCents: commission,
    platformFeeCents: fee + commission,
    netCents: earned,
    grossCents: earned + fee + commission,
  });
});

describe("of a fleet's own order", () => {
  let platform: Platform;
  const transports: Record<string, Transport> = {};
  // Looks the transport up when called, so it works inside the tests but not before beforeAll has
  // signed the people in.
  const orders = (person: string) => createClient(OrderService, transports[person] as Transport);
  beforeAll(async () => {
    platform = await startPlatform();
    for (const person of ["sabine.kessler", "emre.yildiz", "karsten.bergmann"]) {
      transports[person] = await transportFor(platform, `${person}@trovela.example`);
    }
  });
  afterAll(() => platform.stop());

  const newOrder = {
    pickup: { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 },
    dropoff: { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 },
    vehicleTypeId: "long-van",
    pricing: { case: "agreedPriceCents" as const, value: 20_000n },
  };

  it("has the driver collect today's price with its tax, and the invoice ask for the rest", async () => {
    const fleet = orders("sabine.kessler");
    // Needs an order with both a driver and a customer record: the driver is assigned to the new
    // order, and the customer is lent to it before it is invoiced.
    const known = platform.store.orders
      .list("org-rheinland")
      .find(({ assignment, crmContext }) => assignment?.driverUserId && crmContext);
    const assignment = { driverUserId: known?.assignment?.driverUserId };
    const request = { ...newOrder, clientIntentId: "in-cash", driverCollectsCash: true, assignment };
    const { order } = await fleet.createInternalOrder(request);
    const id = order?.id ?? "";
    // The agreed price is without tax: 20_000 plus 19 % is 23_800. After the rise to 26_000 the
    // driver has to collect 30_940.
    expect(order?.cashCollection?.expectedAmount?.amountCents).toBe(23_800n);
    // As long as the driver is to collect cash, the price can change but not be removed.
    await expect(fleet.updateInternalOrderPrice({ id, clearPrice: true })).rejects.toThrow("price");
    const dearer = await fleet.updateInternalOrderPrice({ id, priceCents: 26_000n });
    expect(dearer.order?.cashCollection?.expectedAmount?.amountCents).toBe(30_940n);

    await fleet.driverRecordCashCollection({ orderId: id, outcome: COLLECTED_PARTIAL, reportedAmount: euro(20_000n) });
    const stored = platform.store.orders.get(id) as Order;
    // Written straight into the stored order, which spares the test the whole delivery. It has to
    // happen before the invoice is created from the order.
    stored.status = OrderStatus.COMPLETED;
    stored.crmContext = known?.crmContext;
    const invoices = createClient(FleetInvoiceService, transports["sabine.kessler"] as Transport);
    const { invoice: draft } = await invoices.createFleetInvoiceFromOrders({ orderIds: [id] });
    const { invoice } = await invoices.issueFleetInvoice({ invoiceId: draft?.id, expectedVersion: draft?.version });
    // The invoice keeps the full 30_940 and counts the 20_000 in cash as paid, which leaves 10_940
    // open.
    expect(invoice).toMatchObject({ grossTotalCents: 30_940n, paidCents: 20_000n });
  });

  it("pays back what a customer has paid on the fleet's page, also when the price has risen since", async () => {
    const fleet = orders("sabine.kessler");
    const { order } = await fleet.createInternalOrder({ ...newOrder, clientIntentId: "paid" });
    const id = order?.id ?? "";
    const payment = { status: PaymentStatus.SUCCEEDED, paymentId: "on-page" };
    // Stands in for a payment on the page. The order gets the payment's id, and the value stored
    // under that id holds the amount as a string, 20_000 with tax.
    Object.assign(platform.store.orders.get(id)?.payment ?? {}, payment);
    platform.store.values.set("payment/on-page", { amountCents: "23800" });
    await fleet.updateInternalOrderPrice({ id, priceCents: 26_000n });
    await fleet.cancelOrder({ id });
    // The refund follows the 23_800 that were paid, not the 30_940 that the order costs by now.
    expect(platform.store.refunds.list(id)).toMatchObject([{ amount: { amountCents: 23_800n } }]);
  });

  it("tells a partner his new price, and nobody else", async () => {
    const fleet = orders("sabine.kessler");
    const carrierOffer = { carrierOrganizationId: "org-yildiz", agreedPrice: euro(15_000n) };
    const { order } = await fleet.createInternalOrder({ ...newOrder, clientIntentId: "handed-on", carrierOffer });
    const id = order?.id ?? "";
    await orders("emre.yildiz").answerCarrierOffer({ id, answer: CarrierOfferAnswer.ACCEPT });
    await fleet.updateInternalOrderBuyPrice({ id, priceCents: 16_000n });
    // The partner sees the new buying price as his fare, not the 20_000 at which the fleet sells
    // the transport.
    expect((await orders("emre.yildiz").getOrder({ id })).order?.fareTotal?.amountCents).toBe(16_000n);

    const customer = { role: OrderPartyRole.CUSTOMER_ORG, organizationId: "org-bergmann" };
    // Makes the third organization the customer of this order, so that the same order can be read
    // from his side.
    (platform.store.orders.get(id) as Order).parties.push(create(OrderPartySchema, customer));
    const { order: booked } = await orders("karsten.bergmann").getOrder({ id });
    // The customer sees the selling price with tax, 23_800, unmoved by the new buying price. What
    // the partner gets is left out of his answer.
    expect(booked?.fareTotal?.amountCents).toBe(23_800n);
    expect(booked?.carrierEngagement?.agreedPrice).toBeUndefined();
  });
});
