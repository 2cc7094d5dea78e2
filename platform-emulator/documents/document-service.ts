/*
 * Answers document requests by passing them to one of several sources: fleet invoices, earnings
 * statements, the platform's fee invoices, or the papers of an order. For a download the id is
 * tested against the first three, and what is left is looked up through its order. Stored invoices
 * are served from kept files, while the other order papers are produced, hashed and written to
 * storage during the call. Order lookups go through findDocument, which accepts a document only if
 * documentsOf offers it to the caller.
 */
import { createHash } from "node:crypto";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { HandlerContext, ServiceImpl } from "@connectrpc/connect";
import { zipSync } from "fflate";
import {
  type Document,
  DocumentFormat,
  type DocumentService,
  DocumentType,
  type ListDocumentsRequest,
} from "#sdk/gen/documents/v1/documents_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { FLEET_INVOICE, fleetInvoiceDocuments } from "../invoicing/invoice-documents";
import { findOrder } from "../orders/order-changes";
import { EARNINGS_STATEMENT, earningsStatements } from "../payments/earnings-statements";
import { callerOf } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { notFound } from "../rpc/refusal";
import { archivePaper, isArchived } from "./document-archive";
import { documentExportMethods } from "./document-exports";
import { feeInvoices } from "./fee-invoices";
import { archiveInvoice, downloadKept } from "./invoice-files";
import { documentsOf, paperOf } from "./order-documents";
import { referenceOf, writeOrderPaper } from "./order-paper";
import { concerns } from "./tax-invoice";
import { writeTransportOrder } from "./transport-order-paper";

/** The papers of orders. Invoices are kept, the others are written when somebody fetches them. */
export function documentMethods(backend: Backend): Partial<ServiceImpl<typeof DocumentService>> {
  const { store, storage } = backend;

  // Ids come in two forms. A stored document names its order in sourceResourceId; a written paper
  // has no stored entry, so its order id is the part before the colon, "abc" for "abc:3". The id
  // must then turn up among the documents offered to this caller, otherwise the answer is the same
  // not found as for an unknown one.
  function findDocument(context: HandlerContext, documentId: string): { document: Document; order: Order } {
    const caller = callerOf(context);
    const orderId = store.documents.get(documentId)?.sourceResourceId ?? documentId.split(":")[0] ?? "";
    const order = findOrder(backend, caller, orderId);
    const document = documentsOf(backend, order, caller).find(({ id }) => id === documentId);
    if (!document) throw notFound("document");
    return { document, order };
  }

  const invoices = fleetInvoiceDocuments(backend);
  const statements = earningsStatements(backend);
  const fees = feeInvoices(backend);

  return {
    ...documentExportMethods(backend),

    listDocuments: async (request, context) => {
      const caller = callerOf(context);
      if (request.sourceResourceType === FLEET_INVOICE) return { documents: invoices.list(caller, request) };
      const { sourceResourceId } = request;
      if (request.sourceResourceType === EARNINGS_STATEMENT) {
        return { documents: statements.list(caller, sourceResourceId) };
      }
      // Written papers exist only in relation to a known order, so without a source id just the
      // stored documents are listed. That path also issues no due invoices, as it does not pass
      // through documentsOf.
      const readable = sourceResourceId
        ? documentsOf(backend, findOrder(backend, caller, sourceResourceId), caller)
        : newestFirst(store.documents.list().filter((document) => concerns(document, caller)));
      const { page, nextPageToken } = tokenPage(
        readable.filter((document) => isAskedFor(document, request)),
        request,
      );
      // Size and hash of an invoice are unknown until its files are written, so they are filled in
      // before the page is returned. Written papers have no stored entry and are skipped.
      for (const { id, latestRevision } of page) {
        if (sourceResourceId && store.documents.get(id)) await archiveInvoice(backend, latestRevision);
      }
      return { documents: page, nextPageToken };
    },

    getDocument: ({ documentId }, context) => {
      // Fee invoices can have earlier revisions and so bring their own list; other documents show
      // at most the latest one.
      if (fees.isOne(documentId)) return fees.find(callerOf(context), documentId);
      const { document } = findDocument(context, documentId);
      return { document, revisions: document.latestRevision ? [document.latestRevision] : [] };
    },

    archiveCargoInsuranceConfirmation: ({ orderId }, context) => {
      // This is the id form that writtenDocument uses, so the lookup succeeds only for an own
      // order with cargoInsurance set.
      const id = `${orderId}:${DocumentType.CARGO_INSURANCE_CONFIRMATION}`;
      return { document: findDocument(context, id).document };
    },

    createDocumentDownload: async (request, context) => {
      const { documentId } = request;
      if (invoices.isOne(documentId)) return invoices.download(callerOf(context), documentId);
      if (statements.isOne(documentId)) return statements.download(callerOf(context), documentId);
      if (fees.isOne(documentId)) return fees.download(callerOf(context), request);
      const { document, order } = findDocument(context, documentId);
      const [artifact] = document.latestRevision?.artifacts ?? [];
      if (artifact && store.documents.get(documentId)) {
        // The files have to exist before downloadKept asks storage for the artifact's id.
        await archiveInvoice(backend, document.latestRevision);
        return downloadKept(backend, artifact);
      }
      const { title, fileName: name } = paperOf(document.kind) ?? { title: "Dokument", fileName: "dokument" };
      const paper = isArchived(document.kind)
        ? await archivePaper(backend, document, order, title)
        : document.kind === DocumentType.SUBCONTRACT_ORDER
          ? await writeTransportOrder(backend, order)
          : await writeOrderPaper(title, order);
      const isBundle = artifact?.format === DocumentFormat.ZIP;
      const bytes = isBundle ? zipSync({ "zustellnachweis.pdf": paper }) : paper;
      const contentType = isBundle ? "application/zip" : "application/pdf";
      // Written papers leave the artifact's file name empty, hence || instead of ??. A bundle for
      // an order whose id ends in "12ab34" becomes "nachweise-12AB34.zip".
      const fileName = artifact?.fileName || `${name}-${referenceOf(order)}.${isBundle ? "zip" : "pdf"}`;
      const download = storage.download(storage.write({ fileName, contentType }, bytes));
      if (!download) throw notFound("document");
      // Hashed after zipping, so the sum matches the file that is fetched and not the PDF inside
      // it.
      const sha256 = createHash("sha256").update(bytes).digest("hex");
      const expiresAt = timestampFromDate(download.expiresAt);
      return { url: download.url, fileName, contentType, sha256, byteSize: BigInt(bytes.length), expiresAt };
    },
  };
}

/**
 * Timestamps hold their seconds as bigint, but a sort comparator must return a number. A missing
 * date counts as zero and sorts last.
 */
const issuedSeconds = ({ display }: Document) => Number(display?.issuedAt?.seconds ?? 0n);

/**
 * Sorts in place, which is harmless to the store because the caller passes the fresh array made by
 * filter.
 */
const newestFirst = (documents: Document[]) => documents.sort((a, b) => issuedSeconds(b) - issuedSeconds(a));

/**
 * A single kind or type takes precedence over the matching list, and an empty list sets no limit.
 * Days are compared as text, start included and end excluded: from 2024-03-01 to 2024-04-01 takes
 * in 2024-03-31 but not 2024-04-01. A document without a service period fails any lower bound, yet
 * passes if there is only an upper one.
 */
function isAskedFor({ kind, sourceResourceType, display }: Document, request: ListDocumentsRequest): boolean {
  const kinds = request.kind ? [request.kind] : request.kinds;
  const types = request.sourceResourceType ? [request.sourceResourceType] : request.sourceResourceTypes;
  const day = display?.servicePeriodStart ?? "";
  return (
    (kinds.length === 0 || kinds.includes(kind)) &&
    (types.length === 0 || types.includes(sourceResourceType)) &&
    (!request.servicePeriodFrom || day >= request.servicePeriodFrom) &&
    (!request.servicePeriodTo || day < request.servicePeriodTo)
  );
}
