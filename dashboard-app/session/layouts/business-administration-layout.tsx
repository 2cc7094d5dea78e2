/*
 * Puts a side navigation beside the analytics, favorites and promotions pages of a business. The
 * address decides which entry is active, and picking an entry only changes the address, so no
 * selection is kept in state here. Missions and referrals share one path and are told apart by the
 * `section` parameter.
 */
import { ChartColumn, Gift, Heart, Target, UserPlus } from "lucide-react";
import type { ReactNode } from "react";
import { useDashboardLocation, useDashboardRouter, useOnboardingStatus } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { fleetModuleEnabled } from "../access/entitlements";
import { flatNavigation, type SideNavigationItem } from "../side-navigation/navigation-items";
import { SectionPage } from "../side-navigation/section-page";
import { usePromotionsSection } from "./page-search";

const PROMOTIONS = "/business/promotions";
/**
 * `promotions` has no target, being only the parent of two entries, and `select` ignores ids
 * without one.
 */
const TARGETS: Partial<Record<string, string>> = {
  analytics: "/business/analytics",
  favorites: "/business/favorites",
  missions: `${PROMOTIONS}?section=missions`,
  referrals: `${PROMOTIONS}?section=referrals`,
};

/** The pages on which a business looks after itself, with their side navigation. */
export function BusinessAdministrationLayout({ children }: { children: ReactNode }) {
  const t = useTranslations();
  const { pathname } = useDashboardLocation();
  const router = useDashboardRouter();
  const promotionsSection = usePromotionsSection();
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;

  const items: SideNavigationItem[] = [
    { id: "analytics", label: t("businessDashboardHeader.tabs.analytics"), icon: ChartColumn },
    { id: "favorites", label: t("businessDashboardHeader.tabs.favorites"), icon: Heart },
    {
      id: "promotions",
      label: t("businessDashboardHeader.tabs.promotions"),
      icon: Gift,
      children: [
        { id: "missions", label: t("missions.title"), icon: Target },
        { id: "referrals", label: t("settingsPage.menu.referrals"), icon: UserPlus },
      ],
    },
  ];
  // Favorites need the `platform_orders` module. Only the shown list is narrowed: the active entry
  // is still looked up among all items.
  const shown = items.filter(({ id }) => id !== "favorites" || fleetModuleEnabled(entitlements, "platform_orders"));

  const isInPromotions = pathname.startsWith(PROMOTIONS);
  // The path holds no query, so within promotions the section has to come from the search.
  // Elsewhere the first entry whose target begins the path wins: `/business/favorites/7` gives
  // `favorites`, and a path without a match gives `analytics`.
  const activeId = isInPromotions
    ? promotionsSection
    : (flatNavigation(items).find(({ id }) => TARGETS[id] && pathname.startsWith(TARGETS[id]))?.id ?? "analytics");

  function select(id: string) {
    const target = TARGETS[id];
    if (!target || id === activeId) return;
    // Moving between missions and referrals replaces the history entry, so going back leaves
    // promotions instead of stepping through its sections.
    if (isInPromotions && target.startsWith(PROMOTIONS)) router.replace(target, { scroll: false });
    else router.push(target);
  }

  return (
    <SectionPage items={shown} activeId={activeId} onSelect={select}>
      {children}
    </SectionPage>
  );
}
