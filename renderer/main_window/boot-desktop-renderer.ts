/*
 * Prepares the desktop's window for the dashboard, then loads and mounts it. The order matters:
 * the runtime config tells whether Stripe has a key, the platform is built with that answer, and
 * it is installed before the dashboard's code is imported.
 */
import { createBrowserHistory } from "@tanstack/react-router";
import { installDashboardRuntimeConfig } from "#app/runtime/config";
import { createDesktopPlatform } from "#app/runtime/hosts";
import {
  bindMouseHistoryButtons,
  connectNativeNavigation,
  installDashboardPlatform,
  interceptExternalLinks,
  reloadPage,
} from "#app/runtime/platform";
import type { DesktopBridge } from "#sdk/bridge";
import { DESKTOP_RUNTIME_CONFIG } from "./desktop-config";

/** Starts the dashboard in the desktop's window. */
export async function bootDesktopRenderer(bridge: DesktopBridge): Promise<void> {
  const container = document.getElementById("root");
  if (!container) throw new Error("Desktop renderer root is missing");
  document.documentElement.dataset.desktopPlatform = bridge.platform;
  const { stripePublishableKey } = installDashboardRuntimeConfig(DESKTOP_RUNTIME_CONFIG);
  const platform = createDesktopPlatform({
    bridge,
    embeddedStripe: Boolean(stripePublishableKey),
    reloadPage,
  });
  // Stores that load with the dashboard already ask for it.
  const uninstall = installDashboardPlatform(platform);
  try {
    const { mountDashboard } = await import("#app/routes");
    // Reading that code took its time; the window may answer before it goes on.
    await new Promise((resolve) => setTimeout(resolve));
    // Ends the early installation; from here mountDashboard gets the platform as an argument. If a
    // later step fails, the catch block calls uninstall a second time, so it has to bear that.
    uninstall();
    const { router } = mountDashboard({ container, history: createBrowserHistory(), platform });
    // The native navigation needs the router, so this can only follow mounting. The stops run
    // once, when the page goes away.
    const stops = [
      interceptExternalLinks(platform),
      await connectNativeNavigation(bridge.native, router),
      bindMouseHistoryButtons(window),
    ];
    window.addEventListener(
      "pagehide",
      () => {
        for (const stop of stops) stop();
      },
      { once: true },
    );
  } catch (error) {
    uninstall();
    throw error;
  }
}
