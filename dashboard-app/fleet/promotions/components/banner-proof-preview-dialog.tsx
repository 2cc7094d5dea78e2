/*
 * Shows one sent photo enlarged, with its sender, status, month and time of sending. Whether the
 * dialog is open follows from the proof alone: the parent opens it by passing one and closes it by
 * clearing it in onClose. The details are a component of their own, so their hooks and lookups can
 * count on a proof being there.
 */
import { ExternalLink } from "lucide-react";
import type { ReactNode } from "react";
import { DashboardLink, getDashboardPlatform } from "#app/runtime";
import type { BannerProof } from "#sdk/gen/promotions/v1/promotions_pb";
import { useLocale } from "#ui/environment";
import { Badge } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "#ui/overlays";
import type { BannerMemberDirectory } from "../data/use-banner-member-directory";
import { formatBannerTimestamp } from "../rules/banner-timestamp";
import { memberName } from "./banner-member";
import { BannerProofPhoto } from "./banner-proof-photo";
import { type BannerCopyScope, proofLook, useBannerTexts } from "./banner-texts";
import { monthLabel } from "./month-field";

type BannerProofPreviewDialogProps = {
  /**
   * Undefined means closed; there is no separate open flag that could disagree with it.
   */
  proof: BannerProof | undefined;
  vehicleLabel: string | undefined;
  directory: BannerMemberDirectory;
  onClose: () => void;
  copyScope: BannerCopyScope;
};

/** One photo in full, with what is known of it. */
export function BannerProofPreviewDialog({ proof, onClose, ...details }: BannerProofPreviewDialogProps) {
  // Only the change to closed is passed on. The dialog cannot open itself, as that takes a proof
  // from the parent.
  return (
    <Dialog open={proof !== undefined} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent className="max-w-3xl">{proof && <ProofDetails proof={proof} {...details} />}</DialogContent>
    </Dialog>
  );
}

/**
 * Makes the proof mandatory again, which holds because the details are rendered only behind the
 * check for one.
 */
type ProofDetailsProps = Omit<BannerProofPreviewDialogProps, "proof" | "onClose"> & { proof: BannerProof };

function ProofDetails({ proof, vehicleLabel, directory, copyScope }: ProofDetailsProps) {
  const t = useBannerTexts(copyScope);
  const locale = useLocale();
  // The platform's capability decides what a stored photo leads to: with it, the picture and a
  // link to the original; without it, a note instead of both. An empty proofUrl shows none of the
  // three, and the facts remain.
  const { presignedFileTransfers: canTransfer } = getDashboardPlatform().capabilities;
  const { proofUrl, monthYear, status, submittedByUserId, submittedAt } = proof;
  // The label is worked out once and used for the subtitle, the picture's alt text and the month
  // fact.
  const month = monthLabel(monthYear, locale);
  const { key, variant } = proofLook(status);
  return (
    <>
      <DialogHeader>
        <DialogTitle>{t("proofs.preview.title")}</DialogTitle>
        <DialogDescription>
          {month} · {vehicleLabel ?? t("proofs.na")}
        </DialogDescription>
      </DialogHeader>
      {proofUrl && canTransfer && (
        <BannerProofPhoto
          url={proofUrl}
          alt={t("proofs.proofAlt", { month })}
          width={1200}
          height={900}
          className="h-auto max-h-[60vh] w-full rounded-lg object-contain"
        />
      )}
      {proofUrl && !canTransfer && (
        <p role="status" className="text-sm text-trovela-grey">
          {t("proofs.preview.fileTransfersWebOnly")}
        </p>
      )}
      <dl className="grid gap-4 text-sm sm:grid-cols-4">
        <Fact label={t("proofs.preview.driverLabel")}>
          {memberName(directory.get(submittedByUserId)) || t("proofs.unknownDriver")}
        </Fact>
        <Fact label={t("proofs.preview.statusLabel")}>
          <Badge variant={variant}>{t(`proofStatus.${key}`)}</Badge>
        </Fact>
        <Fact label={t("proofs.preview.monthLabel")}>{month}</Fact>
        <Fact label={t("proofs.submittedLabel")}>{formatBannerTimestamp(submittedAt, locale)}</Fact>
      </dl>
      {proofUrl && canTransfer && (
        <DashboardLink
          href={proofUrl}
          target="_blank"
          rel="noreferrer"
          prefetch={false}
          className="flex items-center gap-1.5 self-start font-semibold text-sm text-trovela-blue hover:underline"
        >
          <ExternalLink aria-hidden="true" className="size-4" />
          {t("proofs.preview.openOriginal")}
        </DashboardLink>
      )}
    </>
  );
}

/**
 * A labelled value for the list above. It renders a dt and dd pair in a div, so it belongs inside
 * a dl; long values such as an email wrap instead of overflowing their column.
 */
function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="min-w-0">
      <dt className="text-trovela-grey">{label}</dt>
      <dd className="mt-0.5 break-words font-medium">{children}</dd>
    </div>
  );
}
