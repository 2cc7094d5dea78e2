import { useEffect, useRef } from "react";
import { DashboardLink, useIdlePage } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn, useScrollEdges } from "#ui/foundation";
import { CountBadge } from "./count-badge";
import type { HeaderTab } from "./use-dashboard-tabs";

const tabLook =
  "relative flex h-full shrink-0 items-center gap-1.5 whitespace-nowrap px-2.25 font-medium text-sm text-trovela-grey outline-none transition-colors min-[90rem]:px-3";

/** The tabs in one row. Where they don't fit, the row scrolls, the open tab in view. */
export function HeaderTabStrip({ tabs }: { tabs: HeaderTab[] }) {
  const t = useTranslations("dashboardHeader");
  const strip = useRef<HTMLElement>(null);
  const { mask } = useScrollEdges(strip, tabs.length);
  const activeId = tabs.find(({ isActive }) => isActive)?.id;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another open tab is what has to come into view.
  useEffect(() => {
    const row = strip.current;
    if (!row) return;
    // Tells the width once the new page is laid out, and again when a button beside the tabs takes room.
    const observer = new ResizeObserver(() => {
      const active = row.querySelector<HTMLElement>("[aria-current]");
      if (active) row.scrollLeft = active.offsetLeft - (row.clientWidth - active.offsetWidth) / 2;
    });
    observer.observe(row);
    return () => observer.disconnect();
  }, [activeId, tabs.length]);

  return (
    <nav
      ref={strip}
      aria-label={t("menu.title")}
      style={{ maskImage: mask }}
      className="relative hidden h-full min-w-0 flex-1 overflow-x-auto [scrollbar-width:none] lg:flex"
    >
      {tabs.map(({ id, href, label, isActive, isDisabled, count, countLabel }) =>
        isDisabled ? (
          <button key={id} type="button" disabled className={cn(tabLook, "cursor-default opacity-50")}>
            {label}
          </button>
        ) : (
          <TabLink key={id} href={href} {...{ label, isActive, count, countLabel }} />
        ),
      )}
    </nav>
  );
}

type TabLinkProps = Pick<HeaderTab, "href" | "label" | "isActive" | "count" | "countLabel">;

/** The tabs are where most people go next, so the code of their pages comes before they are clicked. */
function TabLink({ href, label, isActive, count, countLabel }: TabLinkProps) {
  useIdlePage(href);
  return (
    <DashboardLink
      href={href}
      aria-current={isActive ? "page" : undefined}
      aria-label={count > 0 ? countLabel : undefined}
      className={cn(
        tabLook,
        "hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset",
        isActive && [
          "font-semibold text-trovela-navy after:absolute after:inset-x-2.25 after:bottom-0 after:h-0.75",
          "after:rounded-t-sm after:bg-trovela-navy min-[90rem]:after:inset-x-3",
        ],
      )}
    >
      {label}
      <CountBadge count={count} />
    </DashboardLink>
  );
}
