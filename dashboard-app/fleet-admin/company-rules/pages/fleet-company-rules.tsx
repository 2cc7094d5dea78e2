/*
 * Shows one of three views of a company's rules for the active organization. The page works out
 * the organization and whether the member may edit, then passes both down. The profile view needs
 * nothing more, while blocks and customers first wait for the fleet's drivers, which both of them
 * receive.
 */
import { useQuery } from "@tanstack/react-query";
import { fleetDriversQueryOptions, selectFleetDrivers } from "#app/fleet/drivers";
import { useSession } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { FleetTabHeader } from "#app/runtime/records";
import { canManageFleetCompanyRulesFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS } from "#ui/tables";
import { BlocksView } from "../components/blocks-view";
import { CompanyProfileEditor } from "../components/company-profile-editor";
import { CustomersView } from "../components/customers-view";

/**
 * `aiAgentEnabled` matters to the profile view alone, where it selects the description.
 */
type FleetCompanyRulesProps = {
  view: "profile" | "blocks" | "customers";
  /** The assistant reads the profile too. */
  aiAgentEnabled?: boolean;
};

/** What everyone in dispatch has to know about the company, its drivers and its customers. */
export function FleetCompanyRules({ view, aiAgentEnabled = false }: FleetCompanyRulesProps) {
  const organizationId = useSession().data?.session.activeOrganizationId;
  const { roles } = useActiveMemberRoles();
  // Derived from the member's roles and handed down as a flag; the views don't look at roles
  // themselves.
  const canEdit = canManageFleetCompanyRulesFromRoles(roles);
  // Stands after the hooks, which have to run in the same order on every render. Without an active
  // organization nothing is shown.
  if (!organizationId) return null;
  // The organization id as key remounts the view when the organization changes, so state such as
  // half-typed input doesn't carry over to another company.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      {view === "profile" ? (
        <ProfileView key={organizationId} {...{ organizationId, canEdit, aiAgentEnabled }} />
      ) : (
        <RulesView key={organizationId} {...{ view, organizationId, canEdit }} />
      )}
    </div>
  );
}

type ProfileViewProps = { organizationId: string; canEdit: boolean; aiAgentEnabled: boolean };

function ProfileView({ organizationId, canEdit, aiAgentEnabled }: ProfileViewProps) {
  const t = useTranslations("fleetManagement.companyRules.profileView");
  return (
    <>
      <FleetTabHeader title={t("title")} description={t(aiAgentEnabled ? "descriptionWithAssistant" : "description")} />
      <CompanyProfileEditor organizationId={organizationId} canEdit={canEdit} />
    </>
  );
}

type RulesViewProps = { view: "blocks" | "customers"; organizationId: string; canEdit: boolean };

function RulesView({ view, ...props }: RulesViewProps) {
  const t = useTranslations("dispatchBoard");
  // `select` shapes the cached response for this component and leaves the cache entry as it is for
  // other readers.
  const drivers = useQuery({
    ...fleetDriversQueryOptions(props.organizationId),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  // Both components take the same props, so a single return serves either.
  const View = view === "blocks" ? BlocksView : CustomersView;
  // Data is tested before the query's state, so a failed refetch doesn't replace a list that is
  // already there. Without data, `NotRead` gets the query, the failure text and a skeleton for the
  // wait.
  if (drivers.data) return <View {...props} drivers={drivers.data} />;
  return <NotRead of={drivers} failed={t("driversFailed")} waiting={<Skeleton className="h-48 w-full rounded-xl" />} />;
}
