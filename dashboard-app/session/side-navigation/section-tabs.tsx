/*
 * Renders a navigation bar of buttons, one for each section, and hides it from the lg breakpoint
 * upwards. A click hands the item's id to the parent, and the highlight moves once the parent
 * passes that id back as activeId.
 */
import { cn } from "#ui/foundation";
import type { SideNavigationLeaf } from "./navigation-items";

type SectionTabsProps = {
  label: string;
  items: readonly SideNavigationLeaf[];
  /**
   * Compared with each item's id; a value that matches none leaves all buttons unmarked.
   */
  activeId: string;
  onSelect: (id: string) => void;
  /**
   * Brings the number of columns: the nav sets a grid without any, so the buttons stack without
   * it.
   */
  className?: string;
};

/** The sections above a page, where the window has no room for the side navigation. */
export function SectionTabs({ label, items, activeId, onSelect, className }: SectionTabsProps) {
  return (
    <nav aria-label={label} className={cn("grid gap-1 rounded-lg bg-white p-1 shadow-xs lg:hidden", className)}>
      {items.map(({ id, label: name, icon: Icon }) => (
        <button
          key={id}
          type="button"
          aria-current={id === activeId ? "page" : undefined}
          onClick={() => onSelect(id)}
          className={cn(
            "flex min-h-11 cursor-pointer items-center justify-center gap-2 rounded-md px-3 font-medium text-sm",
            "outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue",
            id === activeId ? "bg-trovela-navy text-trovela-creme" : "text-trovela-navy hover:bg-trovela-creme",
          )}
        >
          <Icon aria-hidden="true" className="size-4 shrink-0" />
          <span className="truncate">{name}</span>
        </button>
      ))}
    </nav>
  );
}
