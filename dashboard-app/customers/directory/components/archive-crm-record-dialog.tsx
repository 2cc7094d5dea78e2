/*
 * Asks for confirmation and then archives one customer record through the mutation of its
 * organization. Either outcome shows a toast with the record's name and calls the parent's close
 * handler, and the parent has to unmount the dialog then, since it renders as open all the time.
 */
import { useTranslations } from "#ui/environment";
import { ConfirmDialog } from "#ui/overlays";
import { toast } from "#ui/toast";
import { useArchiveCrmRecord } from "../data/use-archive-crm-record";
import type { CrmSectionRecord } from "../rules/crm-records";

type ArchiveCrmRecordDialogProps = {
  organizationId: string;
  record: CrmSectionRecord;
  name: string;
  onClose: () => void;
};

/** Asks before a record leaves the lists. Mount it only while it is open. */
export function ArchiveCrmRecordDialog({ organizationId, record, name, onClose }: ArchiveCrmRecordDialogProps) {
  const t = useTranslations("fleetCrmManager");
  const archive = useArchiveCrmRecord(organizationId);
  const confirm = () =>
    archive.mutate(record, {
      onSuccess: () => {
        toast.success(t("archive.done", { name }));
        onClose();
      },
      // A failure closes the dialog too. The toast carries the bad news, and another attempt
      // starts with opening the dialog again.
      onError: () => {
        toast.error(t("archive.failed", { name }));
        onClose();
      },
    });
  return (
    <ConfirmDialog
      open
      title={t("archive.title", { name })}
      description={t("archive.description")}
      cancelLabel={t("form.cancel")}
      confirmLabel={t("rowActions.archive")}
      isPending={archive.isPending}
      onConfirm={confirm}
      onClose={onClose}
    />
  );
}
