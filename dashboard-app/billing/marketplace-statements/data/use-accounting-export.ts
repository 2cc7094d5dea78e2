import { createClient } from "@connectrpc/connect";
import { useMutation } from "@tanstack/react-query";
import { useRef } from "react";
import {
  type AccountingExportPart,
  createAccountingExportDownload,
  exportMonthlyStatementsWithTimeout,
  openWorkspaceWork,
  type StatementMonth,
} from "#app/billing/earnings";
import { assertFileTransferReady, documentTransport, paymentsTransport } from "#app/runtime";
import { DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import type { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import { useLocale } from "#ui/environment";

const documents = createClient(DocumentService, documentTransport);
const wallet = createClient(WalletService, paymentsTransport);

type MonthlyExport = { month: StatementMonth; ownerType: PartyType; ownerId?: string | undefined };

/** Bundles a month's papers for the tax adviser. After a failure, the same month goes on with the same statements. */
export function useMonthlyAccountingExport() {
  const language = useLocale().startsWith("en") ? "en" : "de";
  const requestIds = useRef(new Map<string, string>());

  function requestIdOf(key: string): string {
    const id = requestIds.current.get(key) ?? crypto.randomUUID();
    requestIds.current.set(key, id);
    return id;
  }

  return useMutation({
    mutationFn: async ({ month, ownerType, ownerId }: MonthlyExport): Promise<AccountingExportPart[]> => {
      assertFileTransferReady();
      const { organizationId, options } = await openWorkspaceWork(ownerId);
      const key = (format: "pdf" | "csv") => [organizationId, month, language, format].join(":");
      const ids = { pdf: requestIdOf(key("pdf")), csv: requestIdOf(key("csv")) };
      const request = { organizationId, ownerType, month, requestIds: ids, language } as const;
      const parts = await exportMonthlyStatementsWithTimeout(wallet, documents, request, options);
      requestIds.current.delete(key("pdf"));
      requestIds.current.delete(key("csv"));
      return parts;
    },
    meta: { silent: true },
  });
}

/** Says where one file of an export can be fetched. */
export const useAccountingExportDownload = () =>
  useMutation({
    mutationFn: async (part: AccountingExportPart) => {
      assertFileTransferReady();
      const { options } = await openWorkspaceWork(part.organizationId);
      return createAccountingExportDownload(documents, part, options);
    },
    meta: { silent: true },
  });
