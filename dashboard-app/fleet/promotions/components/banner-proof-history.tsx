/*
 * Lists the sent photos with filters above and a preview dialog on demand. The parent supplies
 * proofs and filters, and this section decides between skeleton, failure, table and empty state.
 * Opening a row stores its proof in the section's state, which the dialog shows until it is
 * closed. The table and the dialog take vehicle labels from the same lookup, so both name a
 * vehicle alike.
 */
import { Eye, ImageIcon } from "lucide-react";
import { useState } from "react";
import type { BannerProof } from "#sdk/gen/promotions/v1/promotions_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, Skeleton } from "#ui/foundation";
import { EmptyState, LoadFailure, RecordTable, type RecordTableColumn } from "#ui/tables";
import type { BannerMemberDirectory } from "../data/use-banner-member-directory";
import { formatBannerTimestamp } from "../rules/banner-timestamp";
import type { ProofFilters } from "../rules/proof-filters";
import type { BannerVehicleOption } from "./banner-coverage-grid";
import { BannerMemberName } from "./banner-member";
import { BannerProofFilters } from "./banner-proof-filters";
import { BannerProofPhoto } from "./banner-proof-photo";
import { BannerProofPreviewDialog } from "./banner-proof-preview-dialog";
import { type BannerCopyScope, proofLook, useBannerTexts } from "./banner-texts";
import { monthLabel } from "./month-field";

type BannerProofHistoryProps = {
  proofs: readonly BannerProof[];
  isLoading: boolean;
  isError: boolean;
  onRetry: () => unknown;
  vehicles: readonly BannerVehicleOption[];
  directory: BannerMemberDirectory;
  /** A fleet also sees who has sent them. */
  showDrivers: boolean;
  /**
   * Governs just the button in the empty state; the table looks the same either way.
   */
  isUploadAllowed: boolean;
  onScrollToUpload: () => void;
  filters: ProofFilters;
  onFilter: (filters: ProofFilters) => void;
  copyScope: BannerCopyScope;
};

/** The photos that were sent, with what became of them. */
export function BannerProofHistory(props: BannerProofHistoryProps) {
  const { proofs, isLoading, vehicles, directory, isUploadAllowed, onScrollToUpload, copyScope } = props;
  const t = useBannerTexts(copyScope);
  const tOwn = useTranslations("bannerProgramme");
  // Holds the proof itself rather than its id, so an open preview keeps its content even if new
  // filters take that proof out of the list.
  const [opened, setOpened] = useState<BannerProof>();
  // Gives undefined for a vehicle that is not among the options; the table and the dialog each put
  // their own text in its place.
  const labelOf = (vehicleId: string) => vehicles.find(({ id }) => id === vehicleId)?.label;

  // The filters are drawn outside this function, so they stay usable while the list loads, fails
  // or comes up empty.
  function content() {
    // Loading comes first, so the skeleton replaces even proofs that are already at hand.
    if (isLoading) {
      return (
        <div className="flex flex-col gap-2">
          <Skeleton className="h-14" />
          <Skeleton className="h-14" />
          <Skeleton className="h-14" />
        </div>
      );
    }
    // A failure takes over the section only when there is nothing to show. With, say, three proofs
    // present and isError set, the table stays.
    if (props.isError && proofs.length === 0) {
      return <LoadFailure inline message={tOwn("proofsFailed")} onRetry={props.onRetry} />;
    }
    if (proofs.length > 0) return <ProofTable {...props} labelOf={labelOf} onOpen={setOpened} />;
    // Passed on as the action only if uploading is allowed; otherwise the empty state receives
    // false and no button.
    const send = (
      <Button variant="outline" size="chat" onClick={onScrollToUpload}>
        {t("proofs.emptyCta")}
      </Button>
    );
    return (
      <EmptyState
        icon={ImageIcon}
        title={t("proofs.empty")}
        description={t("proofs.emptyHint")}
        action={isUploadAllowed && send}
      />
    );
  }

  return (
    <section className="flex flex-col gap-5 rounded-2xl bg-white p-5 shadow-xs sm:p-6">
      <header>
        <h3 className="font-semibold text-lg">{t("proofs.title")}</h3>
        <p className="text-sm text-trovela-grey">{t("proofs.description")}</p>
      </header>
      <BannerProofFilters {...props} onChange={props.onFilter} />
      {content()}
      <BannerProofPreviewDialog
        proof={opened}
        vehicleLabel={opened && labelOf(opened.fleetVehicleId)}
        directory={directory}
        onClose={() => setOpened(undefined)}
        copyScope={copyScope}
      />
    </section>
  );
}

/**
 * Picks its shared props from the section's own type, so a change of type there carries over to
 * the table.
 */
type ProofTableProps = Pick<BannerProofHistoryProps, "proofs" | "directory" | "showDrivers" | "copyScope"> & {
  labelOf: (vehicleId: string) => string | undefined;
  onOpen: (proof: BannerProof) => void;
};

function ProofTable({ proofs, directory, showDrivers, copyScope, labelOf, onOpen }: ProofTableProps) {
  const t = useBannerTexts(copyScope);
  const locale = useLocale();
  // A column that does not apply is false in this list and is filtered out before the table gets
  // it. Without showDrivers, five of the six remain.
  const columns: (RecordTableColumn<BannerProof> | false)[] = [
    {
      id: "month",
      header: t("proofs.monthColumn"),
      className: "font-medium",
      // The picture is a button that opens the same preview as the last column. Its aria-label
      // names the action, because the photo component renders nothing when there is no picture.
      cell: (proof) => {
        const month = monthLabel(proof.monthYear, locale);
        return (
          <span className="flex items-center gap-4">
            <button
              type="button"
              aria-label={t("proofs.openPreview")}
              onClick={() => onOpen(proof)}
              className="flex size-12 shrink-0 items-center justify-center overflow-hidden rounded-md bg-trovela-creme outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
            >
              <BannerProofPhoto
                url={proof.proofUrl}
                alt={t("proofs.proofAlt", { month })}
                width={48}
                height={48}
                className="size-full"
              />
            </button>
            {month}
          </span>
        );
      },
    },
    {
      id: "status",
      header: t("proofs.statusColumn"),
      // One lookup gives both the badge's colour and the translation key, so the two cannot drift
      // apart.
      cell: ({ status }) => {
        const { key, variant } = proofLook(status);
        return <Badge variant={variant}>{t(`proofStatus.${key}`)}</Badge>;
      },
    },
    showDrivers && {
      id: "driver",
      header: t("proofs.driverColumn"),
      // A sender missing from the directory is passed on as undefined and appears under the
      // unknown label.
      cell: ({ submittedByUserId }) => (
        <BannerMemberName member={directory.get(submittedByUserId)} unknownLabel={t("proofs.unknownDriver")} hasEmail />
      ),
    },
    {
      id: "vehicle",
      header: t("proofs.vehicleColumn"),
      cell: ({ fleetVehicleId }) => labelOf(fleetVehicleId) ?? t("proofs.na"),
    },
    {
      id: "submitted",
      header: t("proofs.submittedColumn"),
      className: "text-trovela-grey",
      cell: ({ submittedAt }) => formatBannerTimestamp(submittedAt, locale),
    },
    {
      id: "actions",
      header: null,
      className: "text-end",
      // In a wide container the text is hidden and the eye icon stands alone, so the aria-label is
      // what keeps the button named for screen readers.
      cell: (proof) => (
        <Button variant="ghost" size="chat" aria-label={t("proofs.openPreview")} onClick={() => onOpen(proof)}>
          <Eye aria-hidden="true" />
          <span className="@max-5xl:hidden">{t("proofs.openPreview")}</span>
        </Button>
      ),
    },
  ];
  // Rows are identified by the proof's id, not by month or vehicle, which several proofs may
  // share.
  return (
    <RecordTable
      ariaLabel={t("proofs.title")}
      columns={columns.filter((column) => column !== false)}
      records={proofs}
      getId={({ id }) => id}
      rowClassName="text-sm"
      size="compact"
      tone="brand"
    />
  );
}
