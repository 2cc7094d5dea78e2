import { getDashboardRuntimeConfig } from "../config/dashboard-runtime-config";

export function getApiBaseUrl(): string {
  return getDashboardRuntimeConfig().apiBaseUrl.replace(/\/$/, "");
}

/** The address of one of the platform's REST routes, written with or without its `/api`. */
export function resolveApiUrl(path: string): string {
  const route = path.startsWith("/") ? path : `/${path}`;
  return getApiBaseUrl() + (/^\/api(?:\/|$)/.test(route) ? route : `/api${route}`);
}
