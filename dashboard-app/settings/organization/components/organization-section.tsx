/*
 * Chooses which settings of the active organization to show. Loading, failure and absence are
 * settled first, so the views after them can count on an organization with an id. Those views are
 * keyed by that id, so a switch to another organization mounts them anew and carries over no
 * draft. Billing and compliance load their code on first render and need a Suspense boundary above
 * this component.
 */
import { lazy, type ReactNode } from "react";
import { PAYOUT_TERMS_LINK_ID } from "#app/billing/payout-destinations";
import { OperatingAreasSettings } from "#app/fleet-admin/operating-areas";
import {
  ACCOUNT_SELECT_MANUAL_MODE,
  buildAccountSelectPath,
  toIdText,
  useActiveOrganization,
  useDashboardLocation,
  useDashboardRouter,
} from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { OrganizationMembers } from "./organization-members";
import { OrganizationOverview } from "./organization-overview";

/**
 * `lazy` expects a default export, so the named one is wrapped as such.
 */
const OrganizationBilling = lazy(async () => ({
  default: (await import("#app/billing/preferences")).OrganizationBilling,
}));

const ComplianceView = lazy(async () => ({ default: (await import("#app/settings/compliance")).ComplianceView }));

export type OrganizationView = "overview" | "members" | "billing" | "compliance";

type OrganizationSectionProps = {
  view: OrganizationView;
  accountType: "business" | "fleet";
};

/** The settings of the organization that is open. */
export function OrganizationSection({ view, accountType }: OrganizationSectionProps) {
  const t = useTranslations("settingsPage.organization");
  const tMenu = useTranslations("settingsPage.menu");
  const locale = useLocale();
  const router = useDashboardRouter();
  const { searchParams } = useDashboardLocation();
  const { data: organization, isPending, error, refetch } = useActiveOrganization();
  // An id that gives no text is treated below like a missing organization.
  const organizationId = toIdText(organization?.id);

  // Comes first, so that the advice to choose another account does not flash up during loading.
  if (isPending) return <MissingOrganization title={t("missingActive.title")} />;
  if (!organization || !organizationId) {
    // An error counts only when there is no organization to show. If a later refetch fails while
    // data are still held, the settings stay open.
    if (error) return <LoadFailure message={t("form.loadFailed")} onRetry={refetch} />;
    return (
      <MissingOrganization title={t("missingActive.title")}>
        <p className="text-trovela-grey">{t("missingActive.description")}</p>
        <Button
          size="sm"
          className="mt-2 px-4"
          onClick={() => router.push(buildAccountSelectPath({ locale, mode: ACCOUNT_SELECT_MANUAL_MODE }))}
        >
          {t("missingActive.goToAccountSelect")}
        </Button>
      </MissingOrganization>
    );
  }
  if (view === "members") {
    const { slug } = organization;
    return <OrganizationMembers key={organizationId} {...{ organizationId, slug, accountType }} />;
  }
  if (view === "compliance") {
    // Links can lead to the payout terms.
    const openItem = searchParams.get("open") === PAYOUT_TERMS_LINK_ID ? PAYOUT_TERMS_LINK_ID : undefined;
    // Only the one known value is passed on; with another or none, no item is named to open.
    return <ComplianceView key={organizationId} openItem={openItem} />;
  }
  if (view === "billing") return <OrganizationBilling key={organizationId} />;
  // The overview is also what any view not handled above falls back to.
  return (
    <div className="flex flex-col parts-4">
      <FleetTabHeader title={tMenu("organization")} />
      <OrganizationOverview key={organizationId} organization={organization} accountType={accountType}>
        {accountType === "fleet" && <OperatingAreasSettings />}
      </OrganizationOverview>
    </div>
  );
}

/**
 * Without children this is the loading state; with them it explains the absence and offers a way
 * on.
 */
const MissingOrganization = ({ title, children }: { title: string; children?: ReactNode }) => (
  <AdministrationSurface className="flex flex-col items-center gap-2 py-12 text-center text-sm">
    <Spinner className="size-6" />
    <h2 className="font-semibold text-lg">{title}</h2>
    {children}
  </AdministrationSurface>
);
