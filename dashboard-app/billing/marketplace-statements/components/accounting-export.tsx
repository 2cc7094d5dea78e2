/*
 * Requests the accounting export of a month and offers its files for download. The request belongs
 * to the parent and yields a list of parts; a click on a part then asks where that file can be
 * fetched and saves it. Because the request may have been made for another month than the one on
 * screen, its files, spinner and error are shown only when the two months match.
 */
import { Download, FolderArchive } from "lucide-react";
import { useState } from "react";
import type { AccountingExportPart, StatementMonth } from "#app/billing/earnings";
import { DocumentStillPreparingError, saveDownload } from "#app/transport-documents";
import type { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { useAccountingExportDownload, type useMonthlyAccountingExport } from "../data/use-accounting-export";

type AccountingExportProps = {
  month: StatementMonth;
  ownerType: PartyType;
  ownerId: string | undefined;
  /** Outlives the choice of another month, so that a repeat goes on with the same statements. */
  request: ReturnType<typeof useMonthlyAccountingExport>;
};

/** All papers of a month in one file, for the tax adviser. */
export function AccountingExport({ month, ownerType, ownerId, request }: AccountingExportProps) {
  const t = useTranslations("marketplaceStatements");
  const download = useAccountingExportDownload();
  // Covers the download of a file only. The request carries its own error, and both lead to the
  // same alert below.
  const [hasFailed, setFailed] = useState(false);
  async function save(part: AccountingExportPart): Promise<void> {
    setFailed(false);
    try {
      // Fetching the address and saving the file can both fail. The catch takes either, since the
      // click handler doesn't wait for this promise.
      await saveDownload(await download.mutateAsync(part));
    } catch {
      setFailed(true);
    }
  }
  // After an export for March, a switch to April makes this false, so March's files don't appear
  // under April.
  const isThisMonth = request.variables?.month === month;
  const parts = (isThisMonth && request.data) || [];
  // A request that runs for another month still locks the button, but the spinner and the
  // "preparing" label stay with the month that it was made for.
  return (
    <div className="flex flex-col items-start gap-3 border-trovela-creme border-t pt-4 text-sm">
      <div className="flex w-full flex-wrap items-center justify-between gap-3">
        <p className="text-trovela-grey">{t("exportHint")}</p>
        <Button
          variant="outline"
          size="chat"
          disabled={request.isPending}
          onClick={() => request.mutate({ month, ownerType, ownerId })}
        >
          {isThisMonth && request.isPending ? <Spinner className="size-4" /> : <FolderArchive aria-hidden="true" />}
          {isThisMonth && request.isPending ? t("preparing") : t("export")}
        </Button>
      </div>
      {((isThisMonth && request.isError) || hasFailed) && (
        <p role="alert" className="text-destructive">
          {t(isThisMonth && request.error instanceof DocumentStillPreparingError ? "stillPreparing" : "exportFailed")}
        </p>
      )}
      {parts.map((part) => (
        <Button
          key={part.part}
          variant="link"
          size="auto"
          className="text-sm"
          disabled={download.isPending}
          onClick={() => void save(part)}
        >
          <Download aria-hidden="true" />
          {part.count > 1 ? `${part.fileName} (${part.part}/${part.count})` : part.fileName}
        </Button>
      ))}
      {parts.some(({ provisional }) => provisional) && <p className="text-trovela-grey">{t("provisional")}</p>}
    </div>
  );
}
