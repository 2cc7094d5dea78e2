import {
  checkDashboardRuntimeConfig,
  type DashboardRuntimeConfig,
  type DashboardRuntimeConfigInput,
} from "./check-runtime-config";

let installed: { config: DashboardRuntimeConfig; text: string } | undefined;

/** Sets the settings once for the life of the page; the same values may be given again. */
export const configureDashboardRuntimeConfig = (input: DashboardRuntimeConfigInput): DashboardRuntimeConfig =>
  installDashboardRuntimeConfig(checkDashboardRuntimeConfig(input));

/** The same for settings that have been checked before, such as when the pages were built. */
export function installDashboardRuntimeConfig(checked: DashboardRuntimeConfig): DashboardRuntimeConfig {
  const config = Object.freeze(checked);
  const text = JSON.stringify(config);
  if (!installed) installed = { config, text };
  else if (installed.text !== text) {
    throw new Error("Dashboard runtime config is already initialized with different values.");
  }
  return installed.config;
}

export function getDashboardRuntimeConfig(): DashboardRuntimeConfig {
  if (installed) return installed.config;
  throw new Error(
    "Dashboard runtime config is not initialized. The host must call configureDashboardRuntimeConfig() before shared application code runs.",
  );
}

export function isDashboardRuntimeConfigured(): boolean {
  return installed !== undefined;
}
