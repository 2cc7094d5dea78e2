/*
 * Asks the document service to bundle the proofs of a period and polls until the bundle is final,
 * has failed or has taken too long. The answer to the request counts as the first look, and later
 * looks fetch the export by its id. A final export is mapped to plain file records; the other
 * endings are thrown as errors.
 */
import type { CallOptions, Client } from "@connectrpc/connect";
import { lookUntilReady } from "#app/billing/earnings";
import { DocumentStillPreparingError } from "#app/transport-documents";
import {
  DocumentRenderStatus,
  type DocumentService,
  type TransportEvidenceExport,
} from "#sdk/gen/documents/v1/documents_pb";
import { type EvidencePeriod, toEvidencePeriod } from "../rules/evidence-period";

/** How often the platform is asked whether an export is ready. */
export const EVIDENCE_EXPORT_MAX_POLLS = 30;
/**
 * With 30 polls this makes about 60 seconds of waiting, plus the time the calls take.
 */
export const EVIDENCE_EXPORT_POLL_INTERVAL_MS = 2_000;

export type TransportEvidenceFile = {
  exportId: string;
  organizationId: string;
  fileName: string;
  part: number;
  count: number;
};

export type TransportEvidenceExportResult = {
  files: TransportEvidenceFile[];
  fileCount: number;
  /** Documents of the period that could not be added. */
  unavailableDocuments: number;
};

type EvidenceClient = Pick<
  Client<typeof DocumentService>,
  "requestTransportEvidenceExport" | "getTransportEvidenceExport"
>;

/** Has the platform bundle the proofs of a period, and waits for the files. */
export async function runTransportEvidenceExport(
  documents: EvidenceClient,
  { organizationId, ...period }: EvidencePeriod & { organizationId: string },
  options: CallOptions = {},
): Promise<TransportEvidenceExportResult> {
  // Throws before the first call if a day is malformed or the period runs backwards. 2026-03-01 to
  // 2026-03-31 is sent as periodFrom 2026-03-01 and periodTo 2026-04-01.
  const request = { organizationId, ...toEvidencePeriod(period) };
  const { export: begun } = await documents.requestTransportEvidenceExport(request, options);
  // The empty id never reaches a poll: without an export in the first answer, attempt 0 throws.
  const exportId = begun?.exportId ?? "";
  const stillPreparing = () => new DocumentStillPreparingError(exportId, "Transport evidence export");

  const look = async (attempt: number) => {
    const current =
      attempt === 0
        ? begun
        : (await documents.getTransportEvidenceExport({ organizationId, exportId }, options)).export;
    if (!current) throw stillPreparing();
    if (current.state === DocumentRenderStatus.FAILED) {
      throw new Error(current.failureCode || "Transport evidence export failed");
    }
    // Undefined means not ready yet and leads to another look.
    return current.state === DocumentRenderStatus.FINAL ? toResult(current, organizationId) : undefined;
  };
  const polling = { retries: EVIDENCE_EXPORT_MAX_POLLS, intervalMs: EVIDENCE_EXPORT_POLL_INTERVAL_MS };
  const result = await lookUntilReady(look, { ...polling, signal: options.signal });
  if (!result) throw stillPreparing();
  return result;
}

/**
 * Copies the export and organization ids into each file, so that a single file is enough to
 * request its download later.
 */
const toResult = (
  { exportId, parts, fileCount, unavailableDocumentCount }: TransportEvidenceExport,
  organizationId: string,
): TransportEvidenceExportResult => ({
  files: parts.map(({ fileName, partNumber: part, partCount: count }) => ({
    exportId,
    organizationId,
    fileName,
    part,
    count,
  })),
  fileCount,
  unavailableDocuments: unavailableDocumentCount,
});
