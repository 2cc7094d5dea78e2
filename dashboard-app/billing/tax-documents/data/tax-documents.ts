/*
 * Fetches tax documents over Connect and wraps the fetches as React Query options. The customer
 * side merges two separately paged lists behind one cursor, while the supplier side reads one
 * list, optionally for a month, and can load the history of a document. Each page goes through a
 * converter before its token is compared with the one sent, and a repeat throws so that paging
 * cannot loop. The abort signal from React Query is passed down to the request.
 */
import { type Client, createClient } from "@connectrpc/connect";
import { infiniteQueryOptions, queryOptions } from "@tanstack/react-query";
import type { StatementMonth } from "#app/billing/earnings";
import { documentTransport } from "#app/runtime";
import {
  type SupplierTaxDocumentPage,
  taxDocumentListRequest,
  toSupplierTaxDocumentHistory,
  toSupplierTaxDocumentPage,
} from "#app/transport-documents";
import { DocumentService, DocumentType } from "#sdk/gen/documents/v1/documents_pb";
import { byIssueDate, type CustomerTaxDocument, toCustomerTaxDocumentPage } from "../rules/customer-tax-document";

/**
 * Narrowed to the calls in use, so that a plain object with one function can stand in for the
 * client.
 */
type Documents = Pick<Client<typeof DocumentService>, "listDocuments" | "getDocument">;
const service = createClient(DocumentService, documentTransport);

/**
 * For these 15 seconds React Query treats a loaded list as fresh and does not refetch it on mount.
 */
const STALE_MS = 15_000;

/** Where each of a customer's two lists goes on: "" at its beginning, null at its end. */
export type CustomerTaxDocumentCursor = { transport: string | null; serviceFee: string | null };

/**
 * An empty string asks for the first page. Null would mean that the list is finished and must not
 * be asked again.
 */
const firstCursor = (): CustomerTaxDocumentCursor => ({ serviceFee: "", transport: "" });

const lists = {
  transport: { kind: DocumentType.CUSTOMER_TAX_INVOICE, label: "Transport" },
  serviceFee: { kind: DocumentType.CUSTOMER_SERVICE_FEE_INVOICE, label: "Service-fee" },
};

/** Reads both lists of a customer's invoices on; each ends by itself. */
export async function fetchCustomerTaxDocumentPage(
  cursor: CustomerTaxDocumentCursor = firstCursor(),
  signal?: AbortSignal,
  documents: Pick<Documents, "listDocuments"> = service,
): Promise<{ documents: CustomerTaxDocument[]; nextCursor: CustomerTaxDocumentCursor | null }> {
  // Reads the next page of one list. A finished list answers with no documents and null again,
  // without a request, so it stays finished while the other goes on.
  async function readOn(name: keyof typeof lists) {
    const pageToken = cursor[name];
    if (pageToken === null) return { documents: [], nextPageToken: null };
    const { kind, label } = lists[name];
    const answer = await documents.listDocuments({ kind, pageSize: 25, pageToken }, signal ? { signal } : {});
    // The converter turns an empty next token into null. Without that, a single-page list would
    // send "" and get "" back, and be taken for a repeat below.
    const page = toCustomerTaxDocumentPage(answer);
    // It would go round in circles.
    if (page.nextPageToken === pageToken) {
      throw new Error(`${label} invoice pagination returned a repeated page token.`);
    }
    return page;
  }
  // If either request fails, the whole page fails, so the cursor cannot move past documents that
  // were not delivered.
  const [transport, serviceFee] = await Promise.all([readOn("transport"), readOn("serviceFee")]);
  const isOver = transport.nextPageToken === null && serviceFee.nextPageToken === null;
  // The sort covers the documents of this fetch. If transport answers "2" and service fee has
  // ended, the next cursor is { transport: "2", serviceFee: null }, and the next call asks for
  // transport alone.
  return {
    documents: [...transport.documents, ...serviceFee.documents].sort(byIssueDate),
    nextCursor: isOver ? null : { serviceFee: serviceFee.nextPageToken, transport: transport.nextPageToken },
  };
}

export const customerTaxDocumentsQuery = ({ organizationId }: { organizationId: string }) =>
  infiniteQueryOptions({
    queryKey: ["customer-tax-documents", organizationId],
    queryFn: ({ pageParam, signal }) => fetchCustomerTaxDocumentPage(pageParam, signal),
    initialPageParam: firstCursor(),
    // A null cursor tells React Query that there is no further page.
    getNextPageParam: ({ nextCursor }) => nextCursor,
    staleTime: STALE_MS,
    refetchOnWindowFocus: false,
    meta: { silent: true },
  });

/** Reads what a carrier was billed and paid on; of one month, or of all. */
export async function fetchSupplierTaxDocumentPage(
  pageToken = "",
  month?: StatementMonth,
  signal?: AbortSignal,
  documents: Pick<Documents, "listDocuments"> = service,
): Promise<SupplierTaxDocumentPage> {
  const request = taxDocumentListRequest({ pageToken, ...(month && { month }) });
  const page = toSupplierTaxDocumentPage(await documents.listDocuments(request, signal ? { signal } : {}));
  // Compared with the token in the built request, not with the argument, because the two can
  // differ: " 2" as argument and "2" as answer still count as a repeat.
  if (page.nextPageToken !== null && page.nextPageToken === request.pageToken) {
    throw new Error("Supplier tax-document pagination returned a repeated page token.");
  }
  return page;
}

export const fetchSupplierDocumentHistory = async (
  documentId: string,
  signal?: AbortSignal,
  documents: Pick<Documents, "getDocument"> = service,
) => toSupplierTaxDocumentHistory(await documents.getDocument({ documentId }, signal ? { signal } : {}));

type Reader = { userId: string; organizationId: string };

export const supplierTaxDocumentsQuery = ({
  userId,
  organizationId,
  month,
}: Reader & { month?: StatementMonth | undefined }) =>
  infiniteQueryOptions({
    queryKey: ["supplier-tax-documents", userId, organizationId, month ?? "all"],
    queryFn: ({ pageParam, signal }) => fetchSupplierTaxDocumentPage(pageParam, month, signal),
    initialPageParam: "",
    getNextPageParam: ({ nextPageToken }) => nextPageToken,
    staleTime: STALE_MS,
    meta: { silent: true },
  });

export const supplierDocumentHistoryQuery = ({ userId, organizationId, documentId }: Reader & { documentId: string }) =>
  queryOptions({
    queryKey: ["supplier-document-history", userId, organizationId, documentId],
    queryFn: ({ signal }) => fetchSupplierDocumentHistory(documentId, signal),
    meta: { silent: true },
  });
