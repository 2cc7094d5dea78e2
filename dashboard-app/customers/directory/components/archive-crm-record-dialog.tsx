import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "#ui/overlays";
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
      onError: () => {
        toast.error(t("archive.failed", { name }));
        onClose();
      },
    });
  return (
    <AlertDialog open onOpenChange={(isOpen) => !isOpen && !archive.isPending && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t("archive.title", { name })}</AlertDialogTitle>
          <AlertDialogDescription>{t("archive.description")}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={archive.isPending} className="h-11 text-sm">
            {t("form.cancel")}
          </AlertDialogCancel>
          <Button size="sm" className="px-4 text-sm" onClick={confirm} disabled={archive.isPending}>
            {archive.isPending && <Spinner className="size-4" />}
            {t("rowActions.archive")}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
