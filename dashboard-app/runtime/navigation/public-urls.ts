import { getDashboardRuntimeConfig } from "../config/dashboard-runtime-config";
import { isInternalHref } from "./internal-href";

type Referral = { locale: string; code: string; programKey?: string };

/** The public address with which somebody recommends the platform. */
export function buildReferralUrl({ locale, code, programKey }: Referral): string {
  const path = [segment(locale, "Locale"), "refer", segment(code, "Referral code")].join("/");
  const url = new URL(`/${path}`, getDashboardRuntimeConfig().webOrigin);
  if (programKey) url.searchParams.set("program", programKey);
  return url.href;
}

function segment(value: string, name: string): string {
  if (!value.trim()) throw new Error(`${name} is required`);
  return encodeURIComponent(value.trim());
}

/** The address under which any browser shows a page of the dashboard. */
export function buildPlatformDashboardUrl(path: string): string {
  const internal = isInternalHref(path);
  if (!internal) throw new Error("Platform dashboard URL requires an internal path");
  return new URL(internal, getDashboardRuntimeConfig().siteOrigin).href;
}
