/*
 * Shows a QR code that opens the same application page on a phone, and keeps this screen up to
 * date while the phone is used. A timer, window focus and a tab becoming visible all invalidate
 * the same three queries. The link passes through account selection, carrying the organization and
 * the page to return to. Without an organization there is neither refresh nor card.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { payoutDestinationsQueryKey, taxEvidenceQueryKey } from "#app/billing/payout-destinations";
import { buildAccountSelectPath, platformAccessPath } from "#app/runtime/navigation";
import { FLEET_MARKETPLACE_READINESS_QUERY_KEY, useActiveFleetOrganizationId } from "#app/verification/readiness";
import { PUBLIC_ORIGINS } from "#sdk/addresses";
import { useLocale, useTranslations } from "#ui/environment";
import { QrCode } from "#ui/media";
import type { PlatformAccessPageId } from "../rules/access-pages";

const REFRESH_INTERVAL_MS = 5_000;
const CODE_PX = 88;

/** Shows what was uploaded elsewhere without a reload. */
function useBackgroundRefresh(organizationId: string | null): void {
  const queryClient = useQueryClient();
  useEffect(() => {
    if (!organizationId) return;
    const refresh = () => {
      const keys = [
        FLEET_MARKETPLACE_READINESS_QUERY_KEY,
        taxEvidenceQueryKey(organizationId),
        payoutDestinationsQueryKey(organizationId),
      ];
      // Invalidating marks the cached results stale and refetches at once only those a mounted
      // component is using.
      for (const queryKey of keys) queryClient.invalidateQueries({ queryKey });
    };
    // The event also fires when the tab gets hidden, hence the check.
    const refreshVisible = () => document.visibilityState === "visible" && refresh();
    const timer = setInterval(refresh, REFRESH_INTERVAL_MS);
    window.addEventListener("focus", refresh);
    document.addEventListener("visibilitychange", refreshVisible);
    // Without this cleanup, a change of organization would leave the old timer and listeners
    // refreshing the previous organization's keys.
    return () => {
      clearInterval(timer);
      window.removeEventListener("focus", refresh);
      document.removeEventListener("visibilitychange", refreshVisible);
    };
  }, [organizationId, queryClient]);
}

/** Leads a phone to the same page, where a paper is photographed easily. */
export function PhoneHandoffCard({ page }: { page: PlatformAccessPageId }) {
  const t = useTranslations("fleetPlatformAccess.phone");
  const locale = useLocale();
  const organizationId = useActiveFleetOrganizationId();
  // Must stay above the early return, since hooks have to run in the same order on each render.
  // Narrow screens hide the card by CSS only, so the refresh runs there too.
  useBackgroundRefresh(organizationId);
  if (!organizationId) return null;
  // On the phone another workspace may be open.
  const path = buildAccountSelectPath({ locale, organizationId, type: "fleet", returnTo: platformAccessPath(page) });
  // A phone needs an absolute address, so the path is resolved against the public dashboard
  // origin.
  const link = new URL(path, PUBLIC_ORIGINS.dashboard);
  return (
    <aside className="flex items-center gap-4 rounded-xl border border-trovela-creme-dark bg-white p-4 text-sm max-md:hidden">
      <QrCode value={link.href} sizePx={CODE_PX} label={t("title")} />
      <div className="flex flex-col gap-1">
        <p className="font-semibold">{t("title")}</p>
        <p className="text-trovela-grey">{t("body")}</p>
      </div>
    </aside>
  );
}
