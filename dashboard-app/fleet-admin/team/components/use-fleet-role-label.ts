import { useCallback } from "react";
import { BUSINESS_ROLES, FLEET_ROLES, normalizeRoleList } from "#auth-config";
import { joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";

const ROLES = [...new Set([...FLEET_ROLES, ...BUSINESS_ROLES])];

/** Names a member's roles, the highest first: "Dispatcher, driver" is one who drives as well. */
export function useFleetRoleLabel(): (roles: unknown) => string {
  const t = useTranslations("fleetManagement.team");
  return useCallback(
    (roles) => {
      const held = normalizeRoleList(roles);
      const labels = ROLES.filter((role) => held.includes(role)).map((role) => t(`roles.${role}`));
      return joinWords(labels) || t("roleUnknown");
    },
    [t],
  );
}
