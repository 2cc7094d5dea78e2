import { toMemberDisplay } from "#app/fleet/people";
import { useTranslations } from "#ui/environment";
import { ConfirmDialog } from "#ui/overlays";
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
    <ConfirmDialog
      open={open}
      title={t("remove.title", { member })}
      description={t("remove.description")}
      error={remove.isError && t("remove.failed", { member })}
      cancelLabel={t("remove.cancel")}
      confirmLabel={t("remove.confirm")}
      isDestructive
      isPending={remove.isPending}
      onConfirm={confirm}
      onClose={onClose}
    />
  );
}
