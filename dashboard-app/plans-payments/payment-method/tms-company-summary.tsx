/*
 * Names the company that is invoiced, with its city and VAT ID on a second line when they are
 * filled in. The profile query is enabled by the right to manage billing, and a blank legal name
 * gives way to a hint.
 */
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { NotRead } from "#app/runtime/reading";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { useFleetBusinessProfile } from "./use-fleet-business-profile";

/** To whom invoices are addressed. */
export function TmsCompanySummary({ organizationId }: { organizationId: string }) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const tCompany = useTranslations("settingsPage.organization.form");
  const { canManageBilling } = useResolvedFleetBillingOrganization();
  const query = useFleetBusinessProfile({ organizationId, enabled: canManageBilling });
  const { data: profile } = query;
  // Without billing rights the query is disabled and its data may stay undefined for good, so the
  // right is tested first and such users get the hint. A null profile has been read and passes on
  // too.
  if (canManageBilling && profile === undefined) {
    return <NotRead of={query} inline failed={tCompany("loadFailed")} waiting={null} />;
  }
  const name = profile?.legalName.trim();
  if (!name) return <span className="text-trovela-grey">{t("companyHint")}</span>;
  const vatId = profile?.vatId.trim();
  const details = [profile?.registeredAddress?.city.trim(), vatId && t("companyVat", { vatId })].filter(Boolean);
  return (
    <>
      {name}
      {details.length > 0 && <span className="block text-trovela-grey">{joinFacts(details)}</span>}
    </>
  );
}
