/*
 * Shows one vehicle document with its status, expiry and file, and offers editing and archiving
 * while it is not archived. Edits collect in a record form that sends the changed values alone;
 * archiving is a separate call that sets just the status. The expiry is a point in time on the
 * platform but a plain day in the form, converted in both directions. After a save the fleet
 * queries are invalidated so that other views can catch up.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useDateFormats } from "#app/runtime";
import { useRecordForm } from "#app/runtime/records";
import { VehicleDocumentStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";
import { Badge, Input } from "#ui/foundation";
import { toast } from "#ui/toast";
import { invalidateFleetVehicleQueries, useVehicleChange } from "../data/use-fleet-vehicles";
import { readVehicleDocument, updateVehicleDocument } from "../data/vehicle-care-client";
import { dateToDay, dayToDate } from "../rules/care-days";
import type { FleetVehicleDocument } from "../rules/vehicle-care";
import { CareButton, CareSelect, useCareLabel } from "./care-fields";
import { RemoteFileLink } from "./remote-file-link";

/**
 * Taken out of the enum for the comparisons below: archived ends editing, while rejected and
 * expired colour the badge as a problem.
 */
const { ARCHIVED, REJECTED, EXPIRED } = VehicleDocumentStatus;

type DocumentCardProps = { document: FleetVehicleDocument; editable: boolean; remoteFilesSupported: boolean };

/** A paper of the vehicle: what it is, until when it counts, and the file itself. */
export function DocumentCard({ document, editable, remoteFilesSupported }: DocumentCardProps) {
  const t = useTranslations("vehicleDetail.manage");
  const labelOf = useCareLabel();
  const dates = useDateFormats();
  const { id, organizationId, documentType, expiresAt, jurisdictionCountry, fileUrl } = document;
  const queryClient = useQueryClient();
  const form = useRecordForm({
    record: document,
    // Produces what the inputs need: the expiry as a day string and a missing rejection reason as
    // an empty string. The form compares in this shape, so the time of day within an expiry does
    // not count as a change.
    valuesOf: (known) => ({
      status: known.status,
      expiryDay: dateToDay(known.expiresAt),
      rejectionReason: known.rejectionReason ?? "",
    }),
    hasVersion: false,
    read: () => readVehicleDocument(document),
    async save({ changes: { expiryDay: day, ...changes } }) {
      // An undefined day means that it was not edited, and then no expiresAt is sent, so the
      // stored time stays as it is. An edited day goes out with the time 23:59, so that the
      // document counts through its last day.
      const expiry = day === undefined ? {} : { expiresAt: dayToDate(day, "23:59") };
      // The day itself was taken out of the changes above, because the update call knows expiresAt
      // and not the form's expiryDay.
      const saved = await updateVehicleDocument({ organizationId, id, ...changes, ...expiry });
      // The saved document is returned after the invalidation has settled, which keeps the save
      // pending until then.
      await invalidateFleetVehicleQueries(queryClient, organizationId);
      return saved;
    },
  });
  const { status, expiryDay, rejectionReason } = form.values;
  // Sends the new status and nothing else, so edits still open in the form are not stored by
  // archiving.
  const archive = useVehicleChange({
    send: updateVehicleDocument,
    // If the answer is lost, the document is read again. Being archived by now proves that the
    // call went through; any other status returns undefined and leaves the outcome unconfirmed.
    async ifUnanswered() {
      const now = await readVehicleDocument(document);
      return now.status === ARCHIVED ? now : undefined;
    },
  });
  // Shared by saving and archiving, so both report a failure with the same message.
  const onError = () => toast.error(t("failed"));
  // Looks at the stored status, not the chosen one: picking "archived" in the select leaves the
  // fields in place until that choice is saved.
  const canChange = editable && document.status !== ARCHIVED;
  // Like the badge, this line reads the stored document, so a day that was picked but not saved
  // does not show up here yet.
  const expiry = expiresAt ? t("expiresAt", { date: dates.date(expiresAt) }) : t("noExpiry");

  // The bottom row appears when there is a file or something to edit. A file that cannot be opened
  // in this environment gets a notice in place of its link, and an archived document keeps its
  // link but loses the buttons.
  return (
    <article className="flex flex-col gap-3 rounded-lg border border-trovela-creme p-3">
      <div className="flex items-start justify-between gap-3">
        <div>
          <h4 className="font-medium text-sm">{labelOf("documentType", documentType)}</h4>
          <p className="text-trovela-grey text-xs">{joinFacts([expiry, jurisdictionCountry])}</p>
        </div>
        <Badge variant={[REJECTED, EXPIRED].includes(document.status) ? "destructive" : "outline"}>
          {labelOf("documentStatus", document.status)}
        </Badge>
      </div>
      {canChange && (
        <div className="grid items-start gap-3 sm:grid-cols-3">
          <CareSelect
            id={`document-status-${id}`}
            subject="documentStatus"
            label={t("fields.status")}
            value={status}
            onChange={(chosen) => form.change({ status: chosen })}
          />
          <DateField
            size="sm"
            label={t("fields.expiresAt")}
            value={expiryDay}
            onChange={(day) => form.change({ expiryDay: day })}
          />
          <Input
            size="sm"
            label={t("fields.rejectionReason")}
            value={rejectionReason}
            onChange={({ target }) => form.change({ rejectionReason: target.value })}
          />
        </div>
      )}
      {(fileUrl || canChange) && (
        <div className="flex flex-wrap items-center justify-between gap-2">
          {fileUrl && remoteFilesSupported && (
            <RemoteFileLink url={fileUrl} title={labelOf("documentType", documentType)} label={t("openDocument")} />
          )}
          {fileUrl && !remoteFilesSupported && (
            <p role="status" className="text-trovela-grey text-xs">
              {t("fileTransfersWebOnly")}
            </p>
          )}
          {canChange && (
            <span className="ms-auto flex gap-2">
              <CareButton
                variant="ghost"
                disabled={archive.isPending}
                isRunning={archive.isPending}
                onClick={() => archive.mutate({ organizationId, id, status: ARCHIVED }, { onError })}
              >
                {t("archiveDocument")}
              </CareButton>
              <CareButton
                variant="outline"
                disabled={form.save.isPending}
                isRunning={form.save.isPending}
                onClick={() => form.save.mutate(undefined, { onError })}
              >
                {t("updateDocument")}
              </CareButton>
            </span>
          )}
        </div>
      )}
    </article>
  );
}
