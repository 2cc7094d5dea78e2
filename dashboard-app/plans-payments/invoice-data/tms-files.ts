/*
 * Lists the rendered documents of an organization and starts their downloads. Both listing hooks
 * share one query and differ in the document type; filesOf then reduces a document to its
 * downloadable files. A TmsFile carries the document id and format that a download request needs,
 * so a caller can hand it from a listing straight to the download hook.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { documentTransport, useDashboardPlatform } from "#app/runtime";
import { openDocumentDownload, useDocumentDownload } from "#app/transport-documents";
import {
  type Document,
  DocumentFormat,
  DocumentRenderStatus,
  DocumentService,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";

const documents = createClient(DocumentService, documentTransport);
const meta = { silent: true };

/**
 * Formats without an entry here end up as "unknown" and remain downloadable, because the original
 * value is kept in documentFormat.
 */
const FORMATS = {
  [DocumentFormat.PDF]: "pdf",
  [DocumentFormat.PDF_A3]: "zugferd_pdf",
  [DocumentFormat.XML_CII]: "xrechnung_xml",
} as const;

export type TmsFile = {
  documentId: string;
  documentFormat: DocumentFormat;
  format: (typeof FORMATS)[keyof typeof FORMATS] | "unknown";
};

/**
 * Files are offered only once the latest revision is final; while a newer one is still being
 * rendered, the document has none.
 */
const isFinal = ({ latestRevision }: Document) => latestRevision?.state === DocumentRenderStatus.FINAL;

function filesOf(document: Document): TmsFile[] {
  if (!isFinal(document)) return [];
  return (document.latestRevision?.artifacts ?? []).map(({ format }) => ({
    documentId: document.id,
    documentFormat: format,
    format: FORMATS[format as keyof typeof FORMATS] ?? "unknown",
  }));
}

/**
 * The document type is part of the query key, so invoices and contract summaries are cached apart.
 * No request goes out while the organization id is empty.
 */
const useDocuments = (organizationId: string, kind: DocumentType, enabled = true) =>
  useQuery({
    queryKey: ["tms-documents", organizationId, kind],
    queryFn: ({ signal }) =>
      documents.listDocuments({ organizationId, kind, pageSize: 100, pageToken: "" }, { signal }),
    enabled: enabled && organizationId !== "",
    meta,
  });

/** The files of a fleet's invoices, by invoice. None where this surface cannot fetch files. */
export function useTmsInvoiceFiles(organizationId: string): { files: ReadonlyMap<string, TmsFile[]> } {
  const { presignedFileTransfers } = useDashboardPlatform().capabilities;
  const { data } = useDocuments(organizationId, DocumentType.FLEET_SUBSCRIPTION_INVOICE, presignedFileTransfers);
  // Keyed by the resource the document was made from. Before data arrives the map is empty, and of
  // several documents with the same source the last one wins.
  return { files: new Map(data?.documents.map((document) => [document.sourceResourceId, filesOf(document)])) };
}

/** What was agreed, in a document for each contract that was concluded. */
export function useTmsContractSummaries(organizationId: string) {
  const { data, isError, refetch } = useDocuments(organizationId, DocumentType.TMS_CONTRACT_SUMMARY);
  // A contract without a final PDF stays in the list with pdf undefined.
  const summaries = data?.documents.map((document) => ({
    number: document.display?.documentNumber ?? "",
    committedAt: document.display?.issuedAt,
    pdf: filesOf(document).find(({ format }) => format === "pdf"),
  }));
  return { summaries, isError, refetch };
}

/** Fetches one file at a time. */
export function useTmsInvoiceDownload() {
  const { mutate, isPending, isError: failed, variables } = useDocumentDownload();
  const requestOf = ({ documentId, documentFormat: format }: TmsFile) => ({ documentId, format });
  return {
    start: (file: TmsFile) =>
      mutate(requestOf(file), {
        onSuccess: ({ downloadUrl, fileName }) => openDocumentDownload(downloadUrl, fileName),
      }),
    isPending,
    failed,
    // There is a single mutation for all files, so its variables tell which file is under way.
    // Both id and format must match, since one document can have several files.
    isDownloading: (file: TmsFile) =>
      isPending &&
      typeof variables === "object" &&
      variables.documentId === file.documentId &&
      variables.format === file.documentFormat,
  };
}
