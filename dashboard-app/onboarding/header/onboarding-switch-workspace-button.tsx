import { ACCOUNT_SELECT_MANUAL_MODE, buildAccountSelectPath, DashboardLink, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";

/** Leads from a registration to the choice of a workspace. Narrow windows have it in the menu. */
export function OnboardingSwitchWorkspaceButton() {
  const t = useTranslations("profileScreen");
  const { locale, searchParams } = useDashboardLocation();
  return (
    <DashboardLink
      href={buildAccountSelectPath({
        locale,
        mode: ACCOUNT_SELECT_MANUAL_MODE,
        returnTo: searchParams.get("returnTo"),
      })}
      className={cn(buttonVariants({ variant: "outline", size: "sm" }), "hidden sm:inline-flex")}
    >
      {t("switchWorkspace")}
    </DashboardLink>
  );
}
