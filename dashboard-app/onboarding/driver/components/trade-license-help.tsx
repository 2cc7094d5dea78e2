/*
 * Renders a translated question with a link to the public site's page on registering a driver
 * business, in the dashboard's current locale; it opens in a new tab, so the onboarding page stays
 * open.
 */
import { buildPublicSiteUrl, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";

export function TradeLicenseHelp() {
  const t = useTranslations("driverOnboarding.compliance.tradeLicenseHelp");
  const { locale } = useDashboardLocation();
  return (
    <p className="text-sm text-trovela-grey">
      {t("question")}{" "}
      <a
        href={buildPublicSiteUrl(locale, "/delivery-driver/driver-business-registration")}
        target="_blank"
        rel="noopener noreferrer"
        className="font-semibold text-trovela-blue hover:underline"
      >
        {t("link")}
      </a>
    </p>
  );
}
