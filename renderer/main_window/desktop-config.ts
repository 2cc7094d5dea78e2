import { checkDashboardRuntimeConfig } from "#app/runtime/config";
import { DESKTOP_SENTINELS, PUBLIC_BASE_DOMAIN, PUBLIC_ORIGINS } from "#sdk/addresses";

/** The card provider's publishable key. It is public; whoever deploys the platform puts their own here. */
const STRIPE_PUBLISHABLE_KEY = `pk_live_${"TrovelaExample".padEnd(99, "0")}`;

/**
 * The settings of the desktop's pages. What they ask of the platform goes to the host, not to these addresses. They are
 * checked when the pages are built.
 */
export const DESKTOP_RUNTIME_CONFIG = checkDashboardRuntimeConfig({
  apiBaseUrl: DESKTOP_SENTINELS.api,
  authBaseUrl: DESKTOP_SENTINELS.auth,
  authOrigin: PUBLIC_ORIGINS.auth,
  siteOrigin: PUBLIC_ORIGINS.dashboard,
  webOrigin: PUBLIC_ORIGINS.web,
  gatewayUrl: DESKTOP_SENTINELS.gateway,
  fleetPortalBaseDomain: PUBLIC_BASE_DOMAIN,
  fleetTenantPortalRollout: { mode: "off" },
  mode: "production",
  surface: "desktop",
  dispatchKanbanViewEnabled: false,
  facilityOperationsEnabled: false,
  fleetCalendarEnabled: false,
  fleetTelematicsEnabled: false,
  supportAiEnabled: false,
  stripePublishableKey: STRIPE_PUBLISHABLE_KEY,
});
