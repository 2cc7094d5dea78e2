/*
 * Holds the state and actions behind the fleet driver's photo card: the vehicle choice, its
 * application, its photo history and the sending of a new file. The access hook supplies the
 * vehicles allowed; the selected one leads to its application, and that in turn to the history
 * query. A file picked in the hidden input is checked and then sent for the current UTC month,
 * with the outcome shown as a toast.
 */
import { useRef, useState } from "react";
import { plateLabel } from "#app/fleet/vehicles";
import { getDashboardPlatform, platformDate, refusalText } from "#app/runtime";
import { PromotionVehicleKind } from "#sdk/gen/promotions/v1/promotions_pb";
import type { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import {
  bannerPhotoProblem,
  canDriverSubmitBannerProof,
  isMonthProved,
  pickBannerVehicleId,
} from "../rules/banner-program";
import { BANNER_PROGRAM_KEY, BANNER_PROOF_MAX_BYTES, toUtcMonthKey } from "../rules/constants";
import { sendBannerProof } from "./send-banner-proof";
import { useFleetDriverBannerAccess } from "./use-fleet-driver-banner-access";
import {
  NO_PROOFS,
  useBannerProofMutations,
  useMyBannerApplications,
  useMyBannerProofs,
} from "./use-promotions-driver";

export type DriverPromotionTexts = ReturnType<typeof useTranslations<"promotionsDashboard.driver">>;

/** The monthly photo that a fleet's driver sends of the vehicle that he drives. */
export function useFleetDriverBannerProofUpload(t: DriverPromotionTexts) {
  const input = useRef<HTMLInputElement>(null);
  const [chosenId, chooseVehicle] = useState("");
  const [isBusy, setBusy] = useState(false);
  const access = useFleetDriverBannerAccess();
  const applications = useMyBannerApplications();
  const mutations = useBannerProofMutations();

  const vehicles = access.vehicles.map((vehicle) => ({
    id: vehicle.id,
    label: `${plateLabel(vehicle)} • ${vehicle.brandName} ${vehicle.modelName}`.trim(),
  }));
  // An empty string stands for no vehicle here and in the checks below, and suits the select
  // field, which takes a string.
  const selectedId = pickBannerVehicleId(vehicles, chosenId) ?? "";
  const application = applications.data?.applications.find(
    (held) =>
      selectedId !== "" &&
      held.vehicle?.kind === PromotionVehicleKind.FLEET &&
      held.vehicle.vehicleId === selectedId &&
      // A vehicle that was rejected once may have applied again.
      canDriverSubmitBannerProof(held, true),
  );
  const canUploadProof = !applications.isError && access.canSubmit && selectedId !== "";
  // Waits for an application, since the query is made for that application and vehicle together.
  const proofs = useMyBannerProofs(
    BANNER_PROGRAM_KEY,
    { fleetVehicleId: selectedId, applicationId: application?.id ?? "" },
    application !== undefined && canUploadProof,
  );
  const listed = proofs.data?.proofs ?? NO_PROOFS;
  // The duplicate check looks at the selected vehicle's photos alone, while the card shows the
  // list as it came.
  const ofVehicle = listed.filter(({ fleetVehicleId }) => fleetVehicleId === selectedId);
  const fileTransfersSupported = getDashboardPlatform().capabilities.presignedFileTransfers;

  async function send(file: File) {
    // The card's button has the same conditions, but they may have changed while the file dialog
    // was open.
    if (!fileTransfersSupported || !canUploadProof || isBusy) return;
    // Taken at the moment of sending, so a page left open past the end of a month files the photo
    // under the new one.
    const monthYear = toUtcMonthKey(platformDate());
    const problem = bannerPhotoProblem(file);
    if (problem === "type") toast.error(t("errors.mime"));
    else if (problem) toast.error(t("errors.tooLarge", { mb: (BANNER_PROOF_MAX_BYTES / 1_048_576).toFixed(1) }));
    else if (!application) toast.error(t("errors.vehicleRequired"));
    else if (isMonthProved(ofVehicle, monthYear)) toast.error(t("errors.duplicateMonth"));
    else {
      // Fixed before the first wait, so choosing another vehicle during the upload does not
      // redirect the photo.
      const target = {
        programKey: BANNER_PROGRAM_KEY,
        applicationId: application.id,
        fleetVehicleId: selectedId,
        monthYear,
      };
      setBusy(true);
      try {
        await sendBannerProof(mutations, target, file, (status) => t("toast.uploadFailedWithStatus", { status }));
        toast.success(t("toast.proofSubmitted"));
      } catch (error) {
        toast.error(refusalText(error) ?? t("toast.uploadFailed"));
      } finally {
        // Runs after failure too; otherwise the button would stay disabled.
        setBusy(false);
      }
    }
  }

  // `isBusy` spans the whole sending, file upload included, while `isSubmitting` covers just the
  // final submit call.
  return {
    input,
    vehicles,
    selectedId,
    chooseVehicle,
    application,
    canSubmit: access.canSubmit,
    canUploadProof,
    fileTransfersSupported,
    proofs: listed,
    areProofsLoading: proofs.isLoading,
    isLoading: applications.isLoading || access.isLoading,
    isBusy,
    isSubmitting: mutations.submitProofMutation.isPending,
    onFileSelected: () => {
      const file = input.current?.files?.[0];
      // Else choosing the same file again would change nothing.
      if (input.current) input.current.value = "";
      // The file was taken out before the input was emptied, so it is still at hand. The promise
      // is not awaited because send reports upload failures itself.
      if (file) send(file);
    },
  };
}

export type FleetDriverBannerProofState = ReturnType<typeof useFleetDriverBannerProofUpload>;
