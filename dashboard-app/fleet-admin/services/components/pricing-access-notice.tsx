/*
 * Explains in place of the price settings why they cannot be edited: a retry when the access check
 * failed, placeholders while it runs, and otherwise a panel with a lock.
 */
import { Lock } from "lucide-react";
import { FleetUpsellLink } from "#app/plans-payments/upsell";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn, Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import type { PricingAccess } from "../data/use-pricing-access";

/** Says why there are no prices to set here; nothing for those who may. */
export function PricingAccessNotice({ access, onRetry }: { access: PricingAccess; onRetry: () => void }) {
  const t = useTranslations("fleetManagement.services");
  // Lets a caller render the notice without checking the access first.
  if (access === "editable") return null;
  if (access === "error") return <LoadFailure inline message={t("pricingAccessLoadFailed")} onRetry={onRetry} />;
  if (access === "loading") {
    return (
      <div className="flex flex-col gap-2">
        <Skeleton className="h-11 w-full rounded-lg" />
        <Skeleton className="h-11 w-full rounded-lg" />
      </div>
    );
  }
  // Whatever gets past the returns above is locked. Only "upgrade" brings the plan texts and the
  // link to the plans; any remaining value gets the texts about the role and no link.
  const isPlan = access === "upgrade";
  return (
    <div className="flex flex-wrap items-center gap-4 rounded-lg bg-trovela-surface px-4 py-3 text-sm">
      <Lock aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
      <div className="min-w-0 flex-1">
        <p className="font-medium">{t(isPlan ? "pricingLockedTitle" : "pricingRoleTitle")}</p>
        <p className="text-trovela-grey">{t(isPlan ? "pricingLockedDescription" : "pricingRoleDescription")}</p>
      </div>
      {isPlan && (
        <FleetUpsellLink
          module="fleet_tariffs"
          planChooserHref="/fleet/billing/plans"
          className={cn(buttonVariants({ variant: "outline", size: "chat" }))}
        >
          {t("upgradeCta")}
        </FleetUpsellLink>
      )}
    </div>
  );
}
