/*
 * Shows a small box with the name and summary of a missing module and a link to the plan that has
 * it. The texts come from the price list, the target from FleetUpsellLink, which falls back on the
 * general plans page.
 */
import {
  findTmsModuleForEntitlement,
  localizedTmsCopy,
  TMS_BILLING_PLANS_PATH,
  useTmsPriceList,
} from "#app/plans-payments/contract";
import { useLocale, useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { FleetUpsellLink } from "./fleet-upsell-link";

/** Stands inside a screen, where a part of it needs a module that the plan lacks. */
export function ModuleUpsellNotice({ module }: { module: string }) {
  const t = useTranslations("fleetManagement.moduleUpsell");
  const locale = useLocale();
  const { data: priceList } = useTmsPriceList();
  // Stays undefined until the price list is there, or if it doesn't know the module; the box then
  // shows the general texts instead of an empty space.
  const offer = priceList && findTmsModuleForEntitlement(priceList, module);
  const copy = offer && localizedTmsCopy(offer.copy, locale);
  return (
    <div className="flex flex-wrap items-center gap-4 rounded-lg bg-trovela-surface px-4 py-3 text-sm">
      <div className="min-w-0 flex-1">
        <p className="font-medium">{copy?.name || t("title")}</p>
        <p className="text-trovela-grey">{copy?.summary || t("description")}</p>
      </div>
      <FleetUpsellLink
        module={module}
        planChooserHref={TMS_BILLING_PLANS_PATH}
        className={cn(buttonVariants({ variant: "outline", size: "chat" }))}
      >
        {t("cta")}
      </FleetUpsellLink>
    </div>
  );
}
