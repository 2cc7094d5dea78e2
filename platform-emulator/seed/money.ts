/*
 * Seeds the billing side of a world whose orders are already in the store. `seedMoney` runs the
 * steps one after another on the same store: payment means and vouchers, fleet invoices,
 * statements, payouts, and documents. Statements and documents both pick out completed orders.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderDocumentAttachmentKind, OrderDocumentAttachmentSchema, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { OrganizationBillingConfigSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import { PaymentInstrumentSchema } from "#sdk/gen/payments/v1/payment_method_setup_pb";
import { VoucherDiscountType, VoucherSchema } from "#sdk/gen/payments/v1/vouchers_pb";
import { issueOrderInvoices } from "../documents/fee-invoices";
import { seedFleetInvoices } from "../invoicing/seed-invoices";
import { addToStatement, issueStatements } from "../payments/statements";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";
import { seedPayouts } from "./payouts";
import type { SeedSize } from "./seed-store";

/** How customers pay, and what they were billed. */
export function seedMoney(world: SeedWorld, size: SeedSize): void {
  seedPayers(world);
  seedFleetInvoices(world, size);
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
  // The organization is split off because it is the owner under which the card is stored, not a
  // field of the card itself.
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
  // Amounts are bigint cents, so 2_500n is 25 euros. The last voucher's date lies 30 days back,
  // which puts an expired one beside those that still work.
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
  const organizationId = "org-bergmann";
  for (const order of store.orders.list(organizationId)) {
    const isBilled = order.status === OrderStatus.COMPLETED && order.billingMode === "monthly_invoice";
    // The order's last update serves as the day of the charge, and `now` steps in when there is
    // none.
    if (isBilled) addToStatement({ store }, order, order.updatedAt ? timestampDate(order.updatedAt) : now);
  }
  // Issuing has to wait until every order has been added, and the list below has to be read after
  // it, since it keeps only statements with the status "issued".
  issueStatements({ store }, organizationId, now);
  // Periods are compared as text, so their text order must be their order in time. `filter` makes
  // a new array, so `sort` and `pop` leave the store's own list alone.
  const issued = store.billingStatements
    .list(organizationId)
    .filter(({ status }) => status === "issued")
    .sort((a, b) => a.billingPeriod.localeCompare(b.billingPeriod));
  const newest = issued.pop();
  // All but the newest are settled in full, with issue, due and payment date on the same moment.
  for (const statement of issued) {
    statement.status = "paid";
    statement.amountReceivedCents = statement.totalAmountCents;
    statement.paidAt = statement.dueAt = statement.issuedAt;
  }
  // Without an issued statement there is nothing to leave open. Otherwise a fifth counts as
  // received, and bigint division drops the remainder: 2_469n of 12_349n cents.
  if (!newest) return;
  // The newest one still waits for most of its money.
  newest.amountReceivedCents = newest.totalAmountCents / 5n;
  // Nine days ahead, so the open statement is not yet overdue.
  newest.dueAt = timestampFromDate(dayAt(now, 9, 12));
}

/** Delivery notes of the fleet's orders, and the tax documents of the platform's. */
function seedDocuments(world: SeedWorld): void {
  const { store } = world;
  for (const order of store.orders.list()) {
    if (order.status !== OrderStatus.COMPLETED) continue;
    // Marketplace orders get their invoices and stop here, so the delivery note below is made only
    // for orders of any other origin.
    if (order.origin === OrderOrigin.MARKETPLACE) {
      issueOrderInvoices(world, order);
      continue;
    }
    // An order without a reference of its own is named by the first six characters of its id, so
    // "ab12cd34" gives "Lieferschein AB12CD.pdf". The attachment's id follows from the order's,
    // which makes one note per order.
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
