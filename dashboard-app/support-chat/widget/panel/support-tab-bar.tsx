/*
 * Draws the bar of tabs at the bottom of the panel. It holds no state: the parent says which tab
 * is active and switches views when onSelect reports an id.
 */
import type { LucideIcon } from "lucide-react";
import { cn } from "#ui/foundation";

export type SupportTab = {
  id: string;
  label: string;
  icon: LucideIcon;
  /**
   * Shown as a dot without the number, and zero or a missing count shows none. The number reaches
   * screen readers through badgeLabel; without that label the dot is hidden from them.
   */
  badgeCount?: number;
  badgeLabel?: string;
};

type SupportTabBarProps = {
  tabs: readonly SupportTab[];
  activeId: string;
  label: string;
  onSelect: (id: string) => void;
};

export function SupportTabBar({ tabs, activeId, label, onSelect }: SupportTabBarProps) {
  return (
    <nav aria-label={label} className="flex shrink-0 border-t bg-[var(--scw-surface,#fff)]">
      {tabs.map(({ id, label: name, icon: Icon, badgeCount = 0, badgeLabel }) => {
        // If activeId matches no tab, nothing is highlighted. The active tab is also marked with
        // aria-current, so it does not depend on colour alone.
        const isActive = id === activeId;
        return (
          <button
            key={id}
            type="button"
            aria-current={isActive ? "page" : undefined}
            onClick={() => onSelect(id)}
            className={cn(
              "flex flex-1 flex-col items-center gap-1 py-2.5 text-xs outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset",
              isActive ? "font-semibold text-[var(--scw-tab-active,#192338)]" : "text-trovela-grey",
            )}
          >
            <span className="relative">
              <Icon aria-hidden="true" className={cn("size-5", isActive && "fill-current/20")} />
              {badgeCount > 0 && (
                <span
                  {...(badgeLabel ? { role: "img", "aria-label": badgeLabel } : { "aria-hidden": true })}
                  className="absolute -end-1 -top-0.5 size-2 rounded-full bg-destructive"
                />
              )}
            </span>
            {name}
          </button>
        );
      })}
    </nav>
  );
}
