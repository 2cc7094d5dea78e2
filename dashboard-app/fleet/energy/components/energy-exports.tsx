/*
 * Shows a form that exports a month of approved energy reports, and beneath it the exports made so
 * far. The months on offer are worked out from the reports passed in, while the exports come from
 * their own query. Creating one turns the chosen month into a start and an end in the display time
 * zone and sends them through a mutation. Success and failure of creating and downloading are told
 * in toasts, and a failed load of the list shows inline with a way to try again.
 */
import { Download } from "lucide-react";
import { useState } from "react";
import { DISPLAY_TIME_ZONE, formatZonedDateKey, refusalText, zonedDateAndTimeToUtc } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { saveDownload } from "#app/transport-documents";
import { FleetEnergyExportStatus, FleetEnergyReportStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { useEnergyExports, useExportEnergyReports } from "../data/use-energy";
import { exportMonths, monthAfter } from "../rules/energy-months";
import type { EnergyExport, EnergyReport } from "../rules/energy-report";
import { useEnergyFormats } from "./use-energy-formats";

type EnergyExportsProps = { organizationId: string | null; reports: readonly EnergyReport[] };

/** Hands approved receipts to accounting, a month at a time. */
export function EnergyExports({ organizationId, reports }: EnergyExportsProps) {
  const t = useTranslations("fleetEnergy");
  const locale = useLocale();
  const { date } = useEnergyFormats();
  const exported = useEnergyExports(organizationId);
  const send = useExportEnergyReports(exported.data);
  const months = exportMonths(reports.filter(({ status }) => status === FleetEnergyReportStatus.APPROVED));
  const [chosen, setChosen] = useState("");
  // The chosen month counts as long as it is still on offer; otherwise the first one takes its
  // place. Working this out in each render means that `chosen` need not be corrected when the
  // reports change. With no months it is empty, and the form is not shown.
  const month = months.includes(chosen) ? chosen : (months[0] ?? "");
  // A key such as "2026-05" becomes the 15th of that month at midnight UTC. From the middle of the
  // month no time zone can shift it into a neighbouring one, as could happen with the 1st. Dates
  // are formatted as they are.
  const nameOf = (key: string | Date) =>
    (typeof key === "string" ? new Date(`${key}-15`) : key).toLocaleDateString(locale, {
      month: "long",
      year: "numeric",
      timeZone: DISPLAY_TIME_ZONE,
    });

  async function download({ downloadUrl, periodStart }: EnergyExport) {
    // A month begins at midnight here, which is still the month before in UTC.
    const period = periodStart ? formatZonedDateKey(periodStart, DISPLAY_TIME_ZONE).slice(0, 7) : "";
    // The first seven characters of the date key leave year and month, as in "2026-05". An export
    // without a start gets a name with nothing after the hyphen.
    const fileName = `${t("exports.fileName")}-${period}.csv`;
    try {
      // The button appears only for entries with an address, so the empty fallback is there for
      // the type.
      await saveDownload({ url: downloadUrl ?? "", fileName });
    } catch {
      // Caught here because the click handler does not wait for the promise, and a failure would
      // otherwise go unhandled.
      toast.error(t("exports.downloadFailed"));
    }
  }

  // The period runs from midnight on the 1st to midnight on the 1st of the following month. For
  // May that is 1 May to 1 June, so the whole of 31 May lies within it. Both ends are converted
  // from the display time zone, not from that of the browser.
  function create() {
    const start = zonedDateAndTimeToUtc(`${month}-01`, "00:00", DISPLAY_TIME_ZONE);
    const end = zonedDateAndTimeToUtc(`${monthAfter(month)}-01`, "00:00", DISPLAY_TIME_ZONE);
    // Nothing is sent without an organization or when either end could not be converted.
    if (!organizationId || !start || !end) return;
    send.mutate(
      { organizationId, start, end },
      {
        onSuccess: () => {
          toast.success(t("exports.created"));
        },
        onError: (error) => {
          // The reason given with a refusal is shown if there is one, and the general message if
          // not.
          toast.error(refusalText(error) ?? t("exports.createFailed"));
        },
      },
    );
  }

  // The form and the list do not depend on each other: with nothing approved, a sentence replaces
  // the form while earlier exports stay available. A failed reload can likewise stand above
  // exports that were loaded before. In each entry the error follows the status and the download
  // button follows the address. The create button is disabled while a request is under way, which
  // keeps a second click from sending the same month twice.
  return (
    <AdministrationSurface className="flex flex-col gap-4">
      <header>
        <h3 className="font-semibold text-lg">{t("exports.title")}</h3>
        <p className="text-sm text-trovela-grey">{t("exports.description")}</p>
      </header>
      {months.length > 0 ? (
        <div className="flex flex-wrap items-end gap-3">
          <SelectField
            id="energy-export-month"
            size="sm"
            label={t("exports.month")}
            value={month}
            options={months.map((key) => ({ value: key, label: nameOf(key) }))}
            onValueChange={setChosen}
            className="w-56"
          />
          <Button variant="outline" size="chat" className="h-10" disabled={send.isPending} onClick={create}>
            {send.isPending && <Spinner className="size-4" />}
            {t("exports.create")}
          </Button>
        </div>
      ) : (
        <p className="text-sm text-trovela-grey">{t("exports.nothingApproved")}</p>
      )}
      {hasFailedToLoad(exported) && <LoadFailure inline message={t("exports.loadFailed")} onRetry={exported.refetch} />}
      {exported.data && exported.data.length > 0 && (
        <ul className="flex flex-col divide-y divide-trovela-creme text-sm">
          {exported.data.map((entry) => (
            <li key={entry.id} className="flex items-center gap-4 py-2">
              <span className="min-w-0 flex-1">
                <span className="font-medium">{entry.periodStart && nameOf(entry.periodStart)}</span>
                <span className="text-trovela-grey">
                  {" · "}
                  {t("overview.reports", { count: entry.reportCount })} · {date(entry.createdAt)}
                </span>
              </span>
              {entry.status === FleetEnergyExportStatus.FAILED && (
                <span className="text-destructive">{entry.errorMessage || t("exports.createFailed")}</span>
              )}
              {entry.downloadUrl && (
                <Button variant="ghost" size="chat" onClick={() => download(entry)}>
                  <Download aria-hidden="true" />
                  {t("exports.download")}
                </Button>
              )}
            </li>
          ))}
        </ul>
      )}
    </AdministrationSurface>
  );
}
