import { Eye, ImageIcon } from "lucide-react";
import { useState } from "react";
import type { BannerProof } from "#sdk/gen/promotions/v1/promotions_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, Skeleton } from "#ui/foundation";
import {
  EmptyState,
  LoadFailure,
  TABLE_HEAD_ROW_CLASS,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from "#ui/tables";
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
  const [opened, setOpened] = useState<BannerProof>();
  const labelOf = (vehicleId: string) => vehicles.find(({ id }) => id === vehicleId)?.label;

  function content() {
    if (isLoading) {
      return (
        <div className="flex flex-col gap-2">
          <Skeleton className="h-14" />
          <Skeleton className="h-14" />
          <Skeleton className="h-14" />
        </div>
      );
    }
    if (props.isError && proofs.length === 0) {
      return <LoadFailure inline message={tOwn("proofsFailed")} onRetry={props.onRetry} />;
    }
    if (proofs.length > 0) return <ProofTable {...props} labelOf={labelOf} onOpen={setOpened} />;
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

type ProofTableProps = Pick<BannerProofHistoryProps, "proofs" | "directory" | "showDrivers" | "copyScope"> & {
  labelOf: (vehicleId: string) => string | undefined;
  onOpen: (proof: BannerProof) => void;
};

function ProofTable({ proofs, directory, showDrivers, copyScope, labelOf, onOpen }: ProofTableProps) {
  const t = useBannerTexts(copyScope);
  const locale = useLocale();
  return (
    <Table aria-label={t("proofs.title")} className="text-sm">
      <TableHeader>
        <TableRow tone="brand" className={TABLE_HEAD_ROW_CLASS}>
          <TableHead size="compact" className="w-20" />
          <TableHead size="compact">{t("proofs.monthColumn")}</TableHead>
          <TableHead size="compact">{t("proofs.statusColumn")}</TableHead>
          {showDrivers && <TableHead size="compact">{t("proofs.driverColumn")}</TableHead>}
          <TableHead size="compact">{t("proofs.vehicleColumn")}</TableHead>
          <TableHead size="compact">{t("proofs.submittedColumn")}</TableHead>
          <TableHead size="compact" />
        </TableRow>
      </TableHeader>
      <TableBody>
        {proofs.map((proof) => {
          const { key, variant } = proofLook(proof.status);
          const month = monthLabel(proof.monthYear, locale);
          return (
            <TableRow key={proof.id} tone="brand">
              <TableCell size="compact">
                <button
                  type="button"
                  aria-label={t("proofs.openPreview")}
                  onClick={() => onOpen(proof)}
                  className="flex size-12 items-center justify-center overflow-hidden rounded-md bg-trovela-creme outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
                >
                  <BannerProofPhoto
                    url={proof.proofUrl}
                    alt={t("proofs.proofAlt", { month })}
                    width={48}
                    height={48}
                    className="size-full"
                  />
                </button>
              </TableCell>
              <TableCell size="compact" className="font-medium">
                {month}
              </TableCell>
              <TableCell size="compact">
                <Badge variant={variant}>{t(`proofStatus.${key}`)}</Badge>
              </TableCell>
              {showDrivers && (
                <TableCell size="compact">
                  <BannerMemberName
                    member={directory.get(proof.submittedByUserId)}
                    unknownLabel={t("proofs.unknownDriver")}
                    hasEmail
                  />
                </TableCell>
              )}
              <TableCell size="compact">{labelOf(proof.fleetVehicleId) ?? t("proofs.na")}</TableCell>
              <TableCell size="compact" className="text-trovela-grey">
                {formatBannerTimestamp(proof.submittedAt, locale)}
              </TableCell>
              <TableCell size="compact" className="text-end">
                <Button variant="ghost" size="chat" aria-label={t("proofs.openPreview")} onClick={() => onOpen(proof)}>
                  <Eye aria-hidden="true" />
                  <span className="max-xl:hidden">{t("proofs.openPreview")}</span>
                </Button>
              </TableCell>
            </TableRow>
          );
        })}
      </TableBody>
    </Table>
  );
}
