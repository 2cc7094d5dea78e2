/*
 * Loads billing statements and their lines page by page, and fetches the documents that belong to
 * one statement. Both hooks send the token from one response with the next request, and convert
 * the stored records before they reach the query cache. A record that the converters refuse
 * therefore fails its whole page.
 */
import { createClient } from "@connectrpc/connect";
import { useInfiniteQuery } from "@tanstack/react-query";
import { documentTransport, paymentsTransport } from "#app/runtime";
import { DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import { InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";
import { type BillingStatement, toBillingStatement, toBillingStatementLine } from "../rules/billing-statement";
import { buildStatementArchive } from "./statement-archive";

const invoicing = createClient(InvoicingService, paymentsTransport);
const STATEMENTS_PER_PAGE = 24;
const LINES_PER_PAGE = 50;

/** The statement as a PDF, with the name of its file. */
export const getStatementDocument = (statementId: string) => invoicing.getBillingStatementDocument({ statementId });

/** The statement and all invoices behind it, as one ZIP file. */
export async function getStatementArchive(statement: BillingStatement, language: string) {
  // The PDF comes first: if this call fails, no archive is begun.
  const { pdf } = await getStatementDocument(statement.id);
  const documents = createClient(DocumentService, documentTransport);
  return buildStatementArchive({ statement, payments: invoicing, documents, pdf, language });
}

export function useStatements(organizationId: string) {
  return useInfiniteQuery({
    queryKey: ["billing-statements", organizationId],
    // The signal lets React Query cancel a request whose result is no longer wanted.
    queryFn: async ({ pageParam: pageToken, signal }) => {
      const request = { organizationId, pageSize: STATEMENTS_PER_PAGE, pageToken };
      const { statements, nextPageToken } = await invoicing.listBillingStatements(request, { signal });
      return { statements: statements.map(toBillingStatement), nextPageToken };
    },
    initialPageParam: "",
    // An empty token ends the list: it becomes undefined, which React Query reads as no further
    // page.
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    enabled: Boolean(organizationId),
    meta: { silent: true },
  });
}

/**
 * Starts to load as soon as it is mounted, so the caller must already have a statement id.
 */
export function useStatementLines(statementId: string) {
  return useInfiniteQuery({
    queryKey: ["billing-statement-lines", statementId],
    queryFn: async ({ pageParam: pageToken, signal }) => {
      const request = { statementId, pageSize: LINES_PER_PAGE, pageToken };
      const { lines, nextPageToken } = await invoicing.listBillingStatementLines(request, { signal });
      return { lines: lines.map(toBillingStatementLine), nextPageToken };
    },
    initialPageParam: "",
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    meta: { silent: true },
  });
}
