/*
 * Shows the tax documents of the active organization as a list that grows by pages, with the files
 * of each document beside it. The section owns the query and one opener, and passes the opener to
 * all rows. Its busy state, failure message and preview therefore serve the whole list, not a
 * single row.
 */
import { useInfiniteQuery } from "@tanstack/react-query";
import { formatOrderReference } from "#app/orders";
import { DISPLAY_TIME_ZONE, formatMoney, useActiveOrganization } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { DocumentPreview } from "#app/transport-documents";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS } from "#ui/tables";
import { customerTaxDocumentsQuery } from "../data/tax-documents";
import { type RenditionOpener, useRenditionOpener } from "../data/use-rendition-opener";
import type { CustomerTaxDocument } from "../rules/customer-tax-document";
import { DocumentList, DocumentRow, OpeningFailure } from "./document-list";
import { RenditionButton } from "./rendition-button";

/** All that a business was invoiced for its orders. */
export function CustomerTaxDocumentArchiveSection() {
  const t = useTranslations("businessBilling.invoices");
  // While the organization is not known, the empty id holds back the query and, through isWaiting,
  // keeps the list at its loading text.
  const organizationId = useActiveOrganization().data?.id ?? "";
  const query = useInfiniteQuery({
    ...customerTaxDocumentsQuery({ organizationId }),
    enabled: organizationId !== "",
  });
  // While this opener is busy with one file, the buttons in all rows are disabled, so files are
  // opened one at a time.
  const opener = useRenditionOpener();
  // Pages are joined in the order in which they were loaded; before the first one arrives, this is
  // an empty array.
  const documents = query.data?.pages.flatMap((page) => page.documents) ?? [];
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader isPage title={t("title")} description={t("description")} />
      <section className="flex flex-col gap-4 rounded-2xl bg-white p-5">
        {opener.hasFailed && <OpeningFailure text={t("downloadFailed")} />}
        <DocumentList
          query={query}
          items={documents}
          isWaiting={!organizationId}
          texts={{
            listLabel: t("listLabel"),
            loading: t("loading"),
            loadingMore: t("loadingMore"),
            loadMore: t("loadMore"),
            loadFailed: t("loadFailed"),
            loadMoreFailed: t("loadMoreFailed"),
            retry: t("retry"),
            emptyTitle: t("emptyTitle"),
            emptyBody: t("emptyBody"),
            // Shown in place of the button for more once 200 documents are loaded and further
            // pages remain.
            renderLimit: (count) => t("renderLimit", { count }),
          }}
          getKey={({ key }) => key}
          renderItem={(document) => <CustomerDocument document={document} documents={documents} opener={opener} />}
        />
      </section>
      <DocumentPreview document={opener.preview} onClose={opener.closePreview} />
    </div>
  );
}

type CustomerDocumentProps = {
  document: CustomerTaxDocument;
  /** All that are loaded, to name what this one corrects. */
  documents: readonly CustomerTaxDocument[];
  opener: RenditionOpener;
};

/**
 * Copes with incomplete records: the amount is left out if total or currency is missing, and a
 * text takes the place of the files while there are none. The total is compared with undefined, so
 * that an amount of zero is still shown.
 */
function CustomerDocument({ document, documents, opener }: CustomerDocumentProps) {
  const t = useTranslations("businessBilling.invoices");
  const locale = useLocale();
  const { documentNumber, issuedAt, grossTotalCents, currency, precedingDocumentId, renditions } = document;
  // The formatted reference, not the raw id. It also replaces a missing document number in the
  // heading and in the label that the file buttons give to screen readers.
  const orderId = formatOrderReference(document.orderId);
  // The day is that of the display time zone, not of the browser, so readers everywhere see the
  // same date. Any locale that is not German gets the British form, such as 9 Apr 2026.
  const date = issuedAt
    ? new Intl.DateTimeFormat(locale.startsWith("de") ? "de-DE" : "en-GB", {
        dateStyle: "medium",
        timeZone: DISPLAY_TIME_ZONE,
      }).format(issuedAt)
    : "—";
  // Searches the loaded documents alone. If the corrected one is on a later page or has no number,
  // the row still says that it corrects an earlier document, but does not name it.
  const preceding = documents.find(({ taxDocumentId }) => taxDocumentId === precedingDocumentId);

  return (
    <DocumentRow
      amount={grossTotalCents !== undefined && currency && formatMoney(grossTotalCents, currency, locale)}
      files={
        renditions.length === 0
          ? t("preparing")
          : renditions.map((file) => (
              <RenditionButton
                key={file.artifactId}
                file={file}
                opener={opener}
                title={t(`types.${document.taxDocumentType}`)}
                documentNumber={documentNumber}
                orderId={orderId}
              />
            ))
      }
    >
      <h2 className="flex flex-wrap items-center gap-2 font-semibold text-base text-trovela-navy">
        {documentNumber || t("orderFallback", { orderId })}
        <Badge variant="secondary">{t(`kinds.${document.kind}`)}</Badge>
        <Badge variant="outline">{t(`types.${document.taxDocumentType}`)}</Badge>
      </h2>
      <p className="mt-1">{t("issued", { date })}</p>
      <p>{t("issuerAndOrder", { issuer: document.issuerLegalName || t("unknownIssuer"), orderId })}</p>
      {precedingDocumentId && (
        <p>
          {preceding?.documentNumber
            ? t("corrects", { documentNumber: preceding.documentNumber })
            : t("correctsEarlier")}
        </p>
      )}
    </DocumentRow>
  );
}
