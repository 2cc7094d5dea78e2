/*
 * Starts the page on which the map tests run, and lets the address choose what it shows. The path
 * decides the language, the query decides between the web and the desktop surface and picks one of
 * three pages. The platform, and for the web also the fake maps and the runtime configuration, are
 * set up before anything is rendered.
 */
import { CSPProvider } from "@base-ui/react/csp-provider";
import { QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import {
  configureDashboardRuntimeConfig,
  createDashboardQueryClient,
  createDesktopPlatform,
  DashboardIntlProvider,
  DashboardPlatformProvider,
  installDashboardPlatform,
  loadSurfaceCatalog,
} from "#app/runtime";
import type { DesktopBridge } from "#sdk/bridge";
import { SurfaceProvider } from "#ui/environment";
import { DispatchPage } from "./dispatch-page";
import { installFakeGoogleMaps } from "./fake-google-maps";
import { MapsPage } from "./maps-page";
import { MarkersPage } from "./markers-page";

declare const trovela: DesktopBridge;

const locale = location.pathname.startsWith("/de") ? "de" : "en";
document.documentElement.lang = locale;
const platform = createDesktopPlatform({ bridge: trovela, embeddedStripe: false, reloadPage: () => {} });
installDashboardPlatform(platform);
// The map of the web dashboard can be seen here too.
const surface = location.search.includes("web") ? "web" : "desktop";
// The desktop surface gets neither the fake maps nor this configuration.
if (surface === "web") {
  installFakeGoogleMaps();
  const address = "https://dashboard.trovela.example";
  configureDashboardRuntimeConfig({
    apiBaseUrl: address,
    authBaseUrl: address,
    authOrigin: address,
    siteOrigin: address,
    webOrigin: address,
    gatewayUrl: "wss://gateway.trovela.example",
    googleMapsBrowserKey: "a key that nobody checks",
    mode: "test",
    surface,
    dispatchKanbanViewEnabled: false,
    fleetCalendarEnabled: false,
    fleetTelematicsEnabled: false,
    supportAiEnabled: false,
  });
}

/**
 * The words are looked for anywhere in the query, "markers" first: "?web&markers" shows
 * MarkersPage on the web surface, and a query with neither word shows MapsPage.
 */
const Page = location.search.includes("markers")
  ? MarkersPage
  : location.search.includes("dispatch")
    ? DispatchPage
    : MapsPage;

// The texts are awaited while the argument is built, so nothing is rendered until they have come.
createRoot(document.getElementById("root") as HTMLElement).render(
  <CSPProvider disableStyleElements>
    <DashboardPlatformProvider platform={platform}>
      <QueryClientProvider client={createDashboardQueryClient()}>
        <DashboardIntlProvider locale={locale} messages={await loadSurfaceCatalog("dashboard", locale)}>
          <SurfaceProvider value={surface}>
            <Page />
          </SurfaceProvider>
        </DashboardIntlProvider>
      </QueryClientProvider>
    </DashboardPlatformProvider>
  </CSPProvider>,
);
