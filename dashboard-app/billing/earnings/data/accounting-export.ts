/*
 * Produces a month's accounting files in stages: a statement is requested from the payments side,
 * looked for on the documents side until it is final, and its id is then handed to an export that
 * is itself polled. exportMonthlyStatements runs these stages, and
 * exportMonthlyStatementsWithTimeout puts a deadline and an abort signal of its own around them.
 * The parts that come back carry the ids that createAccountingExportDownload needs to fetch a file
 * later.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { CallOptions, Client } from "@connectrpc/connect";
import { platformDate } from "#app/runtime";
import { DocumentStillPreparingError } from "#app/transport-documents";
import {
  type DocumentDownload,
  DocumentFormat,
  DocumentRenderStatus,
  type DocumentService,
  type MarketplaceAccountingExport,
} from "#sdk/gen/documents/v1/documents_pb";
import { type PartyType, StatementExportFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import { monthOf, type StatementMonth, statementPeriod } from "../rules/statement-period";
import { requestEarningsStatement, type StatementClient, waitForEarningsStatement } from "./earnings-statement";
import { assertExportWanted, lookUntilReady } from "./look-until-ready";

const LABEL = "Accounting export";
const WHOLE_EXPORT_MS = 60_000;
/**
 * Limits a single call, while the limit above spans all calls and the pauses between them.
 */
const ONE_CALL_MS = 15_000;

export type MonthlyStatementExportRequest = {
  organizationId: string;
  ownerType: PartyType;
  month: StatementMonth;
  /** One for each format, kept for repeats. */
  requestIds: { pdf: string; csv: string };
  language: "de" | "en";
};

/** One file of a month's papers. */
export type AccountingExportPart = {
  exportId: string;
  organizationId: string;
  fileName: string;
  /**
   * Goes back to the platform as partNumber when the file is fetched, so it must stay as the
   * platform gave it and not become a position in the list.
   */
  part: number;
  count: number;
  /** The month is not over yet. */
  provisional: boolean;
  expiresAt: Date | null;
};

export type AccountingDocumentsClient = Pick<
  Client<typeof DocumentService>,
  | "listDocuments"
  | "requestMarketplaceAccountingExport"
  | "getMarketplaceAccountingExport"
  | "createMarketplaceAccountingExportDownload"
>;

/** Has both statements of a month written, one after the other, and bundles the month's papers with them. */
export async function exportMonthlyStatements(
  wallet: StatementClient,
  documents: AccountingDocumentsClient,
  request: MonthlyStatementExportRequest,
  options: CallOptions = {},
): Promise<AccountingExportPart[]> {
  const { organizationId, ownerType, month, requestIds, language } = request;
  // The payments and the documents side each have their own format enum, so a row pairs the format
  // to ask for with the one to look for.
  const statements = [
    [requestIds.pdf, StatementExportFormat.PDF, DocumentFormat.PDF],
    [requestIds.csv, StatementExportFormat.CSV, DocumentFormat.CSV],
  ] as const;
  const statementIds: string[] = [];
  // A statement must be final before the next is requested. If the PDF fails, the error leaves the
  // loop, and neither the CSV nor the export is asked for.
  for (const [requestId, format, documentFormat] of statements) {
    const owner = { ownerType, ownerId: organizationId, currency: "eur" };
    const period = statementPeriod(month, platformDate());
    const asked = { requestId, ...owner, ...period, format, language };
    const statementId = await requestEarningsStatement(wallet, asked, options);
    await waitForEarningsStatement(documents, statementId, documentFormat, options);
    statementIds.push(statementId);
  }
  return exportAccounting(documents, request, statementIds, options);
}

async function exportAccounting(
  documents: AccountingDocumentsClient,
  { organizationId, month, language }: MonthlyStatementExportRequest,
  statementIds: string[],
  options: CallOptions,
): Promise<AccountingExportPart[]> {
  assertExportWanted(options.signal);
  const asked = { month: monthOf(month), currency: "EUR", organizationId, language, statementIds };
  const begun = await documents.requestMarketplaceAccountingExport(asked, options);
  const { exportId } = begun;
  if (!exportId) throw new Error("Missing accounting export identity");
  const look = async (attempt: number) => {
    // The answer to the request already tells the state, so the first look makes no call of its
    // own.
    const current =
      attempt === 0 ? begun : await documents.getMarketplaceAccountingExport({ organizationId, exportId }, options);
    // Throwing ends the polling at once. A state that is neither failed nor final gives undefined,
    // which means look again.
    if (current.state === DocumentRenderStatus.FAILED) throw new Error("Accounting export preparation failed");
    return current.state === DocumentRenderStatus.FINAL ? partsOf(current, organizationId) : undefined;
  };
  // Twenty retries make 21 looks with a second between them, so an export that stays unfinished is
  // given up after about 20 seconds plus the time of the calls.
  const parts = await lookUntilReady(look, { retries: 20, intervalMs: 1_000, signal: options.signal });
  if (!parts) throw new DocumentStillPreparingError(exportId, LABEL);
  return parts;
}

function partsOf(
  { exportId, parts, provisional, expiresAt }: MarketplaceAccountingExport,
  organizationId: string,
): AccountingExportPart[] {
  // A final export without files counts as an error, so callers can rely on at least one part.
  if (parts.length === 0) throw new Error("Accounting export has no files");
  return parts.map(({ fileName, partNumber, partCount }) => ({
    exportId,
    organizationId,
    fileName,
    part: partNumber,
    count: partCount,
    provisional,
    expiresAt: expiresAt ? timestampDate(expiresAt) : null,
  }));
}

/** The same within a minute. Nothing goes on asking afterwards. */
export async function exportMonthlyStatementsWithTimeout(
  wallet: StatementClient,
  documents: AccountingDocumentsClient,
  request: MonthlyStatementExportRequest,
  options: CallOptions = {},
): Promise<AccountingExportPart[]> {
  // The work gets its own controller because two things can end it: the caller's signal and the
  // deadline.
  const own = new AbortController();
  const stop = () => own.abort();
  options.signal?.addEventListener("abort", stop);
  // A signal that was aborted earlier fires no further event, so the listener alone would miss it.
  if (options.signal?.aborted) stop();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      // Rejects before it aborts, so that the race ends with the "still preparing" error and not
      // with the cancellation that the abort sets off in the running call.
      reject(new DocumentStillPreparingError(request.month, LABEL));
      stop();
    }, WHOLE_EXPORT_MS);
  });
  // The order matters: a timeoutMs in the options replaces the default, but the own signal comes
  // last. If the caller's signal replaced it, the deadline could no longer stop the calls.
  const callOptions = { timeoutMs: ONE_CALL_MS, ...options, signal: own.signal };
  try {
    return await Promise.race([exportMonthlyStatements(wallet, documents, request, callOptions), tooLate]);
  } finally {
    // Runs on success and failure alike: the timer is dropped, the caller's signal, which may live
    // longer, loses its listener, and whatever is still under way is aborted.
    clearTimeout(timer);
    options.signal?.removeEventListener("abort", stop);
    stop();
  }
}

export const createAccountingExportDownload = (
  documents: Pick<AccountingDocumentsClient, "createMarketplaceAccountingExportDownload">,
  { organizationId, exportId, part }: AccountingExportPart,
  options: CallOptions = {},
): Promise<DocumentDownload> =>
  documents.createMarketplaceAccountingExportDownload({ organizationId, exportId, partNumber: part }, options);
