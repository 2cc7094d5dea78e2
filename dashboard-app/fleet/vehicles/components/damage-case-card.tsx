/*
 * Shows one damage case and, when it is editable, lets the user change its status, severity and
 * repair cost, close it, or attach photos. The record form holds the edits and saves the changed
 * values, while closing is a call of its own that takes along a changed cost. Costs are cents on
 * the platform and whole currency units in the form, converted on the way in and out. Photos go
 * through a separate row with its own state, where an upload merely fills in the fields that the
 * submit then sends.
 */
import { useQueryClient } from "@tanstack/react-query";
import { Check, ImagePlus } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import { useDateFormats } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { changedFields, useRecordForm, useUnsavedChanges } from "#app/runtime/records";
import { VehicleDamageStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { focusUnread, MoneyInput } from "#ui/fields";
import { Badge, Input } from "#ui/foundation";
import { toast } from "#ui/toast";
import { invalidateFleetVehicleQueries, useVehicleChange } from "../data/use-fleet-vehicles";
import {
  addDamageAttachment,
  closeDamageCase,
  readDamageCase,
  updateDamageCase,
  uploadVehiclePhoto,
} from "../data/vehicle-care-client";
import type { FleetVehicleDamageCase } from "../rules/vehicle-care";
import { CareButton, CareSelect, useCareLabel } from "./care-fields";
import { VEHICLE_PICTURE_ACCEPT } from "./document-form";
import { RemoteFileLink } from "./remote-file-link";

type DamageCaseCardProps = {
  damageCase: FleetVehicleDamageCase;
  editable: boolean;
  userId: string | null;
  remoteFilesSupported: boolean;
};

/**
 * 12550 cents become 125.5 in the form. Zero and a missing cost both become an empty string, so
 * the field shows its placeholder rather than 0.
 */
const valuesOf = ({ status, severity, actualRepairCostCents: cents }: FleetVehicleDamageCase) => ({
  status,
  severity,
  cost: cents ? cents / 100 : ("" as number | ""),
});
/** What the platform gets of the changed values. */
const patchOf = ({ cost, ...changes }: Partial<ReturnType<typeof valuesOf>>) => ({
  ...changes,
  ...(cost !== undefined && { actualRepairCostCents: Math.round(Number(cost) * 100) }),
});

/** A damage and how its repair goes. */
export function DamageCaseCard({ damageCase, editable, userId, remoteFilesSupported }: DamageCaseCardProps) {
  const t = useTranslations("vehicleDetail.manage");
  const labelOf = useCareLabel();
  const dates = useDateFormats();
  const { id, organizationId, title, description, type, reportedAt, relatedOrderId, attachments } = damageCase;
  const queryClient = useQueryClient();
  // The form compares these values to find out what changed, so anything added to valuesOf must
  // also suit patchOf and the update call.
  const form = useRecordForm({
    record: damageCase,
    valuesOf,
    hasVersion: false,
    read: () => readDamageCase(damageCase),
    async save({ changes }) {
      // patchOf leaves the cost out when it did not change and rounds it otherwise, because 19.99
      // * 100 is not exactly 1999 in floating point. A cost that was emptied goes out as 0.
      const saved = await updateDamageCase({ organizationId, id, ...patchOf(changes) });
      // Awaited before returning, so the save does not count as finished until the invalidation
      // has settled.
      await invalidateFleetVehicleQueries(queryClient, organizationId);
      return saved;
    },
  });
  const { status, severity, cost } = form.values;
  const close = useVehicleChange({
    send: closeDamageCase,
    // When no answer arrives, the case is read again: if it is closed by now, that record serves
    // as the result, and undefined says that the closing cannot be confirmed.
    async ifUnanswered() {
      const now = await readDamageCase(damageCase);
      return now.status === VehicleDamageStatus.CLOSED ? now : undefined;
    },
  });
  // Saving and closing write to the same case, so either one running disables both buttons; each
  // spinner still follows its own call.
  const isPending = form.save.isPending || close.isPending;
  const onError = () => toast.error(t("failed"));
  // Built from the stored case and not from the form, so the heading and the badge keep showing
  // saved values while the user is still choosing others.
  const facts = joinFacts([labelOf("damageType", type), labelOf("damageSeverity", damageCase.severity)]);

  return (
    <article className="flex flex-col gap-3 rounded-lg border border-trovela-creme p-3">
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <h4 className="font-medium text-sm">{title}</h4>
          <p className="text-trovela-grey text-xs">
            {facts}
            {reportedAt && ` · ${dates.date(reportedAt)}`}
          </p>
          {relatedOrderId && <p className="text-trovela-grey text-xs">{t("relatedOrder", { id: relatedOrderId })}</p>}
        </div>
        <Badge variant="outline">{labelOf("damageStatus", damageCase.status)}</Badge>
      </div>
      {description && <p className="whitespace-pre-line break-words text-sm">{description}</p>}
      {attachments.length > 0 && remoteFilesSupported && (
        <ul className="flex flex-wrap gap-x-4 gap-y-1">
          {attachments.map(({ id: attachmentId, fileUrl, caption }, index) => (
            <li key={attachmentId}>
              <RemoteFileLink url={fileUrl} title={caption || t("photo", { number: index + 1 })} />
            </li>
          ))}
        </ul>
      )}
      {editable && (
        <>
          <div className="grid items-start gap-3 sm:grid-cols-3">
            <CareSelect
              id={`damage-status-${id}`}
              subject="damageStatus"
              label={t("fields.status")}
              value={status}
              onChange={(chosen) => form.change({ status: chosen })}
            />
            <CareSelect
              id={`damage-severity-${id}`}
              subject="damageSeverity"
              label={t("fields.severity")}
              value={severity}
              onChange={(chosen) => form.change({ severity: chosen })}
            />
            <MoneyInput
              size="sm"
              label={t("fields.actualCost")}
              placeholder="0.00"
              value={cost}
              onChange={(typed) => form.change({ cost: typed })}
            />
          </div>
          <div className="flex flex-wrap gap-2">
            <CareButton
              variant="outline"
              disabled={isPending}
              isRunning={form.save.isPending}
              onClick={({ currentTarget }) =>
                focusUnread(currentTarget.closest("article")) || form.save.mutate(undefined, { onError })
              }
            >
              {t("updateDamage")}
            </CareButton>
            <CareButton
              variant="ghost"
              disabled={isPending}
              isRunning={close.isPending}
              onClick={({ currentTarget }) => {
                // A truthy result means that a field in this card needs attention first, so the
                // click ends here without closing the case. The save button does the same with its
                // || operator.
                if (focusUnread(currentTarget.closest("article"))) return;
                // Only a changed cost goes along with the closing; a status or severity chosen but
                // not saved is not sent. If the cost is unchanged, paid is undefined and patchOf
                // adds no cost field at all, leaving the stored amount alone.
                const { cost: paid } = changedFields(valuesOf(form.record), form.values);
                close.mutate({ organizationId, id, resolvedByUserId: userId, ...patchOf({ cost: paid }) }, { onError });
              }}
            >
              {!close.isPending && <Check aria-hidden="true" />}
              {t("closeDamage")}
            </CareButton>
          </div>
          {remoteFilesSupported ? (
            <AttachmentRow damageCase={damageCase} />
          ) : (
            <p role="status" className="text-trovela-grey text-xs">
              {t("fileTransfersWebOnly")}
            </p>
          )}
        </>
      )}
    </article>
  );
}

/** Adds a photo: one that lies somewhere already, or one from this machine. */
function AttachmentRow({ damageCase }: Pick<DamageCaseCardProps, "damageCase">) {
  const { id, organizationId, fleetVehicleId } = damageCase;
  const t = useTranslations("vehicleDetail.manage");
  const [fileUrl, setFileUrl] = useState("");
  const [caption, setCaption] = useState("");
  const picker = useRef<HTMLInputElement>(null);
  // After an unanswered call the attachments are read again, and one with the caption that was
  // sent is taken as the new one.
  const add = useVehicleChange({
    send: addDamageAttachment,
    ifUnanswered: {
      newIn: async () => (await readDamageCase(damageCase)).attachments,
      isIt: ({ caption }, sent) => caption === sent.caption,
    },
  });
  // Uploading stores the file but does not yet attach it to the case. The returned URL lands in
  // the text field, and the user still has to submit the row.
  const upload = useChange({
    send: (file: File) => uploadVehiclePhoto({ organizationId, vehicleId: fleetVehicleId, file }),
    ifUnanswered: "again",
    onSuccess: ({ photoUrl }, file) => {
      setFileUrl(photoUrl);
      // A caption that was already typed stays; otherwise the file's name fills in.
      setCaption((current) => current || file.name);
    },
    onError: () => toast.error(t("documentUploadFailed")),
  });

  const isBusy = add.isPending || upload.isPending;
  // A URL or caption left in the row counts as unsaved work, including the URL of an uploaded
  // photo that was not attached yet.
  useUnsavedChanges(fileUrl !== "" || caption !== "", isBusy);

  function submit(event: FormEvent) {
    event.preventDefault();
    // The button is disabled for an empty URL only, so one made of spaces is stopped here.
    if (!fileUrl.trim()) return;
    const attachment = { organizationId, damageCaseId: id, fileUrl, caption };
    add.mutate(attachment, {
      // The fields are cleared on success alone, so after a failure the user can submit the same
      // entry again.
      onSuccess() {
        setFileUrl("");
        setCaption("");
      },
      onError: () => toast.error(t("failed")),
    });
  }

  // Called as a plain function, not rendered as a component. A component defined in here would be
  // a new type on each render, and React would remount the input and lose the focus while typing.
  const text = (label: string, value: string, onChange: (value: string) => void) => (
    <Input
      size="sm"
      aria-label={label}
      placeholder={label}
      value={value}
      disabled={isBusy}
      onChange={({ target }) => onChange(target.value)}
      containerClassName="min-w-32 flex-1 [&>label]:sr-only"
    />
  );
  return (
    <form onSubmit={submit} className="flex flex-wrap items-center gap-2">
      {text(t("fields.attachmentUrl"), fileUrl, setFileUrl)}
      {text(t("fields.caption"), caption, setCaption)}
      <input
        ref={picker}
        type="file"
        hidden
        accept={VEHICLE_PICTURE_ACCEPT}
        onChange={({ currentTarget }) => {
          // Closing the picker without a choice leaves the list empty, and then nothing is
          // uploaded.
          const [file] = currentTarget.files ?? [];
          if (file) upload.mutate(file);
          // Without this reset, picking the same file again, for instance after a failed upload,
          // would fire no change event.
          currentTarget.value = "";
        }}
      />
      <CareButton
        variant="ghost"
        disabled={isBusy}
        isRunning={upload.isPending}
        onClick={() => picker.current?.click()}
      >
        {!upload.isPending && <ImagePlus aria-hidden="true" />}
        {t("choosePhoto")}
      </CareButton>
      <CareButton type="submit" variant="outline" disabled={isBusy || fileUrl === ""} isRunning={add.isPending}>
        {t("addAttachment")}
      </CareButton>
    </form>
  );
}
