/*
 * Turns a delivered order into the invoice that its carrier owes the customer. The amounts start
 * from the order's money split: the platform's fee and the insurance premium come off what is due,
 * and the rest is divided into net and tax. One display object is built once and serves both the
 * document and its first revision, so the two agree. The document is filed under an id made from
 * the order's id, and the read check compares a caller with the two organizations named on it.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  type Document,
  DocumentFormat,
  DocumentRenderStatus,
  DocumentSchema,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { AuthTables } from "../auth/auth-tables";
import type { Caller } from "../auth/caller";
import { moneyOf, TAX_BPS } from "../orders/order-money";
import type { Store } from "../store/store";

/**
 * Added to the count of listed documents: with none there the first invoice is TR-3101, with two
 * it is TR-3103.
 */
const FIRST_NUMBER = 3101;

/**
 * The rate is in basis points, so 10,000 stands for the net share. BigInt division drops the
 * fraction: at a rate of 1,900, a gross of 1,000 cents gives 840 net.
 */
export const netOf = (grossCents: bigint) => (grossCents * 10_000n) / (10_000n + TAX_BPS);

/** Invoices are read by whoever issued them and whoever gets them. */
export const concerns = (document: Document, { organizationId }: Caller): boolean =>
  [document.organizationId, document.recipientOrganizationId].includes(organizationId);

/** The carrier's invoice to the customer of a delivered order, written by the platform and kept. */
export function issueTaxInvoice({ store, accounts }: { store: Store; accounts: AuthTables }, order: Order): Document {
  const nameOf = (id = "") => String(accounts.organization.find((row) => row.id === id)?.name ?? "");
  // Read before the put at the end, so this document does not count itself.
  const documentNumber = `TR-${FIRST_NUMBER + store.documents.list().length}`;
  // The day in UTC, cut from the ISO text. It serves as both ends of the service period.
  const day = order.updatedAt ? timestampDate(order.updatedAt).toISOString().slice(0, 10) : "";
  const id = `tax-document-${order.id}`;
  // The platform bills its own fee, and the insurance.
  const { due, fee, premium } = moneyOf(order);
  // With 12,000 due, a fee of 1,500 and a premium of 500, the carrier's invoice is over 10,000
  // cents.
  const gross = due - fee - premium;
  // The tax is gross less net, not a second rounded division, so net and tax add up to the gross
  // to the cent. The whole gross counts as prepaid, which leaves nothing due.
  const display = {
    issuedAt: order.updatedAt,
    sourceDocumentId: id,
    servicePeriodStart: day,
    servicePeriodEnd: day,
    sourceOrderIds: [order.id],
    payment: { prepaidAmountCents: gross, amountDueCents: 0n, paymentMethodType: order.payment?.paymentMethodType },
    invoiceDocumentType: InvoiceDocumentKind.INVOICE,
    documentNumber,
    issuerLegalName: nameOf(order.assignment?.organizationId),
    recipientLegalName: nameOf(order.organizationId),
    netTotalCents: netOf(gross),
    taxTotalCents: gross - netOf(gross),
    grossTotalCents: gross,
    currency: "EUR",
  };
  const artifact = { format: DocumentFormat.PDF_A3, contentType: "application/pdf", fileName: `${documentNumber}.pdf` };
  const document = create(DocumentSchema, {
    id,
    kind: DocumentType.CUSTOMER_TAX_INVOICE,
    sourceResourceType: "order_tax_document",
    sourceResourceId: order.id,
    organizationId: order.assignment?.organizationId,
    recipientOrganizationId: order.organizationId,
    display,
    latestRevision: {
      id: `${id}-1`,
      revisionNumber: 1,
      state: DocumentRenderStatus.FINAL,
      createdAt: order.updatedAt,
      finalizedAt: order.updatedAt,
      artifacts: [{ id: `${id}-pdf`, ...artifact }],
      display,
    },
  });
  return store.documents.put(id, document, document.organizationId);
}
