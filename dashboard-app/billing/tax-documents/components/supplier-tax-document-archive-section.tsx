/*
 * Gates and renders a carrier's paged list of tax documents. The outer component settles who is
 * reading and whether their roles allow it, and renders nothing until both are known. The inner
 * one loads pages through React Query and flattens them into one list. A single opener is shared
 * by the rows and the preview at the bottom: a row starts a file, and the section shows it or
 * reports the failure.
 */
import { useInfiniteQuery } from "@tanstack/react-query";
import { ReceiptText } from "lucide-react";
import type { StatementMonth } from "#app/billing/earnings";
import { useActiveOrganization, useSession } from "#app/runtime";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { DocumentPreview } from "#app/transport-documents";
import { useTranslations } from "#ui/environment";
import { supplierTaxDocumentsQuery } from "../data/tax-documents";
import { useRenditionOpener } from "../data/use-rendition-opener";
import { DocumentList, OpeningFailure } from "./document-list";
import { SupplierDocument } from "./supplier-document";

type ArchiveProps = {
  /** Only what belongs to one month. */
  month?: StatementMonth;
  showHeading?: boolean;
  /**
   * Replaces the translated default text of an empty list; left out, the default is used.
   */
  emptyBody?: string;
};

const CARRIER_TYPES = ["driver", "fleet"];

/** What a driver or a fleet was billed and credited for its work on the marketplace. */
export function SupplierTaxDocumentArchiveSection(props: ArchiveProps) {
  const organization = useActiveOrganization().data;
  const userId = useSession().data?.user.id;
  // With no organization loaded, String gives "undefined", which matches no carrier type, so this
  // is false.
  const isCarrier = CARRIER_TYPES.includes(String(organization?.type));
  const { roles, isLoading } = useActiveMemberRoles(isCarrier);
  // This return has to stay below the hooks, which must run in the same order on each render.
  if (!organization || !userId || !isCarrier || isLoading || !canManageFleetBillingFromRoles(roles)) return null;
  // The key remounts the archive when the organization changes, so an open preview or a failure
  // message does not carry over. The ids come after the spread and therefore win over props of the
  // same name.
  return <SupplierArchive key={organization.id} {...props} userId={userId} organizationId={organization.id} />;
}

/**
 * The rest object holds userId and organizationId, which both the list query and each row need.
 */
function SupplierArchive({
  month,
  showHeading = true,
  emptyBody,
  ...reader
}: ArchiveProps & { userId: string; organizationId: string }) {
  const t = useTranslations("earningsScreen.supplierArchive");
  const query = useInfiniteQuery(supplierTaxDocumentsQuery({ ...reader, month }));
  const opener = useRenditionOpener();
  const pages = query.data?.pages ?? [];
  // Rows receive this whole loaded list besides their own document, so it grows with each page
  // read.
  const documents = pages.flatMap((page) => page.documents);
  return (
    <section className="flex flex-col gap-4 rounded-2xl bg-white p-5">
      {showHeading && (
        <h3 className="flex items-center gap-2 font-semibold text-base">
          <ReceiptText aria-hidden="true" className="size-5 text-trovela-grey" />
          {t("title")}
        </h3>
      )}
      {pages.some(({ incompletePeriodCoverage }) => incompletePeriodCoverage) && (
        <p role="status" className="rounded-lg bg-trovela-surface p-3 text-sm">
          {t("partialCoverage")}
        </p>
      )}
      {opener.hasFailed && <OpeningFailure text={t("downloadFailed")} />}
      <DocumentList
        query={query}
        items={documents}
        texts={{
          listLabel: t("listLabel"),
          loading: t("loading"),
          loadingMore: t("loadingMore"),
          loadMore: t("loadMore"),
          loadFailed: t("loadFailed"),
          loadMoreFailed: t("loadMoreFailed"),
          retry: t("retry"),
          emptyTitle: t("emptyTitle"),
          emptyBody: emptyBody ?? t("emptyBody"),
          renderLimit: (count) => t("renderLimit", { count }),
        }}
        getKey={({ taxDocumentId }) => taxDocumentId}
        renderItem={(document) => (
          <SupplierDocument document={document} documents={documents} opener={opener} reader={reader} />
        )}
      />
      <DocumentPreview document={opener.preview} onClose={opener.closePreview} />
    </section>
  );
}
