import type { DashboardPlatform } from "./dashboard-platform";

let installed: DashboardPlatform | null = null;

/** Makes the platform object known to code outside the component tree. Returns the function that takes it back. */
export function installDashboardPlatform(platform: DashboardPlatform): () => void {
  installed = platform;
  return () => {
    if (installed === platform) installed = null;
  };
}

export function getDashboardPlatform(): DashboardPlatform {
  if (installed) return installed;
  throw new Error("No dashboard platform is installed");
}

export function getOptionalDashboardPlatform(): DashboardPlatform | null {
  return installed;
}
