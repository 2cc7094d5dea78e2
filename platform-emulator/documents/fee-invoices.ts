/*
 * Issues the platform's own invoices into the store and reads them back for those they concern.
 * Monthly commission and per-order service fees both go through issue, which stores the newest
 * revision on the document and the earlier ones separately. Order invoices come about lazily:
 * issueDueInvoices runs when an order's documents are read. No file is written at issue; download
 * has archiveInvoice do that before it hands out the link.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type Document,
  type DocumentDownload,
  DocumentFormat,
  DocumentRenderStatus,
  type DocumentRevision,
  DocumentSchema,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import { type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { AuthTables } from "../auth/auth-tables";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { moneyOf } from "../orders/order-money";
import { notFound } from "../rpc/refusal";
import type { Store } from "../store/store";
import { archiveInvoice, downloadKept } from "./invoice-files";
import { concerns, issueTaxInvoice, netOf } from "./tax-invoice";

const PLATFORM_NAME = "Trovela GmbH";
const COMMISSION = "monthly_commission_invoice";
/**
 * Besides naming the issuer, this id is how isOne tells the platform's invoices from other stored
 * documents.
 */
const PLATFORM_ID = "org-trovela";

type Issuing = { store: Store; accounts: AuthTables };
type Invoice = {
  id: string;
  kind: DocumentType;
  sourceResourceType: string;
  /** By default the invoice itself. */
  sourceResourceId?: string;
  number: string;
  recipientId: string;
  issuedAt: Date;
  period: [from: string, to: string];
  orderIds: string[];
  grossCents: bigint;
  /** How often it was put right. */
  corrections?: number;
};

/** The platform's own invoice, as PDF and for programs. */
function issue({ store, accounts }: Issuing, invoice: Invoice): Document {
  const { id, kind, sourceResourceType, number, recipientId, grossCents, corrections = 0 } = invoice;
  const recipient = accounts.organization.find((row) => row.id === recipientId);
  // Builds a revision from its number alone, so the latest and the earlier ones come from the same
  // data. With two corrections, number "TG-1" yields "TG-1", "TG-1-K1" and "TG-1-K2".
  const revision = (revisionNumber: number) => {
    const isCorrection = revisionNumber > 1;
    const documentNumber = isCorrection ? `${number}-K${revisionNumber - 1}` : number;
    // Corrections follow at intervals of three days, so revision 3 is dated six days after the
    // first.
    const issuedAt = timestampFromDate(new Date(invoice.issuedAt.getTime() + (revisionNumber - 1) * 3 * 86_400_000));
    // A correction bills nine tenths of the original gross, not of the previous revision, so
    // several corrections share one amount. Bigint division drops the fraction: 1005 cents become
    // 904.
    const gross = isCorrection ? (grossCents * 9n) / 10n : grossCents;
    const { CORRECTED_INVOICE, INVOICE } = InvoiceDocumentKind;
    // The hash is left unset on purpose of archiveInvoice, which takes its absence to mean that
    // the file is still to be written. The id differs by revision and extension because storage
    // keeps the file under it.
    const file = (format: DocumentFormat, contentType: string, extension: string) => ({
      id: `${id}-${revisionNumber}-${extension}`,
      format,
      contentType,
      fileName: `${documentNumber}.${extension}`,
    });
    // Tax is the gross less the net, so the two add up to the gross however netOf rounds. The
    // whole amount counts as prepaid and nothing is due.
    return {
      id: `${id}-${revisionNumber}`,
      revisionNumber,
      state: DocumentRenderStatus.FINAL,
      createdAt: issuedAt,
      finalizedAt: issuedAt,
      artifacts: [
        file(DocumentFormat.PDF_A3, "application/pdf", "pdf"),
        file(DocumentFormat.XML_CII, "application/xml", "xml"),
      ],
      display: {
        issuedAt,
        sourceDocumentId: `${id}-${revisionNumber}`,
        servicePeriodStart: invoice.period[0],
        servicePeriodEnd: invoice.period[1],
        sourceOrderIds: invoice.orderIds,
        payment: { prepaidAmountCents: gross, amountDueCents: 0n, paymentMethodType: "marketplace_netting" },
        invoiceDocumentType: isCorrection ? CORRECTED_INVOICE : INVOICE,
        documentNumber,
        issuerLegalName: PLATFORM_NAME,
        recipientLegalName: String(recipient?.name ?? ""),
        netTotalCents: netOf(gross),
        taxTotalCents: gross - netOf(gross),
        grossTotalCents: gross,
        currency: "EUR",
        precedingDocumentId: isCorrection ? `${id}-${revisionNumber - 1}` : "",
      },
    };
  };
  // Revisions count from one, so an invoice without corrections has revision 1 as its latest.
  const latestRevision = revision(corrections + 1);
  const document = create(DocumentSchema, {
    id,
    kind,
    sourceResourceType,
    sourceResourceId: invoice.sourceResourceId ?? id,
    organizationId: PLATFORM_ID,
    recipientOrganizationId: recipientId,
    latestRevision,
    display: latestRevision.display,
  });
  // Earlier revisions are wrapped in documents such as "x@1" and filed under the invoice's id, by
  // which find lists them. They go in oldest first, and find relies on that order.
  for (let number = 1; number <= corrections; number++) {
    const earlier = create(DocumentSchema, { id: `${id}@${number}`, latestRevision: revision(number) });
    store.documentRevisions.put(earlier.id, earlier, id);
  }
  return store.documents.put(id, document, recipientId);
}

/** What a carrier paid the platform in a month. */
export const issueCommissionInvoice = (
  world: Issuing,
  terms: Pick<Invoice, "recipientId" | "issuedAt" | "period" | "orderIds" | "grossCents" | "corrections">,
): Document => {
  // The month comes from the start of the period: "2024-03-01" gives "2024-03". For recipient
  // "org-falcon" the number is then "TG-2024-03-FAL", as the slice skips the first four
  // characters. The same recipient and month give the same id again.
  const month = terms.period[0].slice(0, 7);
  return issue(world, {
    ...terms,
    id: `commission-${terms.recipientId}-${month}`,
    kind: DocumentType.PLATFORM_FEE_INVOICE,
    sourceResourceType: COMMISSION,
    number: `TG-${month}-${terms.recipientId.slice(4, 7).toUpperCase()}`,
  });
};

/** What a customer gets for a delivered order: the carrier's invoice and one for the platform's fee and the insurance, together the price. */
export function issueOrderInvoices(world: Issuing, order: Order): void {
  // Comes before the early return, so an order without fee or premium still reaches the carrier's
  // invoice.
  issueTaxInvoice(world, order);
  const { fee, premium } = moneyOf(order);
  const grossCents = fee + premium;
  // The issue date is taken from updatedAt, so without it no fee invoice can be dated.
  if (grossCents === 0n || !order.updatedAt) return;
  const issuedAt = timestampDate(order.updatedAt);
  const day = issuedAt.toISOString().slice(0, 10);
  // The order id as source is what lets documentsOf and issueDueInvoices find this invoice again.
  issue(world, {
    id: `service-fee-${order.id}`,
    kind: DocumentType.CUSTOMER_SERVICE_FEE_INVOICE,
    sourceResourceType: "order_tax_document",
    sourceResourceId: order.id,
    number: `SG-${order.id.slice(-6).toUpperCase()}`,
    recipientId: order.organizationId,
    issuedAt,
    period: [day, day],
    orderIds: [order.id],
    grossCents,
  });
}

/** Whether invoices can be addressed to the organization: a business has to say where it is. */
export function canBeInvoiced({ accounts }: Pick<Issuing, "accounts">, organizationId: string): boolean {
  // An unknown organization falls back to an empty object and so passes, since its type is not
  // "business". Metadata is JSON text, and missing or empty text is read as an object without
  // fields.
  const { type, metadata } = accounts.organization.find(({ id }) => id === organizationId) ?? {};
  const { billingDetails, billingAddress, address } = JSON.parse(String(metadata || "{}"));
  return type !== "business" || Boolean(billingDetails ?? billingAddress ?? address);
}

/** A delivered order gets its invoices as soon as somebody looks for them, if its customer can be invoiced. */
export function issueDueInvoices(world: Issuing, order: Order): void {
  const isBilled = order.status === OrderStatus.COMPLETED && order.origin === OrderOrigin.MARKETPLACE;
  // One stored document naming the order is enough to count as issued, which keeps repeated reads
  // from issuing twice. A business without an address is skipped for now and tried again at the
  // next read.
  const isIssued = world.store.documents.list().some(({ sourceResourceId }) => sourceResourceId === order.id);
  if (isBilled && !isIssued && canBeInvoiced(world, order.organizationId)) issueOrderInvoices(world, order);
}

/** Reads and hands out the platform's own invoices. */
export function feeInvoices(backend: Backend) {
  const { store } = backend;

  function find(caller: Caller, documentId: string): { document: Document; revisions: DocumentRevision[] } {
    const document = store.documents.get(documentId);
    // A missing invoice and one that does not concern the caller give the same refusal.
    if (!document?.latestRevision || !concerns(document, caller)) throw notFound("document");
    const earlier = store.documentRevisions.list(documentId).flatMap(({ latestRevision }) => latestRevision ?? []);
    // Newest first: download takes the first entry as the current revision.
    return { document, revisions: [document.latestRevision, ...earlier.reverse()] };
  }

  return {
    isOne: (documentId: string) => store.documents.get(documentId)?.organizationId === PLATFORM_ID,

    find,

    async download(
      caller: Caller,
      { documentId, revisionId, format }: { documentId: string; revisionId: string; format: DocumentFormat },
    ): Promise<DocumentDownload> {
      const { revisions } = find(caller, documentId);
      // An empty revision id means the newest; an unknown one leaves no artifact and ends in not
      // found.
      const revision = revisionId ? revisions.find(({ id }) => id === revisionId) : revisions[0];
      // A format of zero expresses no preference and gets the first artifact, which issue makes
      // the PDF.
      const artifact = revision?.artifacts.find((file) => !format || file.format === format);
      if (!artifact) throw notFound("document");
      await archiveInvoice(backend, revision);
      return downloadKept(backend, artifact);
    },
  };
}
