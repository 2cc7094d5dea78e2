/*
 * Shows one application and ties its overview, coverage grid, upload card and proof history
 * together. It reads the proofs twice: the filtered read feeds the figures, the grid and the
 * history, the unfiltered one feeds the upload card. The caller owns the filters; the history
 * reports changes through onFilter, and they come back as props that shape the next filtered read.
 * Uploading runs through a local function that the card calls and that holds the busy flag
 * meanwhile.
 */
import { useRef, useState } from "react";
import { getDashboardPlatform, WordedError } from "#app/runtime";
import { readTogether } from "#app/runtime/reading";
import { type BannerApplication, PromotionApplicationStatus } from "#sdk/gen/promotions/v1/promotions_pb";
import { useTranslations } from "#ui/environment";
import { sendBannerProof } from "../data/send-banner-proof";
import type { BannerMemberDirectory } from "../data/use-banner-member-directory";
import {
  NO_PROOFS,
  useBannerProofMutations,
  useFleetProofUploadPolicy,
  useMyBannerProofs,
} from "../data/use-promotions-driver";
import { BANNER_PROGRAM_KEY } from "../rules/constants";
import { summarizeBannerProofs } from "../rules/proof-figures";
import { PROOF_STATUS_OF, type ProofFilters } from "../rules/proof-filters";
import { BannerApplicationOverview } from "./banner-application-overview";
import { BannerCoverageGrid } from "./banner-coverage-grid";
import { BannerProofHistory } from "./banner-proof-history";
import { BannerProofUploadCard } from "./banner-proof-upload-card";
import type { BannerCopyScope } from "./banner-texts";

type BannerApplicationDetailProps = {
  application: BannerApplication;
  isFleet: boolean;
  canManage: boolean;
  directory: BannerMemberDirectory;
  filters: ProofFilters;
  onFilter: (filters: ProofFilters) => void;
  copyScope: BannerCopyScope;
};

/** One vehicle of the programme: its months, the photo that is due, and those that were sent. */
export function BannerApplicationDetail({
  application,
  isFleet,
  canManage,
  directory,
  filters,
  onFilter,
  copyScope,
}: BannerApplicationDetailProps) {
  const t = useTranslations("bannerEnrollment");
  // Filled by the upload card and used by the history to scroll there. It is null while the card
  // is not rendered, hence the optional call further down.
  const uploadCard = useRef<HTMLElement>(null);
  const [isBusy, setBusy] = useState(false);
  const policy = useFleetProofUploadPolicy();
  const mutations = useBannerProofMutations();
  // A missing vehicle becomes an empty id; hasVehicle is derived from it and governs both reads,
  // the vehicle list and the right to upload.
  const vehicleId = application.vehicle?.vehicleId ?? "";
  const hasVehicle = vehicleId !== "";

  // Shared by both reads, so that they differ in the filters alone. Proofs of all submitters are
  // asked for only when both flags hold: a fleet viewer who may not manage gets false.
  const ofApplication = { applicationId: application.id, includeAllSubmitters: isFleet && canManage };
  const listed = useMyBannerProofs(
    BANNER_PROGRAM_KEY,
    {
      ...ofApplication,
      monthYear: filters.month,
      status: PROOF_STATUS_OF[filters.status],
      submittedByUserId: filters.submittedBy,
    },
    hasVehicle,
  );
  // A photo that a filter hides has been sent all the same.
  const all = useMyBannerProofs(BANNER_PROGRAM_KEY, ofApplication, hasVehicle);
  // Joins both reads for the history's error and retry, so a failure of the unfiltered read is
  // reported there too, though the history lists only filtered proofs.
  const reading = readTogether({ listed, all });
  // Falls back to one shared constant, not a fresh array, so the prop keeps its identity between
  // renders while nothing has been read.
  const proofs = listed.data?.proofs ?? NO_PROOFS;
  const vehicles = hasVehicle ? [{ id: vehicleId, label: application.plateSnapshot }] : [];
  const isApproved = application.status === PromotionApplicationStatus.APPROVED;
  // All four must hold: a viewer who may manage, a platform that can transfer files by presigned
  // address, an approved application and a vehicle.
  const isUploadAllowed =
    canManage && getDashboardPlatform().capabilities.presignedFileTransfers && isApproved && hasVehicle;

  async function upload(file: File, monthYear: string) {
    // Vehicle and approval are checked again at the moment of sending. The throw comes before the
    // busy flag is set, so there is nothing to reset.
    if (!hasVehicle || !isApproved) throw new WordedError(t("selectApplication"));
    setBusy(true);
    try {
      // The vehicle id is sent only from the fleet's side; otherwise it stays empty and the
      // application id alone points to the vehicle.
      const target = {
        programKey: BANNER_PROGRAM_KEY,
        applicationId: application.id,
        fleetVehicleId: isFleet ? vehicleId : "",
        monthYear,
      };
      await sendBannerProof(mutations, target, file, () => t("uploadError"));
    } finally {
      // Runs after a failure as well, or the card would stay busy for good. The error itself is
      // not caught and goes on to whoever called upload.
      setBusy(false);
    }
  }

  // The overview and the history are there from the first render; the grid waits for the filtered
  // read, so that months not yet read do not look uncovered.
  return (
    <>
      <BannerApplicationOverview
        application={application}
        canManage={canManage}
        canDriversUpload={policy.canDriversUpload}
        isUpdating={policy.isUpdating}
        setCanDriversUpload={policy.setCanDriversUpload}
        figures={listed.data && summarizeBannerProofs(proofs, 1)}
        copyScope={copyScope}
        showPolicyControl={isFleet}
      />
      {listed.data && (
        <BannerCoverageGrid applicationId={application.id} vehicles={vehicles} proofs={proofs} copyScope={copyScope} />
      )}
      {/* Nobody sends a month twice because its photo could not be read. */}
      {(!hasVehicle || all.data) && (
        <BannerProofUploadCard
          ref={uploadCard}
          isAllowed={isUploadAllowed}
          hasVehicle={hasVehicle}
          vehicles={vehicles}
          proofs={all.data?.proofs ?? NO_PROOFS}
          isBusy={isBusy}
          onUpload={upload}
          copyScope={copyScope}
        />
      )}
      <BannerProofHistory
        proofs={proofs}
        isLoading={listed.isLoading}
        isError={reading.hasFailed}
        onRetry={reading.refetch}
        vehicles={vehicles}
        directory={directory}
        showDrivers={isFleet}
        isUploadAllowed={isUploadAllowed}
        onScrollToUpload={() => uploadCard.current?.scrollIntoView({ behavior: "smooth" })}
        filters={filters}
        onFilter={onFilter}
        copyScope={copyScope}
      />
    </>
  );
}
