/*
 * Has a ledger statement written by the wallet service and then fetches its download details from
 * the document service, linked by the statement id. The result describes the file but doesn't save
 * it; that is left to the caller.
 */
import { createClient } from "@connectrpc/connect";
import { downloadEarningsStatement, openWorkspaceWork, requestEarningsStatement } from "#app/billing/earnings";
import { assertFileTransferReady, documentTransport, paymentsTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { DocumentFormat, DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import { type PartyType, StatementExportFormat, TaxSummaryKind } from "#sdk/gen/payments/v1/payments_common_pb";
import { WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import { useLocale } from "#ui/environment";

const wallet = createClient(WalletService, paymentsTransport);
const documents = createClient(DocumentService, documentTransport);

/**
 * Without an ownerId the statement is for the organization of the opened workspace. Currency
 * defaults to "eur" and kind to "period".
 */
export type LedgerStatementExport = {
  ownerType: PartyType;
  ownerId?: string;
  periodStart: string;
  periodEnd: string;
  format: "pdf" | "csv";
  currency?: string;
  kind?: "period" | "annual";
};

/** Has a statement written and says where it can be fetched. After a failure, the same export goes on where it was. */
export function useLedgerStatementExport() {
  // Every locale starting with "en" gives English; all others give German.
  const language = useLocale().startsWith("en") ? "en" : "de";
  return useChange({
    send: async (statement: LedgerStatementExport, requestId) => {
      // Comes first, so that if it throws, no statement has been requested.
      assertFileTransferReady();
      const { ownerType, periodStart, periodEnd, format, currency = "eur", kind = "period" } = statement;
      const { organizationId, options } = await openWorkspaceWork(statement.ownerId);
      const isPdf = format === "pdf";
      // An empty ownerId falls back on the organization just like a missing one. The kind "period"
      // has no value of its own here and is sent as UNSPECIFIED.
      const request = {
        requestId,
        ownerType,
        ownerId: statement.ownerId || organizationId,
        currency,
        periodStart,
        periodEnd,
        format: isPdf ? StatementExportFormat.PDF : StatementExportFormat.CSV,
        language,
        kind: kind === "annual" ? TaxSummaryKind.ANNUAL_TAX_SUMMARY : TaxSummaryKind.UNSPECIFIED,
      } as const;
      const statementId = await requestEarningsStatement(wallet, request, options);
      // The two services use separate format enums, so the choice is mapped once for each.
      const documentFormat = isPdf ? DocumentFormat.PDF : DocumentFormat.CSV;
      const download = await downloadEarningsStatement(documents, statementId, documentFormat, options);
      const { url: downloadUrl, fileName, contentType, sha256 } = download;
      return { statementId, downloadUrl, fileName, contentType, sha256 };
    },
    ifUnanswered: "again",
    goesOnAfter: () => true,
  });
}
