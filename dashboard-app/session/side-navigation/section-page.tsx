/*
 * Lays out a page of sections with two ways to pick one: the sidebar, and tabs above the content.
 * Both receive the same activeId and report through the same onSelect, so the parent holds the
 * choice and nothing is remembered here.
 */
import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { ControlCenterSidebar } from "./control-center-sidebar";
import { flatNavigation, type SideNavigationItem } from "./navigation-items";
import { SectionTabs } from "./section-tabs";
import { useNarrowSidebar } from "./use-narrow-sidebar";

type SectionPageProps = {
  items: readonly SideNavigationItem[];
  activeId: string;
  onSelect: (id: string) => void;
  children: ReactNode;
};

/** A page of sections: on its left in wide windows, above it in narrow ones. The content scrolls by itself. */
export function SectionPage({ items, activeId, onSelect, children }: SectionPageProps) {
  const t = useTranslations("sideNavigation");
  // The tabs show one flat row of entries, and none at all for a single entry. Three entries look
  // up sm:grid-cols-3; two or five find nothing in that table and stay at two columns.
  const entries = flatNavigation(items);
  return (
    <div className="lg:grid lg:h-full lg:min-h-0 lg:grid-cols-[auto_minmax(0,1fr)]">
      <ControlCenterSidebar items={items} activeId={activeId} onItemClick={onSelect} {...useNarrowSidebar()} />
      <div className="thin-scrollbar @container flex min-w-0 flex-col gap-4 p-4 lg:min-h-0 lg:overflow-y-auto lg:p-6">
        {entries.length > 1 && (
          <SectionTabs
            label={t("sections")}
            items={entries}
            activeId={activeId}
            onSelect={onSelect}
            className={cn("grid-cols-2", { 3: "sm:grid-cols-3", 4: "sm:grid-cols-4" }[entries.length])}
          />
        )}
        <div className="mx-auto w-full max-w-(--admin-width)">{children}</div>
      </div>
    </div>
  );
}
