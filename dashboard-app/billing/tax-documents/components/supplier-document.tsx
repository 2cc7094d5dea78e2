/*
 * Shows one supplier tax document as a row, with tax details and, from the second revision on, a
 * history that unfolds below it. Files in the row and in the history go through the same opener,
 * so they share its busy state. The history sits in a Disclosure that mounts its content on
 * opening; its query therefore does not run for rows that nobody unfolds.
 */
import { useQuery } from "@tanstack/react-query";
import { type ReactNode, useState } from "react";
import { monthLabel } from "#app/billing/earnings";
import { DISPLAY_TIME_ZONE, formatMoney, hasFailedToLoad } from "#app/runtime";
import type { SupplierTaxDocument } from "#app/transport-documents";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Collapsible, CollapsibleContent, CollapsibleTrigger } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { supplierDocumentHistoryQuery } from "../data/tax-documents";
import type { RenditionOpener } from "../data/use-rendition-opener";
import { DocumentRow } from "./document-list";
import { RenditionButton } from "./rendition-button";

/**
 * Both ids go into the history query, together with the id of the document.
 */
type Reader = { userId: string; organizationId: string };

type SupplierDocumentProps = {
  document: SupplierTaxDocument;
  /** All that are loaded, to name what this one corrects. */
  documents: readonly SupplierTaxDocument[];
  opener: RenditionOpener;
  reader: Reader;
};

/**
 * Returns a function instead of a text because History needs a date for each revision, and a hook
 * must not be called inside a loop.
 */
function useIssueDate() {
  const locale = useLocale();
  // Fixing the time zone keeps the day the same for every reader, wherever the browser runs.
  // Locales that are not German get the British form.
  const day = new Intl.DateTimeFormat(locale.startsWith("de") ? "de-DE" : "en-GB", {
    dateStyle: "medium",
    timeZone: DISPLAY_TIME_ZONE,
  });
  return (time: Date | null) => (time ? day.format(time) : "—");
}

/** One invoice or credit note, with its files, its tax and its earlier versions. */
export function SupplierDocument({ document, documents, opener, reader }: SupplierDocumentProps) {
  const t = useTranslations("earningsScreen.supplierArchive");
  const locale = useLocale();
  const issueDate = useIssueDate();
  // The first seven characters of servicePeriodStart are its month: "2026-03-01" gives
  // "month:2026-03" for monthLabel. That line appears for monthly commission invoices alone. The
  // settlement line needs the method "marketplace_netting", and names an amount only if more than
  // zero cents are due.
  const { documentNumber, source, servicePeriodStart, payment, precedingDocumentId, currency } = document;
  // Amounts stay bigint up to formatMoney, so no precision is lost on the way there.
  const money = (cents: bigint) => formatMoney(cents, currency, locale);
  // Finds the corrected document only if it is already loaded; otherwise the row speaks of an
  // earlier document without its number.
  const preceding = documents.find(({ taxDocumentId }) => taxDocumentId === precedingDocumentId);
  // Also passed to History, so older revisions open under the type name of the current one.
  const title = t(`types.${document.taxDocumentType}`);

  return (
    <DocumentRow
      amount={money(document.grossTotalCents)}
      files={document.renditions.map((file) => (
        <RenditionButton
          key={file.artifactId}
          file={file}
          opener={opener}
          title={title}
          documentNumber={documentNumber}
        />
      ))}
      further={
        <>
          {document.revisionNumber > 1 && (
            <Disclosure label={t("history")}>
              <History documentId={document.archiveDocumentId} title={title} opener={opener} reader={reader} />
            </Disclosure>
          )}
          <Disclosure label={t("taxDetails")}>
            <dl className="grid w-56 grid-cols-[1fr_auto] gap-x-4 gap-y-1">
              {(["net", "vat", "gross"] as const).map((part) => (
                <div key={part} className="contents">
                  <dt>{t(part)}</dt>
                  <dd className="text-end tabular-nums">
                    {money(
                      { net: document.netTotalCents, vat: document.taxTotalCents, gross: document.grossTotalCents }[
                        part
                      ],
                    )}
                  </dd>
                </div>
              ))}
            </dl>
          </Disclosure>
        </>
      }
    >
      <h4 className="flex flex-wrap items-center gap-2 font-semibold text-base text-trovela-navy">
        {documentNumber}
        <Badge variant="secondary">{t(`kinds.${document.kind}`)}</Badge>
        <Badge variant="outline">{title}</Badge>
      </h4>
      <p className="mt-1">{t("issued", { date: issueDate(document.issuedAt) })}</p>
      <p>{`${document.issuerLegalName} → ${document.counterpartyLegalName}`}</p>
      {source.type === "monthly_commission_invoice" && servicePeriodStart && (
        <p>
          {t("monthlyCommission", {
            month: monthLabel(`month:${servicePeriodStart.slice(0, 7)}` as const, locale),
          })}
        </p>
      )}
      {payment?.method === "marketplace_netting" && (
        <p>
          {t(`settlement.${payment.status}`)}
          {payment.dueCents > 0n && ` · ${money(payment.dueCents)}`}
        </p>
      )}
      {precedingDocumentId && (
        <p>{preceding ? t("corrects", { documentNumber: preceding.documentNumber }) : t("correctsEarlier")}</p>
      )}
    </DocumentRow>
  );
}

/** Its content is there only while it is open. */
function Disclosure({ label, children }: { label: string; children: ReactNode }) {
  // Each Disclosure has a state of its own, so history and tax details can be open together.
  // Closing removes the children, and with them any state they hold.
  const [isOpen, setOpen] = useState(false);
  return (
    <Collapsible open={isOpen} onOpenChange={setOpen}>
      <CollapsibleTrigger className="cursor-pointer rounded-sm text-trovela-navy underline outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue">
        {label}
      </CollapsibleTrigger>
      <CollapsibleContent>
        <div className="pt-2">{isOpen && children}</div>
      </CollapsibleContent>
    </Collapsible>
  );
}

/**
 * The id here is the archiveDocumentId of the row, not the taxDocumentId by which corrections are
 * matched.
 */
type HistoryProps = { documentId: string; title: string; opener: RenditionOpener; reader: Reader };

function History({ documentId, title, opener, reader }: HistoryProps) {
  const t = useTranslations("earningsScreen.supplierArchive");
  const issueDate = useIssueDate();
  const query = useQuery(supplierDocumentHistoryQuery({ ...reader, documentId }));
  // Must come before the check for data: a failed first load has no data either, and would
  // otherwise show the loading text with no way to retry.
  if (hasFailedToLoad(query)) return <LoadFailure inline message={t("loadFailed")} onRetry={() => query.refetch()} />;
  if (!query.data) return <p role="status">{t("loading")}</p>;
  // Files that cannot be downloaded are left out here, while the main row still names them as
  // text. A revision without any such file keeps its number and date. Revisions appear in the
  // order in which the query gives them, and isBrief cuts the visible button label down to the
  // format.
  return (
    <ul className="flex flex-col gap-2">
      {query.data.map((revision) => (
        <li key={revision.revisionNumber} className="flex flex-wrap items-center gap-2">
          {joinFacts([t("revision", { number: revision.revisionNumber }), issueDate(revision.issuedAt)])}
          {revision.renditions
            .filter(({ canDownload }) => canDownload)
            .map((file) => (
              <RenditionButton
                key={file.artifactId}
                file={file}
                opener={opener}
                title={title}
                documentNumber={revision.documentNumber}
                isBrief
              />
            ))}
        </li>
      ))}
    </ul>
  );
}
