/*
 * Collects the details of one vehicle document together with a picture of it, and hands both to
 * onSubmit as a VehiclePaper. The picture goes ahead on its own: choosing a file starts the
 * upload, and the address that comes back is held by the change hook, not in a state of the form.
 * Saving therefore has to wait for that address, and the button and submit both check for it. The
 * remaining fields are plain local state, read together at the moment of saving.
 */
import { Check } from "lucide-react";
import { type FormEvent, useState } from "react";
import { useChange } from "#app/runtime/changes";
import { useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { VehicleDocumentStatus, VehicleDocumentType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { DateField, FileDropZone } from "#ui/fields";
import { Input } from "#ui/foundation";
import { DialogClose } from "#ui/overlays";
import { toast } from "#ui/toast";
import { dayToDate } from "../rules/care-days";
import { CareButton, CareSelect } from "./care-fields";
import type { CareFormProps } from "./care-form";

export type VehiclePaper = {
  documentType: VehicleDocumentType;
  status: VehicleDocumentStatus;
  fileUrl: string;
  issuedAt: Date | null;
  expiresAt: Date | null;
  jurisdictionCountry: string;
};

/** Pictures that the storage takes for vehicles. */
const PICTURE_TYPES = ["image/jpeg", "image/png"];
/**
 * Becomes "image/jpeg,image/png" for the file picker. It comes from the same list that choose
 * checks, so the picker and the check cannot drift apart.
 */
export const VEHICLE_PICTURE_ACCEPT = PICTURE_TYPES.join(",");

type DocumentFormProps = CareFormProps<VehiclePaper> & { upload: (file: File) => Promise<{ photoUrl: string }> };

export function DocumentForm({ isPending, onSubmit, upload }: DocumentFormProps) {
  const t = useTranslations("vehicleDetail.manage");
  const [documentType, setDocumentType] = useState(VehicleDocumentType.REGISTRATION);
  const [status, setStatus] = useState(VehicleDocumentStatus.PENDING);
  // Both days stay text while the form is open, with "" for a day not filled in; submit turns them
  // into dates.
  const [days, setDays] = useState({ issued: "", expires: "" });
  const [country, setCountry] = useState("DE");
  const [isRefused, setRefused] = useState(false);
  // The chosen file is kept only here, as the variables of the last upload, which is where its
  // name below the drop zone comes from.
  const {
    mutate,
    variables: file,
    data,
    isPending: isUploading,
    isSuccess,
    reset,
  } = useChange({
    send: upload,
    ifUnanswered: "again",
    onError: () => toast.error(t("documentUploadFailed")),
  });
  // The file counts as a change too, so a form with nothing but a picture chosen is already
  // unsaved.
  useUnsavedChanges(useIsChanged({ documentType, status, days, country, file }));
  // Empty until an upload has succeeded. While a second file is on its way isSuccess is false
  // again, so the address of the first cannot be saved in its place.
  const fileUrl = isSuccess ? data.photoUrl : "";

  /** A file that is dropped may be of any type, and what is no picture could never be opened. */
  function choose(chosen: File) {
    const isPicture = PICTURE_TYPES.includes(chosen.type);
    setRefused(!isPicture);
    // A refused file also clears the upload before it. Otherwise the earlier picture would still
    // stand as ready beside the refusal, and could be saved.
    if (isPicture) mutate(chosen);
    else reset();
  }

  function submit(event: FormEvent) {
    event.preventDefault();
    if (!fileUrl) return;
    // The expiry day is read with the time 23:59, so that a document is good through its last day:
    // one that expires on the 31st runs out at the end of the 31st, not at its start.
    onSubmit({
      documentType,
      status,
      fileUrl,
      issuedAt: dayToDate(days.issued),
      expiresAt: dayToDate(days.expires, "23:59"),
      jurisdictionCountry: country,
    });
  }

  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <div className="grid items-start gap-4 sm:grid-cols-2">
        <CareSelect
          id="document-type"
          subject="documentType"
          label={t("fields.documentType")}
          value={documentType}
          onChange={setDocumentType}
        />
        <CareSelect
          id="document-status"
          subject="documentStatus"
          label={t("fields.status")}
          value={status}
          onChange={setStatus}
        />
        <DateField
          size="sm"
          label={t("fields.issuedAt")}
          value={days.issued}
          onChange={(issued) => setDays({ ...days, issued })}
        />
        <DateField
          size="sm"
          label={t("fields.expiresAt")}
          value={days.expires}
          min={days.issued || undefined}
          onChange={(expires) => setDays({ ...days, expires })}
        />
        <Input
          size="sm"
          label={t("fields.country")}
          value={country}
          maxLength={2}
          onChange={({ target }) => setCountry(target.value.toUpperCase())}
          className="max-w-20"
        />
      </div>
      <div className="flex flex-col gap-1.5">
        <span className="font-medium text-label">{t("fields.file")}</span>
        <FileDropZone
          accept={VEHICLE_PICTURE_ACCEPT}
          hint={t("documentFileHint")}
          isUploading={isUploading}
          disabled={isPending}
          onFileSelect={choose}
        />
        {isRefused && (
          <p role="alert" className="text-destructive text-sm">
            {t("documentWrongType")}
          </p>
        )}
        {fileUrl && (
          <p role="status" className="flex items-center gap-2 text-sm">
            <Check aria-hidden="true" className="size-4 text-green-text" />
            {file?.name}
          </p>
        )}
      </div>
      <div className="flex justify-end gap-2">
        <DialogClose disabled={isPending || isUploading} render={<CareButton variant="secondary" />}>
          {t("cancel")}
        </DialogClose>
        <CareButton type="submit" disabled={isPending || isUploading || !fileUrl} isRunning={isPending}>
          {t("saveDocument")}
        </CareButton>
      </div>
    </form>
  );
}
