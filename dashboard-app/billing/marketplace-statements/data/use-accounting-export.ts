import { createClient } from "@connectrpc/connect";
import {
  type AccountingExportPart,
  createAccountingExportDownload,
  exportMonthlyStatementsWithTimeout,
  openWorkspaceWork,
  type StatementMonth,
} from "#app/billing/earnings";
import { assertFileTransferReady, documentTransport, paymentsTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import type { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import { useLocale } from "#ui/environment";

const documents = createClient(DocumentService, documentTransport);
const wallet = createClient(WalletService, paymentsTransport);

type MonthlyExport = { month: StatementMonth; ownerType: PartyType; ownerId?: string | undefined };

/** Another id, always the same one: each format is a request of its own. */
const neighbourOf = (id: string) => id.replace(/.$/, (digit) => (Number.parseInt(digit, 16) ^ 1).toString(16));

/** Bundles a month's papers for the tax adviser. After a failure, the same month goes on with the same statements. */
export function useMonthlyAccountingExport() {
  const language = useLocale().startsWith("en") ? "en" : "de";
  return useChange({
    send: async ({ month, ownerType, ownerId }: MonthlyExport, attempt): Promise<AccountingExportPart[]> => {
      assertFileTransferReady();
      const { organizationId, options } = await openWorkspaceWork(ownerId);
      const requestIds = { pdf: attempt, csv: neighbourOf(attempt) };
      const request = { organizationId, ownerType, month, requestIds, language } as const;
      return exportMonthlyStatementsWithTimeout(wallet, documents, request, options);
    },
    ifUnanswered: "again",
    goesOnAfter: () => true,
  });
}

/** Says where one file of an export can be fetched. */
export const useAccountingExportDownload = () =>
  useChange({
    send: async (part: AccountingExportPart) => {
      assertFileTransferReady();
      const { options } = await openWorkspaceWork(part.organizationId);
      return createAccountingExportDownload(documents, part, options);
    },
    ifUnanswered: "again",
  });
