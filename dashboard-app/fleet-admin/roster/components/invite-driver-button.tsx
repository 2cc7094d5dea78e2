/*
 * Draws the main toolbar button and the dialog for inviting somebody, with the role fixed to
 * driver. Unlike its neighbours in the toolbar it takes no props, but reads the organisation and
 * the roles itself. After an invitation, both the pending invitations and the roster are
 * refreshed.
 */
import { UserPlus } from "lucide-react";
import { useState } from "react";
import { type TeamInviteDialogProps, useRefreshInvitations } from "#app/fleet-admin/team";
import { createLazyClientComponent, useSession } from "#app/runtime";
import { useActiveMemberRoles } from "#app/session";
import { canGrantFleetRole } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { ToolbarButton } from "#ui/tables";
import { useRefreshRoster } from "../data/use-refresh-roster";

/**
 * The dialog's code is fetched by a dynamic import, though its props type and the refresh hook
 * come from the same module by a plain one.
 */
const TeamInviteDialog = createLazyClientComponent<TeamInviteDialogProps>(() =>
  import("#app/fleet-admin/team").then((team) => team.TeamInviteDialog),
);

/** Invites drivers by e-mail address or mobile number. Only those see it who may. */
export function InviteDriverButton() {
  const t = useTranslations("fleetDrivers.actions");
  const tInvite = useTranslations("teamInvite");
  const organizationId = useSession().data?.session.activeOrganizationId;
  const { roles } = useActiveMemberRoles();
  const refreshInvitations = useRefreshInvitations(organizationId);
  const refreshRoster = useRefreshRoster(organizationId);
  const [isOpen, setOpen] = useState(false);
  // Hides the dialog along with the button, and comes after the hooks so that their order stays
  // the same.
  if (!canGrantFleetRole(roles, "driver")) return null;
  return (
    <>
      <ToolbarButton isMain icon={UserPlus} label={t("invite")} onClick={() => setOpen(true)} />
      <TeamInviteDialog
        open={isOpen}
        onOpenChange={setOpen}
        organizationId={organizationId}
        fixedRole="driver"
        allowPhone
        title={tInvite("driverTitle")}
        onInvited={() => Promise.all([refreshInvitations(), refreshRoster()])}
      />
    </>
  );
}
