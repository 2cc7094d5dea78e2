/*
 * Hands the platform object down the component tree through a context, with one hook that insists
 * on it and one that does not.
 */
import { createContext, type ReactNode, useContext } from "react";
import { SurfaceProvider } from "#ui/environment";
import type { DashboardPlatform } from "./dashboard-platform";

/**
 * Null marks a missing provider, which is how the hooks below notice it.
 */
const PlatformContext = createContext<DashboardPlatform | null>(null);

type DashboardPlatformProviderProps = { platform: DashboardPlatform; children: ReactNode };

/** Gives every screen below it the platform object, and the kit the surface it runs on. */
export function DashboardPlatformProvider({ platform, children }: DashboardPlatformProviderProps) {
  return (
    <PlatformContext value={platform}>
      <SurfaceProvider value={platform.surface}>{children}</SurfaceProvider>
    </PlatformContext>
  );
}

export function useDashboardPlatform(): DashboardPlatform {
  const platform = useContext(PlatformContext);
  if (!platform) throw new Error("DashboardPlatformProvider is missing");
  return platform;
}

/**
 * For components that may also stand outside the provider: they get null there instead of an
 * error.
 */
export function useOptionalDashboardPlatform(): DashboardPlatform | null {
  return useContext(PlatformContext);
}
