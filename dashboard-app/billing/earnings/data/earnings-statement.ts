/*
 * Has an earnings statement written and finds its file, across two services. The wallet service
 * takes the order and returns a statement id; the document service is then asked for the document
 * whose source is that id, until its latest revision is final. The document and revision ids found
 * there are what the download is created from. Giving up after the last look raises a different
 * error from a failed statement, so callers can tell "not yet" from "not at all".
 */
import type { CallOptions, Client } from "@connectrpc/connect";
import { DocumentStillPreparingError } from "#app/transport-documents";
import {
  type DocumentDownload,
  type DocumentFormat,
  DocumentRenderStatus,
  type DocumentService,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import type { PartyType, StatementExportFormat, TaxSummaryKind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import type { StatementPeriod } from "../rules/statement-period";
import { assertExportWanted, lookUntilReady } from "./look-until-ready";

export type StatementRequest = StatementPeriod & {
  /** Kept for repeats of the same statement. */
  requestId: string;
  ownerType: PartyType;
  ownerId: string;
  currency: string;
  format: StatementExportFormat;
  language: "de" | "en";
  kind?: TaxSummaryKind;
};

export type StatementClient = Pick<Client<typeof WalletService>, "requestDriverEarningsStatement">;
type DocumentsClient = Pick<Client<typeof DocumentService>, "listDocuments" | "createDocumentDownload">;

/** Has the platform write a statement. Returns its id; it is ready later. */
export async function requestEarningsStatement(
  wallet: StatementClient,
  request: StatementRequest,
  options: CallOptions = {},
): Promise<string> {
  // Checked before the call, so that an export already given up does not have one more statement
  // written.
  assertExportWanted(options.signal);
  const { statementId } = await wallet.requestDriverEarningsStatement(request, options);
  if (!statementId) throw new Error("Missing statement identity");
  return statementId;
}

type WrittenStatement = { documentId: string; revisionId: string; format: DocumentFormat };

export async function waitForEarningsStatement(
  documents: Pick<DocumentsClient, "listDocuments">,
  statementId: string,
  format: DocumentFormat,
  options: CallOptions = {},
): Promise<WrittenStatement> {
  const request = {
    sourceResourceType: "driver_earnings_statement",
    sourceResourceId: statementId,
    kind: DocumentType.DRIVER_EARNINGS_STATEMENT,
    pageSize: 1,
    pageToken: "",
  };
  const look = async (): Promise<WrittenStatement | undefined> => {
    const { documents: found } = await documents.listDocuments(request, options);
    // The list may be empty while no document exists yet. The revision is then undefined, which
    // passes the failure check and counts as not ready below.
    const { id: documentId = "", latestRevision: revision } = found[0] ?? {};
    if (revision?.state === DocumentRenderStatus.FAILED) {
      // An unset failure code is an empty string and not undefined, so || is needed for the
      // general text to appear.
      throw new Error(revision.failureCode || "Statement preparation failed");
    }
    if (revision?.state !== DocumentRenderStatus.FINAL) return undefined;
    // A final revision that lacks the format throws at once instead of using up the remaining
    // looks.
    if (!revision.artifacts.some((artifact) => artifact.format === format)) {
      throw new Error("Statement format unavailable");
    }
    return { documentId, revisionId: revision.id, format };
  };
  // That is 21 looks and 20 pauses, so about 20 seconds plus the time of the calls.
  const statement = await lookUntilReady(look, { retries: 20, intervalMs: 1_000, signal: options.signal });
  if (!statement) throw new DocumentStillPreparingError(statementId, "Statement");
  return statement;
}

/** Waits for a statement and says where its file can be fetched. */
export async function downloadEarningsStatement(
  documents: DocumentsClient,
  statementId: string,
  format: DocumentFormat,
  options: CallOptions = {},
): Promise<DocumentDownload> {
  const statement = await waitForEarningsStatement(documents, statementId, format, options);
  return documents.createDocumentDownload(statement, options);
}
