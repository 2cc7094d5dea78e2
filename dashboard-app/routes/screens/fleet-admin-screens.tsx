/*
 * Maps each section of the fleet administration to the component that shows it, and a few sections
 * to an upsell shown in its place. Nearly all are lazy, so a section's code is fetched when it is
 * first rendered and not with the navigation. Sections that differ only by a view or section prop
 * share one lazy component through small wrappers. The keys of both maps come from the same type,
 * which ties them to the workspace that looks them up.
 */
import { lazy } from "react";
import type { FleetAdminScreens } from "#app/fleet-admin/workspace";
import { useOnboardingStatus } from "#app/runtime";
import { fleetModuleEnabled } from "#app/session";

/**
 * React's lazy expects a module with a default export, so the named export is wrapped in an object
 * with that key. The same pattern repeats below.
 */
const FleetOperations = lazy(async () => ({
  default: (await import("#app/fleet-admin/operations")).FleetOperationsContent,
}));
const ModuleUpsell = lazy(async () => ({ default: (await import("#app/plans-payments/upsell")).ModuleUpsellCard }));
/**
 * One component serves the four energy sections. Its code is loaded once, and moving from the
 * overview to the reports only renders it with another section prop.
 */
const Energy = lazy(async () => ({ default: (await import("#app/fleet/energy")).FleetEnergyReports }));
/**
 * The four energy entries of the upsell map point to this one component, so they show the same
 * card. It names the fleet_operations module, not one called energy.
 */
const EnergyUpsell = () => <ModuleUpsell module="fleet_operations" />;

/**
 * Direct orders, booking pages and booking embeds come from the same module. A repeated dynamic
 * import yields the module already loaded, so opening a second of these sections fetches nothing
 * new.
 */
const bookingPages = () => import("#app/customers/booking-pages/pages");

/**
 * Shared by the profile, blocks and customers sections, which choose their part through the view
 * prop.
 */
const CompanyRules = lazy(async () => ({
  default: (await import("#app/fleet-admin/company-rules/pages")).FleetCompanyRules,
}));

/** The profile, which the assistant reads too where the plan has one. */
function CompanyProfile() {
  // The data is undefined until the status has loaded, so the entitlements may be undefined too.
  // The profile is rendered meanwhile and gets the flag anew when the status arrives.
  const { data } = useOnboardingStatus();
  return (
    <CompanyRules view="profile" aiAgentEnabled={fleetModuleEnabled(data?.organizationEntitlements, "ai_agent")} />
  );
}

/** The sections of a fleet's administration. A new one adds a line here. */
export const fleetAdminScreens: FleetAdminScreens = {
  team: lazy(async () => ({ default: (await import("#app/fleet-admin/team")).FleetTeamMembers })),
  drivers: lazy(async () => ({ default: (await import("#app/fleet-admin/roster")).DriversRoster })),
  vehicles: lazy(async () => ({ default: (await import("#app/fleet/vehicles/pages")).FleetVehiclesManager })),
  requests: lazy(async () => ({ default: (await import("#app/fleet/find-drivers")).JoinRequestsManager })),
  telematics: lazy(async () => ({ default: (await import("#app/fleet/telematics")).FleetTelematicsSettings })),
  crm: lazy(async () => ({ default: (await import("#app/customers/directory/pages")).FleetCrmManager })),
  services: lazy(async () => ({
    default: (await import("#app/fleet-admin/services")).FleetServicesCatalog,
  })),
  "cost-profiles": lazy(async () => ({
    default: (await import("#app/fleet-admin/cost-profiles")).CarrierCostProfilesManager,
  })),
  analytics: lazy(async () => ({ default: (await import("#app/analytics/order-analytics")).FleetAnalytics })),
  "company-profile": CompanyProfile,
  "company-blocks": () => <CompanyRules view="blocks" />,
  connectors: lazy(async () => ({ default: (await import("#app/agent/connectors")).ConnectorsSection })),
  "company-customers": () => <CompanyRules view="customers" />,
  "direct-orders": lazy(async () => ({ default: (await bookingPages()).FleetDirectOrders })),
  "email-intake": lazy(async () => ({ default: (await import("#app/customers/email-intake")).FleetEmailIntake })),
  "booking-pages": lazy(async () => ({ default: (await bookingPages()).FleetBookingPages })),
  "booking-embeds": lazy(async () => ({ default: (await bookingPages()).FleetBookingEmbeds })),
  missions: lazy(async () => ({ default: (await import("#app/fleet/missions")).MissionWorkspace })),
  "banner-promotion": lazy(async () => ({
    default: (await import("#app/fleet/promotions")).BannerPromotionContent,
  })),
  "pod-destinations": lazy(async () => ({
    default: (await import("#app/transport-documents/proof-export")).PodDestinationsSection,
  })),
  referral: lazy(async () => ({ default: (await import("#app/settings/referrals")).ReferralsSection })),
  "operations-internal-orders": () => <FleetOperations section="internal-orders" />,
  "operations-proof-of-delivery": () => <FleetOperations section="proof-of-delivery" />,
  "energy-overview": () => <Energy section="overview" />,
  "energy-readiness": () => <Energy section="readiness" />,
  "energy-transformation": () => <Energy section="transformation" />,
  "energy-reports": () => <Energy section="reports" />,
};

/** What those sections show that stay in the navigation without their module. */
export const fleetAdminUpsells: FleetAdminScreens = {
  "operations-internal-orders": lazy(async () => ({
    default: (await import("#app/plans-payments/upsell")).InternalOrdersUpsellCard,
  })),
  "energy-overview": EnergyUpsell,
  "energy-readiness": EnergyUpsell,
  "energy-transformation": EnergyUpsell,
  "energy-reports": EnergyUpsell,
};
