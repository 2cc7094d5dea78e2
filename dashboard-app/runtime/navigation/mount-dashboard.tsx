/*
 * Renders the dashboard's React tree into a given element and returns a small handle for moving to
 * an address and for tearing down. The platform is offered twice, through the registry and through
 * a React provider, and both get the same object. The tree itself shows one sentence about the
 * session.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import type { RouterHistory } from "@tanstack/react-router";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { useSession } from "../auth/auth-client";
import type { DashboardPlatform } from "../platform/dashboard-platform";
import { DashboardPlatformProvider } from "../platform/platform-provider";
import { installDashboardPlatform } from "../platform/platform-registry";
import { createDashboardQueryClient } from "../queries/query-defaults";

type MountOptions = { container: HTMLElement; history: RouterHistory; platform: DashboardPlatform };

/** Shows the dashboard in an element of the page. */
export function mountDashboard({ container, history, platform }: MountOptions) {
  // Installed before the first render, so that components can already find the platform in the
  // registry.
  const uninstall = installDashboardPlatform(platform);
  const root = createRoot(container);
  root.render(
    <StrictMode>
      <DashboardPlatformProvider platform={platform}>
        <QueryClientProvider client={createDashboardQueryClient()}>
          <SessionSentence />
        </QueryClientProvider>
      </DashboardPlatformProvider>
    </StrictMode>,
  );
  return {
    router: { navigate: ({ href }: { href: string }) => history.push(href) },
    unmount() {
      // The tree goes first, so effect cleanups still run while the platform is installed.
      root.unmount();
      uninstall();
    },
  };
}

function SessionSentence() {
  const { data, isPending, error } = useSession();
  if (isPending) return null;
  // Checked before the data, since a failed read without data would otherwise claim that nobody is
  // signed in.
  if (error) return <p role="alert">The session could not be read.</p>;
  return <p>{data ? `${data.user.name} is signed in.` : "Nobody is signed in."}</p>;
}
