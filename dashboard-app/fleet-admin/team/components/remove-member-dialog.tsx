/*
 * Asks for confirmation before a member is removed, and warns if open orders are assigned to him
 * or might be. The removal itself comes from the caller as a mutation, whose state drives the
 * pending and error display.
 */
import { toMemberDisplay } from "#app/fleet/people";
import { useOpenOrders } from "#app/orders";
import { normalizeRoleList } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { ConfirmDialog } from "#ui/overlays";
import { toast } from "#ui/toast";
import type { TeamMember, useMemberChange } from "../data/use-team-members";

type RemoveMemberDialogProps = {
  open: boolean;
  member: TeamMember;
  organizationType?: "fleet" | "business";
  remove: ReturnType<typeof useMemberChange>["remove"];
  onClose: () => void;
};

/** Asks before somebody leaves the organization, and says what he was to drive. */
export function RemoveMemberDialog({ open, member: asked, remove, onClose, ...props }: RemoveMemberDialogProps) {
  // Without a type the organization counts as a fleet. Others get a different description and no
  // word on orders.
  const isFleet = (props.organizationType ?? "fleet") === "fleet";
  const t = useTranslations("fleetManagement.team");
  const member = toMemberDisplay(asked).label || t("unknown");
  const orders = useOpenOrders(open && isFleet);
  // Stays undefined until the orders are there, which is different from 0, a known absence of
  // orders.
  const planned = orders.data?.filter(({ assignment }) => assignment?.driverUserId === asked.userId).length;
  // A known count decides by itself: 3 shows the number, 0 shows nothing even for a driver. Only
  // while the count is undefined does the role decide, and a driver then gets the text that his
  // orders are unknown.
  const mayLeaveOrders = isFleet && Boolean(planned ?? normalizeRoleList(asked.role).includes("driver"));
  const confirm = () =>
    remove.mutate(asked.id, {
      // The dialog closes on success alone. After a failure it stays open with the error, ready
      // for another try.
      onSuccess: () => {
        toast.success(t("remove.done", { member }));
        onClose();
      },
    });
  return (
    <ConfirmDialog
      open={open}
      title={t("remove.title", { member })}
      description={
        <>
          <p>{t(isFleet ? "remove.description" : "remove.descriptionBusiness")}</p>
          {mayLeaveOrders && (
            <p className="mt-2">{planned ? t("remove.orders", { count: planned }) : t("remove.ordersUnknown")}</p>
          )}
        </>
      }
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
