/*
 * Shows a notice with a single action, whose form depends on the parent. Given a callback, it
 * renders a button that calls it and stays locked with a spinner while the parent reports that the
 * switch is running. Without one, it renders a link to the account selection. The card holds no
 * state of its own.
 */
import { ACCOUNT_SELECT_MANUAL_MODE, buildAccountSelectPath, DashboardLink, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn, Spinner } from "#ui/foundation";

type DriverOrganizationContextCardProps = {
  /** Without a way to switch here, the card leads to the choice of a workspace. */
  onSwitch?: (() => void) | undefined;
  /**
   * Affects the button alone; the link has no busy state.
   */
  isSwitching?: boolean;
  className?: string;
};

/** Says that this needs the driver's own workspace, and leads there. */
export function DriverOrganizationContextCard({
  onSwitch,
  isSwitching = false,
  className,
}: DriverOrganizationContextCardProps) {
  const t = useTranslations("driverOnboarding.errors");
  const tProfile = useTranslations("profileScreen");
  const { locale } = useDashboardLocation();
  // The return path brings the driver back to this onboarding in the same language: for the locale
  // "de" it is /de/onboarding/driver.
  const selection = buildAccountSelectPath({
    locale,
    mode: ACCOUNT_SELECT_MANUAL_MODE,
    returnTo: `/${locale}/onboarding/driver`,
  });
  return (
    <section className={cn("flex flex-col items-start gap-4 rounded-2xl bg-white p-6 shadow-xs", className)}>
      <div className="flex flex-col gap-1">
        <h2 className="font-semibold text-xl">{t("organizationContextRequiredTitle")}</h2>
        <p className="text-trovela-grey">{t("organizationContextRequired")}</p>
      </div>
      {onSwitch ? (
        <Button size="sm" disabled={isSwitching} onClick={onSwitch}>
          {isSwitching && <Spinner />}
          {tProfile("switchWorkspace")}
        </Button>
      ) : (
        <DashboardLink href={selection} className={buttonVariants({ size: "sm" })}>
          {tProfile("switchWorkspace")}
        </DashboardLink>
      )}
    </section>
  );
}
