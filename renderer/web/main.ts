import { createBrowserHistory } from "@tanstack/react-router";
import { installDashboardRuntimeConfig } from "#app/runtime/config";
import { createWebPlatform } from "#app/runtime/hosts";
import { installDashboardPlatform } from "#app/runtime/platform";
import "../page.css";
import { LOCAL_BASE_DOMAIN } from "#sdk/addresses";
import { setMapFrameOrigin } from "#web-maps";
import { showStartFailure } from "../start-failure";
import { withLocalHosts } from "./local-hosts";
import { WEB_RUNTIME_CONFIG } from "./web-config";

/** Starts the dashboard in a browser, on the origin that also serves the platform, with every feature switched on. */
async function bootWebRenderer(): Promise<void> {
  const container = document.getElementById("root");
  if (!container) throw new Error("Dashboard root is missing");
  const { hostname, origin, port, protocol } = window.location;
  const isOwnHost = hostname.endsWith(`.${LOCAL_BASE_DOMAIN}`);
  installDashboardRuntimeConfig({
    ...WEB_RUNTIME_CONFIG,
    apiBaseUrl: origin,
    authBaseUrl: `${origin}/auth/api`,
    authOrigin: origin,
    // On the host of a fleet, the dashboard is another site.
    siteOrigin: isOwnHost ? `${protocol}//dashboard.${LOCAL_BASE_DOMAIN}:${port}` : origin,
    webOrigin: origin,
    gatewayUrl: `${origin.replace(/^http/, "ws")}/ws`,
  });
  // The platform draws the maps too. Under its other name it is another origin.
  setMapFrameOrigin(`${protocol}//${hostname === "localhost" ? "127.0.0.1" : "localhost"}:${port}`);
  const platform = withLocalHosts(createWebPlatform());
  const uninstall = installDashboardPlatform(platform);
  // The token for the platform's answers comes while the dashboard's code does. Whatever fails here is asked again.
  platform.auth.getSessionIdentity().catch(() => {});
  const { mountDashboard, emulateCardProvider, emulatePushProvider } = await import("./dashboard");
  emulateCardProvider(origin);
  emulatePushProvider();
  uninstall();
  mountDashboard({ container, history: createBrowserHistory(), platform });
}

bootWebRenderer().catch((error) => {
  showStartFailure();
  throw error;
});
