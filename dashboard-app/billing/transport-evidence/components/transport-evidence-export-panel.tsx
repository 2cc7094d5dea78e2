/*
 * Lets someone choose a first and last day, has the transport proofs of that period bundled, and
 * lists the resulting files for download. The chosen period lives in local state and goes
 * unchanged to the export hook, which hands it back beside the files so that the panel can tell
 * whether a result still fits the fields. Each listed file then goes to the download hook on its
 * own click. Both hooks share one error line below the fields.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { Download } from "lucide-react";
import { useState } from "react";
import { localDateKey, platformDate, useIsShown } from "#app/runtime";
import { DocumentStillPreparingError } from "#app/transport-documents";
import { useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { useTransportEvidenceDownload, useTransportEvidenceExport } from "../data/use-transport-evidence";
import { defaultEvidencePeriod } from "../rules/evidence-period";

/**
 * Picks the translation key for an error of either hook. A failed export throws its failure code
 * as the message, so the code "artifact_integrity" ends as "integrity", while a code without a
 * case here ends as "failed".
 */
function failureKey(error: unknown) {
  if (error instanceof DocumentStillPreparingError) return "stillPreparing";
  if (error instanceof ConnectError && error.code === Code.ResourceExhausted) return "busy";
  return error instanceof Error && error.message === "artifact_integrity" ? "integrity" : "failed";
}

/** Bundles the proofs of all transports of a period, to be saved. */
export function TransportEvidenceExportPanel() {
  const t = useTranslations("billingPage.fleetStatements.transportEvidence");
  // The initializer function runs on the first render only, so later renders don't reset a period
  // that was edited.
  const [period, setPeriod] = useState(() => defaultEvidencePeriod(platformDate()));
  const request = useTransportEvidenceExport();
  const download = useTransportEvidenceDownload(useIsShown());
  const { firstDay, lastDay } = period;
  const today = localDateKey(platformDate());
  // An export error hides a download error while both are set.
  const error = request.error ?? download.error;
  const made = request.data?.period;
  // Files show only while both days equal those they were made for. After an export for 2026-02-01
  // to 2026-02-28, moving the last day to the 27th hides them, and moving it back shows them again
  // without a new request. Without a result, the first comparison already fails, so made.lastDay
  // is not read on undefined.
  const result = made?.firstDay === firstDay && made.lastDay === lastDay ? request.data : undefined;

  return (
    <section className="flex flex-col gap-4 rounded-2xl bg-white p-5">
      <p className="text-sm text-trovela-grey">{t("description")}</p>
      <div className="flex flex-wrap items-end gap-3">
        <DateField
          size="sm"
          className="w-44"
          label={t("from")}
          value={firstDay}
          max={lastDay || today}
          onChange={(day) => setPeriod({ firstDay: day, lastDay })}
        />
        <DateField
          size="sm"
          className="w-44"
          label={t("to")}
          value={lastDay}
          min={firstDay || undefined}
          max={today}
          onChange={(day) => setPeriod({ firstDay, lastDay: day })}
        />
        <Button
          size="chat"
          className="h-10"
          disabled={request.isPending || !firstDay || !lastDay}
          onClick={() => request.mutate(period)}
        >
          {request.isPending ? <Spinner className="size-4" /> : <Download aria-hidden="true" />}
          {request.isPending ? t("preparing") : t("request")}
        </Button>
      </div>
      {error && (
        <p role="alert" className="text-destructive text-sm">
          {t(failureKey(error))}
        </p>
      )}
      {result && (
        <div role="status" className="flex flex-col items-start gap-2 text-sm">
          {result.files.length === 0 && <p>{t("empty")}</p>}
          {result.files.map((file) => (
            <Button
              key={file.part}
              variant="link"
              size="auto"
              className="text-sm"
              disabled={download.isPending}
              onClick={() => download.mutate(file)}
            >
              <Download aria-hidden="true" />
              {file.count > 1 ? `${file.fileName} (${file.part}/${file.count})` : file.fileName}
            </Button>
          ))}
          {result.unavailableDocuments > 0 && (
            <p className="text-trovela-grey">{t("unavailable", { count: result.unavailableDocuments })}</p>
          )}
        </div>
      )}
    </section>
  );
}
