import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { CashCollectionOutcome, OrderOrigin, OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { moneyOf } from "./order-money";
import { settlementOf } from "./settlement";

const euro = (amountCents: bigint) => ({ amountCents, currency: "EUR" });
const { COLLECTED_PARTIAL, NOT_COLLECTED } = CashCollectionOutcome;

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
const inCash = (outcome: CashCollectionOutcome, cents = 0n) => ({
  paymentMethod: "cash",
  cashCollection: { required: true, expectedAmount: euro(10_900n), reportedAmount: euro(cents), outcome },
});

type Case = { name: string; order: MessageInitShape<typeof OrderSchema>; tip?: bigint } & Record<
  "due" | "cash" | "transport" | "fee" | "commission" | "earned",
  bigint
>;
const whole = { due: 10_900n, cash: 0n, transport: 10_000n, fee: 400n, commission: 1_200n, earned: 8_800n };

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
  expect(settlementOf(priced, tip).summary).toMatchObject({
    customerFeeCents: fee,
    commissionCents: commission,
    platformFeeCents: fee + commission,
    netCents: earned,
    grossCents: earned + fee + commission,
  });
});

it("adds the tax to what a fleet has agreed with its own customer", () => {
  const order = create(OrderSchema, { origin: OrderOrigin.FLEET_INTERNAL, fareTotal: euro(20_000n) });
  expect(moneyOf(order)).toMatchObject({ due: 23_800n, cash: 0n });
  expect(moneyOf(create(OrderSchema, { ...order, paymentMethod: "cash" }))).toMatchObject({ cash: 23_800n });
});
