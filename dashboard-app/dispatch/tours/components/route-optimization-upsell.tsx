/*
 * Tells the user about route optimisation and links to the plans that offer it. It does not check
 * the entitlement itself; the tour editor decides when to show it.
 */
import { TMS_BILLING_PLANS_PATH } from "#app/plans-payments/contract";
import { FleetUpsellLink } from "#app/plans-payments/upsell";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";

/**
 * The same key names the module in the upsell link and finds its entitlement in the tour editor,
 * so both must keep using this constant.
 */
export const ROUTE_OPTIMIZATION_MODULE = "route_optimization";

/** Says what the optimiser does, where the fleet's plan does not hold it. */
export function RouteOptimizationUpsell() {
  const t = useTranslations("fleetScheduler.tourPlanner.optimizer.upsell");
  return (
    <div className="flex items-center gap-4 rounded-lg bg-trovela-surface px-4 py-3 text-sm">
      <div className="min-w-0 flex-1">
        <p className="font-medium">{t("title")}</p>
        <p className="text-trovela-grey">{t("description")}</p>
      </div>
      <FleetUpsellLink
        module={ROUTE_OPTIMIZATION_MODULE}
        planChooserHref={TMS_BILLING_PLANS_PATH}
        className={cn(buttonVariants({ variant: "outline", size: "chat" }))}
      >
        {t("cta")}
      </FleetUpsellLink>
    </div>
  );
}
