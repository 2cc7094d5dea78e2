/*
 * Draws the side navigation of wide windows, either at full width with groups that fold or as a
 * narrow column of icons. An entry counts as open by activeId or by the path, and the group around
 * it is unfolded when the open entry moves into it. Width and open groups are local state that the
 * user can change; two remembered values tell when the props or the path have moved on and that
 * state must follow. Clicks only report an id, and the parent does the navigating.
 */
import { ChevronDown, PanelLeftClose, PanelLeftOpen } from "lucide-react";
import { useState } from "react";
import { usePathname } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Hint } from "#ui/overlays";
import { isActiveEntry, type SideNavigationItem, type SideNavigationLeaf } from "./navigation-items";

/**
 * Shared by the toggle, the group headings and the entries, so that they keep one height and one
 * focus ring.
 */
const row = [
  "flex min-h-9 w-full shrink-0 cursor-pointer items-center gap-3 rounded-md px-3 py-1.5 text-start font-medium text-sm",
  "outline-none transition-colors focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-1",
];

export type ControlCenterSidebarProps = {
  items: readonly SideNavigationItem[];
  activeId?: string | undefined;
  onItemClick?: ((id: string) => void) | undefined;
  collapsible?: boolean;
  /** How it stands until somebody turns it. When this changes, it follows. */
  defaultCollapsed?: boolean;
};

/** The sections of a workspace's page, on its left in wide windows. */
export function ControlCenterSidebar({
  items,
  activeId,
  onItemClick,
  collapsible = false,
  defaultCollapsed = false,
}: ControlCenterSidebarProps) {
  const t = useTranslations("sideNavigation");
  const pathname = usePathname();
  const isActive = (entry: SideNavigationLeaf) => isActiveEntry(entry, { activeId, pathname });
  // A sidebar that is not collapsible has no toggle, so it must not start collapsed: nobody could
  // open it.
  const standsCollapsed = collapsible && defaultCollapsed;
  const [isCollapsed, setCollapsed] = useState(standsCollapsed);
  // The default last taken over, not the present state. If the user collapses a sidebar whose
  // default is false, this stays false and the choice holds; once the default turns true and then
  // false again, the sidebar is open.
  const [followed, follow] = useState(standsCollapsed);
  if (standsCollapsed !== followed) {
    // Setting state during render makes React render again before it shows anything. This line
    // ends the loop, since the next pass finds both values equal.
    follow(standsCollapsed);
    setCollapsed(standsCollapsed);
  }
  // The first group with an open child, or undefined when the open entry stands outside the
  // groups.
  const activeGroup = items.find(({ children }) => children?.some(isActive))?.id;
  const [openGroups, setOpenGroups] = useState(activeGroup ? [activeGroup] : []);
  // A link or the way back can lead into a group that is still closed.
  const [followedGroup, followGroup] = useState(activeGroup);
  if (activeGroup !== followedGroup) {
    followGroup(activeGroup);
    // Adds to the open groups and closes none: with ["a"] open, moving into "b" gives ["a", "b"].
    // While the open entry stays within one group this does not run, so the user can fold that
    // group.
    if (activeGroup && !openGroups.includes(activeGroup)) setOpenGroups([...openGroups, activeGroup]);
  }
  // Works from the latest state, so quick clicks in a row do not undo each other.
  const toggleGroup = (id: string) =>
    setOpenGroups((open) => (open.includes(id) ? open.filter((other) => other !== id) : [...open, id]));

  // Used at the top level and inside groups. The key is set here because the results land in
  // mapped lists.
  const leaf = (entry: SideNavigationLeaf, isIndented = false) => (
    <SidebarLeaf
      key={entry.id}
      entry={entry}
      isActive={isActive(entry)}
      isCollapsed={isCollapsed}
      isIndented={isIndented}
      onSelect={() => onItemClick?.(entry.id)}
    />
  );
  const toggleLabel = isCollapsed ? t("expand") : t("collapse");
  const ToggleIcon = isCollapsed ? PanelLeftOpen : PanelLeftClose;

  return (
    <nav
      aria-label={t("sections")}
      className={cn(
        "thin-scrollbar hidden h-full shrink-0 flex-col gap-0.5 overflow-y-auto overscroll-contain bg-white shadow-sm",
        "transition-[width] duration-(--motion-drawer) lg:flex",
        isCollapsed ? "w-14 p-2" : "w-(--sidebar-width) p-3",
      )}
    >
      {collapsible && (
        <Hint
          label={toggleLabel}
          side="inline-end"
          render={
            <button
              type="button"
              aria-label={toggleLabel}
              aria-expanded={!isCollapsed}
              onClick={() => setCollapsed(!isCollapsed)}
            />
          }
          className={cn(row, "w-auto self-end px-2.5 text-trovela-grey hover:bg-trovela-creme")}
        >
          <ToggleIcon aria-hidden="true" className="size-5" />
        </Hint>
      )}
      {items.map((item) => {
        const { id, label, icon: Icon, children } = item;
        // A group with an empty list of children is drawn as a plain entry and can be clicked like
        // one.
        if (!children?.length) return leaf(item);
        // The icon column has no headings: the children stand directly in it, without indent and
        // whether or not their group is open.
        if (isCollapsed) return children.map((child) => leaf(child));
        const isOpen = openGroups.includes(id);
        return (
          <div key={id} className="flex flex-col gap-0.5">
            <button
              type="button"
              aria-expanded={isOpen}
              onClick={() => toggleGroup(id)}
              className={cn(row, "hover:bg-trovela-creme", children.some(isActive) && "font-bold")}
            >
              <Icon aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
              <span className="min-w-0 wrap-break-word">{label}</span>
              <ChevronDown
                aria-hidden="true"
                className={cn("ms-auto size-4 shrink-0 text-trovela-grey transition-transform", isOpen && "rotate-180")}
              />
            </button>
            {isOpen && children.map((child) => leaf(child, true))}
          </div>
        );
      })}
    </nav>
  );
}

type SidebarLeafProps = {
  entry: SideNavigationLeaf;
  isActive: boolean;
  isCollapsed: boolean;
  isIndented: boolean;
  onSelect: () => void;
};

function SidebarLeaf({ entry, isActive, isCollapsed, isIndented, onSelect }: SidebarLeafProps) {
  // Without a badge the number is 0 and nothing is drawn. 99 is shown as it is, 100 becomes "99+".
  const { label, icon: Icon, badge = 0, badgeLabel } = entry;
  const look = cn(
    row,
    isActive ? "bg-trovela-navy text-trovela-creme" : "text-trovela-navy hover:bg-trovela-creme",
    isIndented && "ps-6",
    isCollapsed && "justify-center px-0",
  );
  const icon = <Icon aria-hidden="true" className={cn("size-5 shrink-0", !isActive && "text-trovela-grey")} />;
  // With undefined React leaves the attribute out, so assistive technology hears of a current page
  // only on open entries.
  const current = isActive ? "page" : undefined;
  // Here only the icon is visible, so the label moves into the hint and the aria-label; the badge
  // is not shown.
  if (isCollapsed) {
    return (
      <Hint
        label={label}
        side="inline-end"
        render={<button type="button" aria-label={label} aria-current={current} onClick={onSelect} />}
        className={look}
      >
        {icon}
      </Hint>
    );
  }
  return (
    <button type="button" aria-current={current} onClick={onSelect} className={look}>
      {icon}
      <span className="min-w-0 wrap-break-word">{label}</span>
      {badge > 0 && (
        <span
          role="status"
          aria-label={badgeLabel}
          className={cn(
            "ms-auto inline-flex h-4.5 min-w-4.5 shrink-0 items-center justify-center rounded-full px-1",
            "font-semibold text-[10px] tabular-nums leading-none",
            isActive ? "bg-white/20 text-white" : "bg-trovela-navy text-white",
          )}
        >
          {badge > 99 ? "99+" : badge}
        </span>
      )}
    </button>
  );
}
