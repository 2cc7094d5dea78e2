import { createBrowserHistory } from "@tanstack/react-router";
import { configureDashboardRuntimeConfig } from "#app/runtime/config";
import { createWebPlatform, installDashboardPlatform } from "#app/runtime/platform";
import "../page.css";
import { showStartFailure } from "../start-failure";

/** Starts the dashboard in a browser, on the origin that also serves the platform, with every feature switched on. */
async function bootWebRenderer(): Promise<void> {
  const container = document.getElementById("root");
  if (!container) throw new Error("Dashboard root is missing");
  const { origin } = window.location;
  configureDashboardRuntimeConfig({
    apiBaseUrl: origin,
    authBaseUrl: `${origin}/auth/api`,
    authOrigin: origin,
    siteOrigin: origin,
    webOrigin: origin,
    gatewayUrl: `${origin.replace(/^http/, "ws")}/ws`,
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
  });
  const platform = createWebPlatform();
  const uninstall = installDashboardPlatform(platform);
  const { mountDashboard } = await import("#app/routes");
  const { emulateCardProvider } = await import("#app/plans-payments/cards/emulated");
  emulateCardProvider(origin);
  uninstall();
  mountDashboard({ container, history: createBrowserHistory(), platform });
}

bootWebRenderer().catch((error) => {
  showStartFailure();
  throw error;
});
