import { useMutation } from "@tanstack/react-query";
import { canManageFleetCompanyDetailsFromRoles, driveInOwnFleet } from "#app/session";
import { canGrantFleetRole } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { toast } from "#ui/toast";
import { useRefreshRoster } from "../data/use-refresh-roster";

type DriveMyselfButtonProps = {
  organizationId: string | null | undefined;
  roles: readonly string[];
  addDriverRole?: (fleet: { organizationId: string }) => Promise<void>;
};

/** Makes somebody of the staff a driver as well. */
export function DriveMyselfButton({ organizationId, roles, addDriverRole = driveInOwnFleet }: DriveMyselfButtonProps) {
  const t = useTranslations("fleetDrivers.driveMyself");
  const refreshRoster = useRefreshRoster(organizationId);
  const change = useMutation({ mutationFn: addDriverRole, meta: { silent: true } });
  // Dispatchers may invite drivers but change nobody's role, their own included.
  const mayDrive = canGrantFleetRole(roles, "driver") && canManageFleetCompanyDetailsFromRoles(roles);
  if (!organizationId || roles.includes("driver") || !mayDrive) return null;
  return (
    <Button
      variant="link"
      size="chat"
      data-testid="fleet-drive-myself"
      disabled={change.isPending}
      onClick={() =>
        change.mutate(
          { organizationId },
          {
            onSuccess: () => {
              toast.success(t("done"));
              refreshRoster();
            },
            onError: () => toast.error(t("failed")),
          },
        )
      }
    >
      {t("action")}
    </Button>
  );
}
