/*
 * Renders a link to the banner section of the driver's promotions page, or nothing for those who
 * may not submit.
 */
import { Camera } from "lucide-react";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { useFleetDriverBannerAccess } from "../data/use-fleet-driver-banner-access";

/** Leads a fleet's driver to the monthly photo, where he may send it. */
export function BannerProofLink() {
  const t = useTranslations("promotionsDashboard.driver");
  const { canSubmit } = useFleetDriverBannerAccess();
  // Has to stay below both hooks, since React requires the same hooks to run on every render.
  if (!canSubmit) return null;
  return (
    <DashboardLink
      href="/fleet/driver/promotions?section=banner"
      className={cn(buttonVariants({ variant: "outline", size: "sm" }), "self-start")}
    >
      <Camera aria-hidden="true" />
      {t("banner.submitProof")}
    </DashboardLink>
  );
}
