/*
 * Renders a short text and a link styled as a button, side by side in a fragment, so the container
 * and its layout are the caller's. The link's query parameter names the drivers tab.
 */
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";

/** Leads a fleet without drivers to where it invites them. */
export function NoFleetDrivers() {
  const t = useTranslations("dispatchBoard.noDrivers");
  return (
    <>
      <p>
        <span className="block font-semibold text-trovela-navy">{t("title")}</span>
        {t("text")}
      </p>
      <DashboardLink
        href="/fleet/fleet?tab=drivers"
        className={cn(buttonVariants({ variant: "outline", size: "chat" }))}
      >
        {t("action")}
      </DashboardLink>
    </>
  );
}
