/*
 * Checks what is asked of the archive for a month and how its answer becomes a page. One builder
 * wraps a single document around a shared set of display fields, and each case changes only the
 * field it is about. So a result that differs comes from that one change.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import {
  DocumentFormat,
  DocumentRenderStatus,
  DocumentType,
  ListDocumentsResponseSchema,
} from "#sdk/gen/documents/v1/documents_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import { taxDocumentListRequest, toSupplierTaxDocumentPage } from "./supplier-tax-documents";

it("asks for one month, or for all", () => {
  // December shows the turn of the year: the period ends on the first day of the next month, here
  // 2027-01-01. The spaces around the page token are trimmed.
  const december = { servicePeriodFrom: "2026-12-01", servicePeriodTo: "2027-01-01", pageToken: "50" };
  expect(taxDocumentListRequest({ month: "month:2026-12", pageToken: " 50 " })).toMatchObject(december);
  expect(taxDocumentListRequest()).toMatchObject({ servicePeriodFrom: "", servicePeriodTo: "", pageToken: "" });
});

/**
 * Every display field without which the conversion throws is filled here. A case that sets one of
 * them to undefined therefore fails on exactly that field.
 */
const display = {
  issuedAt: timestampFromDate(new Date(0)),
  sourceDocumentId: "t1",
  invoiceDocumentType: InvoiceDocumentKind.INVOICE,
  payment: { prepaidAmountCents: 0n, amountDueCents: 0n },
  documentNumber: "TR-1",
  issuerLegalName: "Rheinland Transporte GmbH",
  recipientLegalName: "Bergmann Küchen GmbH",
  netTotalCents: 100n,
  taxTotalCents: 19n,
  grossTotalCents: 119n,
  currency: "eur",
};

/**
 * A change replaces whole top-level fields: a new payment object is not merged with the one above.
 */
function pageWith(change: object, kind = DocumentType.SUPPLIER_SELF_BILL) {
  const latestRevision = {
    state: DocumentRenderStatus.RENDERING,
    artifacts: [{ id: "a1", format: DocumentFormat.PDF_A3 }],
  };
  const source = { sourceResourceType: "order_tax_document", sourceResourceId: "o1" };
  const document = { id: "d1", kind, ...source, latestRevision, display: { ...display, ...change } };
  return toSupplierTaxDocumentPage(
    create(ListDocumentsResponseSchema, { documents: [document], unindexedRevisionCount: 1 }),
  );
}

// The third case names no prepaid amount, which is not above zero, so the invoice counts as open.
it.each([
  { change: {}, payment: { status: "settled" } },
  { change: { payment: { prepaidAmountCents: 1n, amountDueCents: 1n } }, payment: { status: "partially_settled" } },
  { change: { payment: { amountDueCents: 1n } }, payment: { status: "open" } },
  { change: { invoiceDocumentType: InvoiceDocumentKind.CREDIT_NOTE }, payment: null },
])("a document with $change is $payment", ({ change, payment }) => {
  const [document] = pageWith(change).documents;
  if (payment) expect(document?.payment).toMatchObject(payment);
  else expect(document?.payment).toBeNull();
});

it("shows what the archive holds, and no half documents", () => {
  const page = pageWith({});
  expect(page).toMatchObject({
    incompletePeriodCoverage: true,
    nextPageToken: null,
    documents: [{ orderId: "o1", currency: "EUR", renditions: [{ format: "zugferd_pdf", canDownload: false }] }],
  });
  // This kind is asked for in the request but has no name on the page, so its document is left out
  // without an error. A missing required field, in contrast, fails the whole page.
  expect(pageWith({}, DocumentType.FLEET_SUBSCRIPTION_INVOICE).documents).toEqual([]);
  expect(() => pageWith({ issuedAt: undefined })).toThrow("Supplier tax-document response is missing issued_at.");
  expect(() => pageWith({ grossTotalCents: undefined })).toThrow("missing gross_total_cents");
});
