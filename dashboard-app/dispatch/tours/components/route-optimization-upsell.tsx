import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";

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
      <DashboardLink
        href={`/fleet/billing/plans?module=${ROUTE_OPTIMIZATION_MODULE}`}
        className={cn(buttonVariants({ variant: "outline", size: "chat" }))}
      >
        {t("cta")}
      </DashboardLink>
    </div>
  );
}
