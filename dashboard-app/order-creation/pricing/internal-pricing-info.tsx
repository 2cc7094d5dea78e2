/*
 * Shows a popover that explains the price a fleet enters, with its link and its last sentence
 * settled by two flags from the caller.
 */
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { INFO_POPOVER_ACTION_CLASS, InfoPopover } from "#ui/overlays";

/**
 * Without canManageTariffs the popover gets no link to the settings. The flag driversSeePrice
 * merely picks the matching sentence; it does not itself show or hide a price.
 */
type InternalPricingInfoProps = { canManageTariffs: boolean; driversSeePrice: boolean };

/** Whose price it is that a fleet enters, and who sees it. */
export function InternalPricingInfo({ canManageTariffs, driversSeePrice }: InternalPricingInfoProps) {
  const t = useTranslations("dashboardPlaceOrder");
  return (
    <InfoPopover
      label={t("internalPricing.info.label")}
      title={t("internalSectionPricing")}
      action={
        canManageTariffs && (
          <DashboardLink href="/fleet/fleet?tab=services" className={INFO_POPOVER_ACTION_CLASS}>
            {t("internalPricing.configure")}
          </DashboardLink>
        )
      }
    >
      <p>{t("internalPricing.info.body")}</p>
      <p>{t(`internalPricing.info.${driversSeePrice ? "driversSeePrice" : "driversDontSeePrice"}`)}</p>
    </InfoPopover>
  );
}
