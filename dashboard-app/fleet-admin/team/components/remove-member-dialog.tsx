import { toMemberDisplay } from "#app/fleet/people";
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
import type { TeamMember, useMemberChange } from "../data/use-team-members";

type RemoveMemberDialogProps = {
  open: boolean;
  member: TeamMember;
  remove: ReturnType<typeof useMemberChange>["remove"];
  onClose: () => void;
};

/** Asks before somebody leaves the fleet. */
export function RemoveMemberDialog({ open, member: asked, remove, onClose }: RemoveMemberDialogProps) {
  const t = useTranslations("fleetManagement.team");
  const member = toMemberDisplay(asked).label || t("unknown");
  const confirm = () =>
    remove.mutate(asked.id, {
      onSuccess: () => {
        toast.success(t("remove.done", { member }));
        onClose();
      },
    });
  return (
    <AlertDialog open={open} onOpenChange={(next) => !next && !remove.isPending && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t("remove.title", { member })}</AlertDialogTitle>
          <AlertDialogDescription>{t("remove.description")}</AlertDialogDescription>
        </AlertDialogHeader>
        {remove.isError && (
          <p role="alert" className="text-destructive text-sm">
            {t("remove.failed", { member })}
          </p>
        )}
        <AlertDialogFooter>
          <AlertDialogCancel disabled={remove.isPending} className="h-11 text-sm">
            {t("remove.cancel")}
          </AlertDialogCancel>
          <Button variant="destructive" size="sm" className="px-4" disabled={remove.isPending} onClick={confirm}>
            {remove.isPending && <Spinner />}
            {t("remove.confirm")}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
