import { FLEET_ROLES, normalizeRoleList } from "#auth-config";
import { useTranslations } from "#ui/environment";

/** Names a member's roles, the highest first: "Dispatcher, driver" is one who drives as well. */
export function useFleetRoleLabel(): (roles: unknown) => string {
  const t = useTranslations("fleetManagement.team");
  return (roles) => {
    const held = normalizeRoleList(roles);
    const labels = FLEET_ROLES.filter((role) => held.includes(role)).map((role) => t(`roles.${role}`));
    return labels.join(", ") || t("roleUnknown");
  };
}
