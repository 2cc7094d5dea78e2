/*
 * Shows a fleet driver the vehicle choice, the state of its application, a button to send this
 * month's photo and the photos already sent. It holds no state of its own: the choice, the file
 * input's ref, the busy flag and the list all come from the upload hook through `state`. A click
 * on the button opens the hidden file input, whose change event goes back to the hook, which
 * checks and sends the file. Status helpers turn enum values into translation keys for the texts
 * and badges.
 */
import { Camera } from "lucide-react";
import { DashboardLink } from "#app/runtime";
import {
  type BannerProof,
  PromotionApplicationStatus,
  type PromotionProofStatus,
} from "#sdk/gen/promotions/v1/promotions_pb";
import { useLocale } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Badge, Button, Skeleton } from "#ui/foundation";
import type { DriverPromotionTexts, FleetDriverBannerProofState } from "../data/use-fleet-driver-banner-proof-upload";
import { formatBannerTimestamp } from "../rules/banner-timestamp";
import { BANNER_PROOF_IMAGE_TYPES } from "../rules/constants";
import { BannerProofPhoto } from "./banner-proof-photo";
import { proofLook } from "./banner-texts";
import { monthLabel } from "./month-field";

/**
 * Returns full literal keys, so the compiler can check them against the driver's texts. No
 * application at all and an unnamed status both end in "status.none".
 */
export function applicationStatusKey(status: PromotionApplicationStatus | undefined) {
  switch (status) {
    case PromotionApplicationStatus.APPROVED:
      return "status.approved";
    case PromotionApplicationStatus.PENDING:
      return "status.pending";
    case PromotionApplicationStatus.REJECTED:
      return "status.rejected";
    case PromotionApplicationStatus.SUSPENDED:
      return "status.suspended";
    default:
      return "status.none";
  }
}

/**
 * Builds on proofLook so that text and badge colour come from one mapping: REJECTED gives
 * "proof.rejected" here and the destructive variant in the row. `as const` keeps the result a
 * union of known keys instead of a plain string.
 */
export const proofStatusKey = (status: PromotionProofStatus | undefined) => `proof.${proofLook(status).key}` as const;

/**
 * The state is the hook's whole result, passed on to the rows too, which read the vehicles and the
 * file transfer support from it.
 */
type FleetDriverBannerProofCardProps = { t: DriverPromotionTexts; state: FleetDriverBannerProofState };

/** Takes this month's photo of the vehicle, and shows the earlier ones. */
export function FleetDriverBannerProofCard({ t, state }: FleetDriverBannerProofCardProps) {
  const { application, canUploadProof, fileTransfersSupported, isBusy, selectedId, proofs } = state;
  // The visible button stands in for the hidden input and carries the conditions for sending; the
  // input itself has none, so the hook checks them again when a file arrives. The empty-history
  // text waits until loading has ended, so that it does not flash up before the first photos.
  return (
    <section className="mx-auto flex w-full max-w-190 flex-col gap-5 rounded-2xl bg-white p-5 shadow-xs sm:p-6">
      <h2 className="flex items-center gap-2 font-semibold text-xl">
        <Camera aria-hidden="true" className="size-5" />
        {t("banner.submitProof")}
      </h2>
      <SelectField
        id="banner-proof-vehicle"
        size="sm"
        label={t("banner.vehicleLabel")}
        placeholder={t("banner.vehiclePlaceholder")}
        value={selectedId}
        options={state.vehicles.map(({ id, label }) => ({ value: id, label }))}
        onValueChange={state.chooseVehicle}
      />
      <div className="flex flex-wrap items-center justify-between gap-3">
        <p className="text-sm">
          <span className="text-trovela-grey">{t("banner.statusLabel")}: </span>
          {t(applicationStatusKey(application?.status))}
        </p>
        <Button
          size="sm"
          disabled={!canUploadProof || !fileTransfersSupported || isBusy || !selectedId}
          onClick={() => state.input.current?.click()}
        >
          {isBusy ? t("common.submitting") : t("banner.submitProof")}
        </Button>
        <input
          ref={state.input}
          type="file"
          hidden
          accept={BANNER_PROOF_IMAGE_TYPES.join(",")}
          onChange={state.onFileSelected}
        />
      </div>
      {!fileTransfersSupported && (
        <p role="status" className="text-sm text-trovela-grey">
          {t("banner.fileTransfersWebOnly")}
        </p>
      )}
      <section aria-label={t("banner.history")} className="flex flex-col gap-3">
        <h3 className="font-semibold">{t("banner.history")}</h3>
        {state.areProofsLoading && (
          <>
            <Skeleton className="h-5 w-64" />
            <Skeleton className="h-5 w-48" />
          </>
        )}
        {!state.areProofsLoading && proofs.length === 0 && (
          <p className="text-sm text-trovela-grey">{t("banner.noProofs")}</p>
        )}
        {proofs.map((proof) => (
          <ProofRow key={proof.id} t={t} proof={proof} state={state} />
        ))}
      </section>
    </section>
  );
}

/**
 * A photo with an address shows a thumbnail and a link where file transfers are supported, and a
 * short notice where they are not. Without an address the row has neither, just the month, status,
 * date and vehicle.
 */
function ProofRow({ t, proof, state }: FleetDriverBannerProofCardProps & { proof: BannerProof }) {
  const locale = useLocale();
  const { monthYear, status, submittedAt, fleetVehicleId, proofUrl } = proof;
  const month = monthLabel(monthYear, locale);
  // A photo may belong to a vehicle that is no longer among the driver's choices; its raw id is
  // then shown in place of the label. With no id the whole vehicle line is left out.
  const vehicle = state.vehicles.find(({ id }) => id === fleetVehicleId)?.label ?? fleetVehicleId;
  return (
    <article className="flex items-start gap-4 rounded-lg border-2 border-trovela-creme p-3 text-sm">
      {proofUrl && state.fileTransfersSupported && (
        <BannerProofPhoto
          url={proofUrl}
          alt={t("banner.proofAlt", { month })}
          width={64}
          height={64}
          className="size-16 shrink-0 rounded-md"
        />
      )}
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-2 font-medium">
          {month}
          <Badge variant={proofLook(status).variant}>{t(proofStatusKey(status))}</Badge>
        </p>
        <p className="text-trovela-grey">
          {t("banner.submitted", { date: formatBannerTimestamp(submittedAt, locale) })}
        </p>
        {fleetVehicleId && (
          <p className="truncate text-trovela-grey">
            {t("banner.vehicle")}: {vehicle}
          </p>
        )}
        {proofUrl && !state.fileTransfersSupported && <p role="status">{t("banner.fileTransfersWebOnly")}</p>}
      </div>
      {proofUrl && state.fileTransfersSupported && (
        <DashboardLink
          href={proofUrl}
          target="_blank"
          rel="noreferrer"
          prefetch={false}
          className="shrink-0 font-semibold text-trovela-blue hover:underline"
        >
          {t("banner.openProof")}
        </DashboardLink>
      )}
    </article>
  );
}
