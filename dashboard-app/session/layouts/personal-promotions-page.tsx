/*
 * Shows the rewards of a private customer under two tabs. The chosen tab lives in the address
 * alone: selecting writes it there, the hook reads it back, and the result goes to the children as
 * an argument.
 */
import { Target, UserPlus } from "lucide-react";
import type { ReactNode } from "react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { SectionPage } from "../side-navigation/section-page";
import { type PromotionsSection, usePromotionsSection } from "./page-search";

/** What a private customer can earn: missions, and rewards for recommending the platform. */
export function PersonalPromotionsPage({ children }: { children: (section: PromotionsSection) => ReactNode }) {
  const t = useTranslations();
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const activeId = usePromotionsSection();

  // Copies the query, so unrelated parameters survive, but drops the mission and participation
  // opened in the section being left. Replacing the entry keeps the back button from stepping
  // through tabs.
  function select(id: string) {
    if (id === activeId) return;
    const query = new URLSearchParams(searchParams);
    query.set("section", id);
    query.delete("mission");
    query.delete("participation");
    router.replace(`${pathname}?${query}`, { scroll: false });
  }

  const items = [
    { id: "missions", label: t("missions.title"), icon: Target },
    { id: "referrals", label: t("settingsPage.menu.referrals"), icon: UserPlus },
  ];
  return (
    <SectionPage items={items} activeId={activeId} onSelect={select}>
      {children(activeId)}
    </SectionPage>
  );
}
