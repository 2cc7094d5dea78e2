import { PUBLIC_ORIGINS } from "#sdk/addresses";
import { getDashboardRuntimeConfig, isDashboardRuntimeConfigured } from "../config/dashboard-runtime-config";

type OriginRule = {
  /** Where the running page's configuration names it. */
  configured: "siteOrigin" | "authOrigin" | "webOrigin";
  /** Build settings that decide as long as there is no configuration, in this order. */
  settings: readonly string[];
  hosted: string;
  developmentPort: number;
  /** From the origin of the page that asks. */
  fromPage(pageOrigin: string): string;
};

const buildSettings: Record<string, unknown> = import.meta.env ?? {};

const isLoopback = ({ hostname }: URL) => hostname === "localhost" || hostname === "127.0.0.1";

function resolveOrigin({ configured, settings, hosted, developmentPort, fromPage }: OriginRule): string {
  if (isDashboardRuntimeConfigured()) return getDashboardRuntimeConfig()[configured];

  const set = settings.map((name) => buildSettings[name]).find((value) => typeof value === "string" && value.trim());
  if (typeof set === "string") return new URL(set.trim()).origin;

  const development = `http://localhost:${developmentPort}`;
  const page = URL.canParse(globalThis.location?.href) ? new URL(globalThis.location.href) : undefined;
  if (!page) return buildSettings.PROD ? hosted : development;
  // Pages of the desktop have an origin of their own that nobody else can open.
  if (!["http:", "https:"].includes(page.protocol)) return hosted;
  return isLoopback(page) ? development : fromPage(page.origin);
}

/** Where others open the dashboard in a browser. */
export function resolveDashboardOrigin(): string {
  return resolveOrigin({
    configured: "siteOrigin",
    settings: ["NEXT_PUBLIC_DASHBOARD_ORIGIN", "NEXT_PUBLIC_DASHBOARD_URL", "FRONTEND_URL"],
    hosted: PUBLIC_ORIGINS.dashboard,
    developmentPort: 3000,
    fromPage: (origin) => origin.replace("://auth.", "://dashboard."),
  });
}

export function resolveAuthOrigin(): string {
  return resolveOrigin({
    configured: "authOrigin",
    settings: ["NEXT_PUBLIC_AUTH_ORIGIN", "NEXT_PUBLIC_AUTH_APP_URL"],
    hosted: PUBLIC_ORIGINS.auth,
    developmentPort: 3002,
    fromPage: (origin) => origin.replace(/:\/\/(?:dashboard|app|admin)\./, "://auth."),
  });
}

/** The public web site. */
export function resolveWebOrigin(): string {
  return resolveOrigin({
    configured: "webOrigin",
    settings: ["NEXT_PUBLIC_WEB_ORIGIN", "NEXT_PUBLIC_SITE_URL", "FRONTEND_URL"],
    hosted: PUBLIC_ORIGINS.web,
    developmentPort: 3005,
    fromPage: (origin) => origin.replace(/:\/\/(?:dashboard|auth)\./, "://"),
  });
}
