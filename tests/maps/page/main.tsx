import { CSPProvider } from "@base-ui/react/csp-provider";
import { QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import {
  createDashboardQueryClient,
  createDesktopPlatform,
  DashboardIntlProvider,
  DashboardPlatformProvider,
  installDashboardPlatform,
  loadSurfaceCatalog,
} from "#app/runtime";
import type { DesktopBridge } from "#sdk/bridge";
import { SurfaceProvider } from "#ui/environment";
import { installFakeGoogleMaps } from "./fake-google-maps";
import { MapsPage } from "./maps-page";

declare const trovela: DesktopBridge;

const locale = location.pathname.startsWith("/de") ? "de" : "en";
document.documentElement.lang = locale;
const platform = createDesktopPlatform({ bridge: trovela, embeddedStripe: false, reloadPage: () => {} });
installDashboardPlatform(platform);
// The map of the web dashboard can be seen here too.
const surface = location.search.includes("web") ? "web" : "desktop";
if (surface === "web") installFakeGoogleMaps();

createRoot(document.getElementById("root") as HTMLElement).render(
  <CSPProvider disableStyleElements>
    <DashboardPlatformProvider platform={platform}>
      <QueryClientProvider client={createDashboardQueryClient()}>
        <DashboardIntlProvider locale={locale} messages={await loadSurfaceCatalog("dashboard", locale)}>
          <SurfaceProvider value={surface}>
            <MapsPage />
          </SurfaceProvider>
        </DashboardIntlProvider>
      </QueryClientProvider>
    </DashboardPlatformProvider>
  </CSPProvider>,
);
