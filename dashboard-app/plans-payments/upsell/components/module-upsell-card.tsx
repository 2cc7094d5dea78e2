/*
 * Offers the way to a plan when a module is missing from the current one. ModuleUpsellCard takes
 * its name and summary from the price list, while InternalOrdersUpsellCard has fixed translations;
 * both fill the same UpsellPanel, except for the inline form, which brings its own row. The target
 * of the button is settled in FleetUpsellLink, so the cards only pass a module and a fallback
 * address.
 */
import { Lock, PackageOpen } from "lucide-react";
import type { ReactNode } from "react";
import {
  findTmsModuleForEntitlement,
  localizedTmsCopy,
  TMS_BILLING_PLANS_PATH,
  useTmsPriceList,
} from "#app/plans-payments/contract";
import { FleetTabHeader } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, AdministrationSurface } from "#ui/tables";
import { FleetUpsellLink } from "./fleet-upsell-link";

/**
 * Used only for a fleet without a contract, and names the starter plan in the search. With a
 * contract, the link goes to the plan for internal_orders instead.
 */
export const INTERNAL_ORDERS_PLAN_CHOOSER_HREF = "/fleet/billing/plans?upgradePlan=starter";

const CTA_CLASS = cn(buttonVariants({ size: "sm" }), "px-4");

type ModuleUpsellCardProps = {
  module: string;
  /** Stands within a record instead of a whole screen. */
  isInline?: boolean;
};

/** Stands where a screen would be whose module the plan lacks: what it does, and the way to it. */
export function ModuleUpsellCard({ module, isInline = false }: ModuleUpsellCardProps) {
  const t = useTranslations("fleetManagement.moduleUpsell");
  const locale = useLocale();
  const { data: priceList } = useTmsPriceList();
  // Undefined while the price list loads and when it has no entry for the module. The card doesn't
  // wait: it shows the general title and description first and swaps in the module's own texts
  // once they are there. An empty name or summary falls back in the same way, because the texts
  // are chosen with || and not ??.
  const offer = priceList && findTmsModuleForEntitlement(priceList, module);
  const copy = offer && localizedTmsCopy(offer.copy, locale);
  // Within a record there is no header or surface, and the summary is left out: just the name, the
  // notice and the link.
  if (isInline) {
    return (
      <div className="flex flex-wrap items-center gap-4">
        <p className="min-w-0 flex-1">
          <span className="block font-medium">{copy?.name || t("title")}</span>
          <span className="text-trovela-grey">{t("notIncluded")}</span>
        </p>
        <FleetUpsellLink
          module={module}
          planChooserHref={TMS_BILLING_PLANS_PATH}
          className={buttonVariants({ variant: "outline", size: "chat" })}
        >
          {t("cta")}
        </FleetUpsellLink>
      </div>
    );
  }
  return (
    <UpsellPanel
      title={copy?.name || t("title")}
      description={copy?.summary || t("description")}
      icon={<Lock aria-hidden="true" className="size-5" />}
    >
      <p className="min-w-0 flex-1 font-medium text-sm">{t("notIncluded")}</p>
      <FleetUpsellLink module={module} planChooserHref={TMS_BILLING_PLANS_PATH} className={CTA_CLASS}>
        {t("cta")}
      </FleetUpsellLink>
    </UpsellPanel>
  );
}

/** The same for internal orders. */
export function InternalOrdersUpsellCard() {
  // Reads no price list for its texts, so they don't change after the first render.
  const t = useTranslations("fleetManagement.internalOrdersUpsell");
  return (
    <UpsellPanel
      title={t("title")}
      description={t("description")}
      icon={<PackageOpen aria-hidden="true" className="size-5" />}
    >
      <FleetUpsellLink
        module="internal_orders"
        planChooserHref={INTERNAL_ORDERS_PLAN_CHOOSER_HREF}
        className={cn(CTA_CLASS, "ms-auto")}
      >
        {t("cta")}
      </FleetUpsellLink>
    </UpsellPanel>
  );
}

type UpsellPanelProps = { title: string; description: string; icon: ReactNode; children: ReactNode };

/**
 * The children share one wrapping row with the icon, and each caller has to push its button to the
 * end: ModuleUpsellCard with a text that grows, InternalOrdersUpsellCard with ms-auto.
 */
function UpsellPanel({ title, description, icon, children }: UpsellPanelProps) {
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={title} description={description} />
      <AdministrationSurface className="flex flex-wrap items-center gap-4">
        <span className="flex size-11 shrink-0 items-center justify-center rounded-lg bg-trovela-creme">{icon}</span>
        {children}
      </AdministrationSurface>
    </div>
  );
}
