import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type Order,
  OrderDocumentAttachmentKind,
  OrderDocumentAttachmentSchema,
  OrderOrigin,
} from "#sdk/gen/orders/v1/order_pb";
import {
  BillingStatementLineSchema,
  BillingStatementSchema,
  OrganizationBillingConfigSchema,
} from "#sdk/gen/payments/v1/invoicing_pb";
import { PaymentInstrumentSchema } from "#sdk/gen/payments/v1/payment_method_setup_pb";
import { VoucherDiscountType, VoucherSchema } from "#sdk/gen/payments/v1/vouchers_pb";
import { issueOrderInvoices } from "../documents/fee-invoices";
import { netOf } from "../documents/tax-invoice";
import { seedFleetInvoices } from "../invoicing/seed-invoices";
import { dayAt } from "./days";
import { groupBy } from "./group-by";
import type { SeedWorld } from "./order-builder";
import { seedPayouts } from "./payouts";

const fareOf = (order: Order) => order.fareTotal?.amountCents ?? 0n;
const feeOf = (order: Order) => order.pricingSnapshot?.customerFee?.amountCents ?? 0n;
const sumFares = (orders: readonly Order[]) => orders.reduce((sum, order) => sum + fareOf(order), 0n);

/** How customers pay, and what they were billed. */
export function seedMoney(world: SeedWorld): void {
  seedPayers(world);
  seedFleetInvoices(world);
  seedStatements(world);
  seedPayouts(world);
  seedDocuments(world);
}

function seedPayers({ store, now }: SeedWorld): void {
  const config = create(OrganizationBillingConfigSchema, {
    organizationId: "org-bergmann",
    defaultBillingMode: "monthly_invoice",
    allowedBillingModes: ["pay_per_order", "wallet", "monthly_invoice"],
    invoiceEnabled: true,
    invoiceCadence: "monthly",
    statementPaymentTermsDays: 14,
    statementAttachments: "single_pdf",
    walletEnabled: true,
    expenseCodeRequired: true,
  });
  store.billingConfigs.put("org-bergmann", config, "org-bergmann");

  const cards = [
    { organizationId: "org-bergmann", brand: "mastercard", last4: "4444" },
    { organizationId: "org-hoffmann", brand: "visa", last4: "4242" },
  ];
  for (const { organizationId, ...card } of cards) {
    const expYear = now.getFullYear() + 2;
    const id = `card-${organizationId}`;
    const instrument = create(PaymentInstrumentSchema, {
      ...card,
      id,
      type: "card",
      expMonth: 9,
      expYear,
      isDefault: true,
    });
    store.paymentInstruments.put(id, instrument, organizationId);
  }

  const expiresAt = timestampFromDate(dayAt(now, 90, 23, 59));
  const { AMOUNT, PERCENT } = VoucherDiscountType;
  const vouchers = [
    { code: "RHEIN10", discountType: PERCENT, discountPercent: 10, maximumDiscountCents: 2_000n, expiresAt },
    {
      code: "KUECHE25",
      discountType: AMOUNT,
      discountAmountCents: 2_500n,
      minimumBookingCents: 10_000n,
      accountType: "business",
    },
    {
      code: "SOMMER5",
      discountType: AMOUNT,
      discountAmountCents: 500n,
      expiresAt: timestampFromDate(dayAt(now, -30, 12)),
    },
  ];
  for (const voucher of vouchers) {
    const id = `voucher-${voucher.code.toLowerCase()}`;
    store.vouchers.put(id, create(VoucherSchema, { ...voucher, id, currency: "EUR" }));
  }
}

/** What the business owes the platform: last month's statement, and the one that still runs. */
function seedStatements({ store, now }: SeedWorld): void {
  const delivered = store.orders
    .list("org-bergmann")
    .filter(({ status, billingMode }) => status === OrderStatus.COMPLETED && billingMode === "monthly_invoice");
  const byMonth = groupBy(delivered, ({ updatedAt }) =>
    (updatedAt ? timestampDate(updatedAt) : now).toISOString().slice(0, 7),
  );
  const currentMonth = now.toISOString().slice(0, 7);
  const lastIssued = [...byMonth.keys()]
    .filter((month) => month < currentMonth)
    .sort()
    .at(-1);
  for (const [month, orders] of byMonth) {
    const isOpen = month === currentMonth;
    const id = `statement-${month}`;
    const issuedAt = isOpen
      ? undefined
      : timestampFromDate(new Date(Date.parse(`${month}-28T08:00:00Z`) + 4 * 86_400_000));
    const begin = timestampFromDate(new Date(`${month}-01T08:00:00Z`));
    const total = sumFares(orders);
    // The newest one still waits for most of its money.
    const isDue = month === lastIssued;
    const dueAt = isDue ? timestampFromDate(dayAt(now, 9, 12)) : issuedAt;
    const payment = isDue ? { amountReceivedCents: total / 5n } : { amountReceivedCents: total, paidAt: issuedAt };
    const statement = create(BillingStatementSchema, {
      id,
      organizationId: "org-bergmann",
      status: isOpen ? "open" : isDue ? "issued" : "paid",
      ...(!isOpen && { dueAt, ...payment }),
      createdAt: begin,
      updatedAt: issuedAt ?? begin,
      statementNumber: isOpen ? "" : `TS-${month}-0117`,
      issuedAt,
      paymentMethodKind: "bank_transfer",
      fundingInstructions: {
        accountHolderName: "Trovela GmbH",
        iban: "DE02120300000000202051",
        bic: "BYLADEM1001",
        reference: `TS-${month}-0117`,
      },
      billingPeriod: month,
      currency: "EUR",
      totalAmountCents: total,
      lineCount: orders.length,
    });
    store.billingStatements.put(id, statement, "org-bergmann");
    for (const order of orders) {
      const line = create(BillingStatementLineSchema, {
        id: `${id}-${order.id}`,
        statementId: id,
        orderId: order.id,
        billingPeriod: month,
        completedAt: order.updatedAt,
        currency: "EUR",
        fareTotalCents: fareOf(order) - feeOf(order),
        feeTotalCents: feeOf(order),
        taxTotalCents: fareOf(order) - netOf(fareOf(order)),
        totalAmountCents: fareOf(order),
        expenseCode: order.expenseCode,
        projectCode: order.projectCode,
      });
      store.billingStatementLines.put(line.id, line, id);
    }
  }
}

/** Delivery notes of the fleet's orders, and the tax documents of the platform's. */
function seedDocuments(world: SeedWorld): void {
  const { store } = world;
  for (const order of store.orders.list()) {
    if (order.status !== OrderStatus.COMPLETED) continue;
    if (order.origin === OrderOrigin.MARKETPLACE) {
      issueOrderInvoices(world, order);
      continue;
    }
    const attachment = create(OrderDocumentAttachmentSchema, {
      id: `note-${order.id}`,
      fileName: `Lieferschein ${order.internalReference || order.id.slice(0, 6).toUpperCase()}.pdf`,
      kind: OrderDocumentAttachmentKind.DELIVERY_NOTE,
      contentType: "application/pdf",
      createdAt: order.createdAt,
    });
    store.orderAttachments.put(attachment.id, attachment, order.id);
  }
}
