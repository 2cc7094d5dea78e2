/*
 * Lets a user pick a month and a vehicle, choose one photo and hand it to the parent for upload.
 * The card keeps the chosen file, month and vehicle in its own state, while permission, the busy
 * flag and the upload itself belong to the parent. A chosen file is checked for type and size
 * before it is kept; sending then checks the vehicle and the month and awaits the parent's
 * promise. Success clears the file, and failure keeps it for another try.
 */
import { Camera } from "lucide-react";
import { type Ref, useId, useState } from "react";
import { platformDate, refusalText } from "#app/runtime";
import type { BannerProof } from "#sdk/gen/promotions/v1/promotions_pb";
import { FileDropZone, SelectField } from "#ui/fields";
import { Button, Progress } from "#ui/foundation";
import { toast } from "#ui/toast";
import { bannerPhotoProblem, isMonthProved, pickBannerVehicleId } from "../rules/banner-program";
import { BANNER_PROOF_IMAGE_TYPES, BANNER_PROOF_MAX_BYTES, toUtcMonthKey } from "../rules/constants";
import type { BannerVehicleOption } from "./banner-coverage-grid";
import { BannerProofFilePreview } from "./banner-proof-file-preview";
import { type BannerCopyScope, useBannerTexts } from "./banner-texts";
import { MonthField } from "./month-field";

/**
 * Bytes divided by 1024 × 1024. A limit of 5,242,880 bytes would give 5, shown as "5.0" in the
 * error toast and "5" in the drop zone hint.
 */
const LIMIT_MB = BANNER_PROOF_MAX_BYTES / 1_048_576;

/**
 * Must reject when the upload fails: a promise that resolves is taken as sent, so the card reports
 * success and drops the file.
 */
export type BannerProofUpload = (file: File, month: string, vehicleId: string) => Promise<void>;

type BannerProofUploadCardProps = {
  ref?: Ref<HTMLElement>;
  isAllowed: boolean;
  hasVehicle: boolean;
  vehicles: readonly BannerVehicleOption[];
  /** Every photo of the application, whatever the history shows. */
  proofs: readonly BannerProof[];
  /**
   * Set by the parent for the length of an upload. The card never sets it, so a parent that left
   * it false would leave the button open to a second click.
   */
  isBusy: boolean;
  onUpload: BannerProofUpload;
  copyScope: BannerCopyScope;
};

/** Takes the photo of a month. */
export function BannerProofUploadCard({
  ref,
  isAllowed,
  hasVehicle,
  vehicles,
  proofs,
  isBusy,
  onUpload,
  copyScope,
}: BannerProofUploadCardProps) {
  const t = useBannerTexts(copyScope);
  const id = useId();
  const thisMonth = toUtcMonthKey(platformDate());
  const [file, setFile] = useState<File>();
  // Read at the first render only. If the UTC month turns while the card is open, the latest month
  // moves on but the selected one stays.
  const [month, setMonth] = useState(thisMonth);
  const [chosenId, setChosenId] = useState("");
  // Worked out anew in each render from the current list and the choice, so the field, the preview
  // and the upload agree on one vehicle. It may be missing, which both the button and send check.
  const vehicleId = pickBannerVehicleId(vehicles, chosenId);
  const isBlocked = !isAllowed || !hasVehicle || isBusy;

  // Keeps the file only if neither problem is found; a refused file leaves the drop zone in place.
  function take(chosen: File) {
    const problem = bannerPhotoProblem(chosen);
    if (problem === "type") toast.error(t("toast.mime"));
    else if (problem === "size") toast.error(t("toast.fileTooLarge", { mb: LIMIT_MB.toFixed(1) }));
    else setFile(chosen);
  }

  // The vehicle and month are checked here and not when the file is chosen, because both can still
  // be changed while the preview is shown.
  async function send() {
    if (!file) return;
    if (!vehicleId) {
      toast.error(t("toast.vehicleRequired"));
      return;
    }
    // The vehicle is not part of this check, so the list handed in decides which photos count
    // against the month.
    if (isMonthProved(proofs, month)) {
      toast.error(t("toast.duplicateVehicleMonth"));
      return;
    }
    try {
      await onUpload(file, month, vehicleId);
      toast.success(t("toast.proofSubmitted"));
      setFile(undefined);
    } catch (error) {
      // A refusal that has its own wording is shown as it is; for other errors the general text
      // stands in.
      toast.error(refusalText(error) ?? t("toast.uploadError"));
    }
  }

  return (
    <section ref={ref} className="flex scroll-mt-6 flex-col gap-5 rounded-2xl bg-white p-5 shadow-xs sm:p-6">
      <header>
        <h3 className="flex items-center gap-2 font-semibold text-lg">
          <Camera aria-hidden="true" className="size-5" />
          {t("upload.title")}
        </h3>
        <p className="text-sm text-trovela-grey">{t("upload.description")}</p>
      </header>
      <div className="grid gap-4 @xl:grid-cols-2">
        <MonthField
          label={t("upload.monthLabel")}
          value={month}
          onChange={setMonth}
          latest={thisMonth}
          disabled={isBlocked}
        />
        <SelectField
          id={`${id}-vehicle`}
          size="sm"
          label={t("upload.vehicleLabel")}
          placeholder={t("upload.vehiclePlaceholder")}
          value={vehicleId}
          options={vehicles.map((vehicle) => ({ value: vehicle.id, label: vehicle.label }))}
          onValueChange={setChosenId}
          disabled={isBlocked}
        />
      </div>
      {file ? (
        <BannerProofFilePreview
          file={file}
          month={month}
          vehicleLabel={vehicles.find((vehicle) => vehicle.id === vehicleId)?.label}
          isBusy={isBusy}
          onRemove={() => setFile(undefined)}
          copyScope={copyScope}
        />
      ) : (
        <FileDropZone
          accept={BANNER_PROOF_IMAGE_TYPES.join(",")}
          hint={t("upload.dropzoneHint", { mb: LIMIT_MB.toFixed(0) })}
          disabled={isBlocked}
          onFileSelect={take}
        >
          <span>
            {t("upload.dropzonePrompt")} {t("upload.dropzoneOr")}{" "}
            <span className="font-semibold underline">{t("upload.dropzoneClick")}</span>
          </span>
        </FileDropZone>
      )}
      <footer className="flex flex-wrap items-center gap-4">
        <Button size="sm" disabled={isBlocked || !file || !vehicleId} onClick={send}>
          {t(isBusy ? "upload.uploading" : "upload.submit")}
        </Button>
        {!hasVehicle && <p className="text-sm text-trovela-grey">{t("upload.selectVehicleFirst")}</p>}
      </footer>
      {isBusy && <Progress value={null} aria-label={t("upload.uploading")} />}
    </section>
  );
}
