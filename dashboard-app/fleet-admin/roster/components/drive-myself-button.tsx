/*
 * Draws a toolbar button that sends one change for the given organisation and reports the outcome
 * as a toast. The roles handed in decide whether it appears at all, and it stays disabled while
 * the change is pending. Success also invalidates the roster and the member's own roles.
 */
import { CarFront } from "lucide-react";
import { useChange } from "#app/runtime/changes";
import { canManageFleetCompanyDetailsFromRoles, driveInOwnFleet, workspaceKeys } from "#app/session";
import { canGrantFleetRole } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { ToolbarButton } from "#ui/tables";
import { toast } from "#ui/toast";
import { useRefreshRoster } from "../data/use-refresh-roster";

type DriveMyselfButtonProps = {
  organizationId: string | null | undefined;
  roles: readonly string[];
};

/** Makes somebody of the staff a driver as well. */
export function DriveMyselfButton({ organizationId, roles }: DriveMyselfButtonProps) {
  const t = useTranslations("fleetDrivers.driveMyself");
  const refreshRoster = useRefreshRoster(organizationId);
  const change = useChange({ send: driveInOwnFleet, ifUnanswered: "again" });
  // Dispatchers may invite drivers but change nobody's role, their own included.
  const mayDrive = canGrantFleetRole(roles, "driver") && canManageFleetCompanyDetailsFromRoles(roles);
  // Stands below the hooks, since React needs them called in the same order on each render. It
  // also narrows organizationId to a string for the request.
  if (!organizationId || roles.includes("driver") || !mayDrive) return null;
  return (
    <ToolbarButton
      icon={CarFront}
      label={t("action")}
      data-testid="fleet-drive-myself"
      disabled={change.isPending}
      onClick={() =>
        change.mutate(
          { organizationId },
          {
            // The roles are invalidated with the drivers: once the roles passed in include
            // "driver", the check above takes the button away.
            onSuccess: () => {
              toast.success(t("done"));
              refreshRoster(workspaceKeys.activeMemberRoles(organizationId));
            },
            onError: () => toast.error(t("failed")),
          },
        )
      }
    />
  );
}
