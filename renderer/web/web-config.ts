import { checkDashboardRuntimeConfig } from "#app/runtime/config";
import { LOCAL_BASE_DOMAIN } from "#sdk/addresses";

/** Stands for the address of the page, which only the page knows. */
const ORIGIN = "http://localhost";

/** The settings of the pages in a browser, with every feature switched on. They are checked when the pages are built. */
export const WEB_RUNTIME_CONFIG = checkDashboardRuntimeConfig({
  apiBaseUrl: ORIGIN,
  authBaseUrl: ORIGIN,
  authOrigin: ORIGIN,
  siteOrigin: ORIGIN,
  webOrigin: ORIGIN,
  gatewayUrl: ORIGIN.replace("http", "ws"),
  fleetPortalBaseDomain: LOCAL_BASE_DOMAIN,
  fleetTenantPortalRollout: { mode: "all" },
  mode: "development",
  surface: "web",
  dispatchKanbanViewEnabled: true,
  facilityOperationsEnabled: true,
  fleetCalendarEnabled: true,
  fleetTelematicsEnabled: true,
  supportAiEnabled: true,
  trovelaAiPageEnabled: true,
  stripePublishableKey: "pk_test_emulated",
  webPush: {
    apiKey: "emulated",
    appId: "emulated",
    messagingSenderId: "emulated",
    projectId: "emulated",
    vapidKey: "emulated",
  },
});
