/*
 * Lays out sections and content: a sidebar beside a scrolling pane in wide windows, and a
 * navigation above the content in narrow ones. Both navigations are rendered and CSS shows one of
 * them, so they take the same items and activeId and report through the same filter. The parent
 * owns the open section; a click asks for a change, and the new activeId then moves the highlight
 * and the scroll position. Items with groups get foldable groups in narrow windows, others a flat
 * strip or grid.
 */
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { ControlCenterSidebar } from "./control-center-sidebar";
import { flatNavigation, isGrouped, type SideNavigationItem, type SideNavigationLeaf } from "./navigation-items";
import { useNarrowSidebar } from "./use-narrow-sidebar";
import { useSectionInView } from "./use-section-in-view";

export type FleetAdminWorkspaceShellProps = {
  items: readonly SideNavigationItem[];
  /**
   * May be the id of a top-level entry or of a child in a group; both navigations look for it in
   * either place.
   */
  activeId: string;
  onSectionChange: (id: string) => void;
  /** Whether the page serves a section; nothing else is ever asked of it. */
  isSection: (id: string) => boolean;
  children: ReactNode;
  /** In narrow windows: one row that scrolls, or a grid of so many columns. */
  mobileColumns?: "auto" | 3 | 4 | 5 | 6;
  /**
   * This caption and the next appear only when the items are grouped; the flat form does not use
   * them.
   */
  mobileGroupsLabel?: string;
  mobileTabsLabel?: string;
};

/** Frames the pages on which a fleet is run: sections beside the content, or above it in narrow windows. */
export function FleetAdminWorkspaceShell({ items, activeId, children, ...props }: FleetAdminWorkspaceShellProps) {
  const { onSectionChange, isSection, mobileColumns = "auto", mobileGroupsLabel, mobileTabsLabel } = props;
  const t = useTranslations("sideNavigation");
  // Stands between both navigations and the parent: an id that isSection refuses is dropped
  // without a word, so a new item has no effect until isSection accepts it.
  const pick = (id: string) => {
    if (isSection(id)) onSectionChange(id);
  };
  const pane = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each section begins at its top.
  useLayoutEffect(() => {
    // Runs before the browser paints, so the new section is not seen at the old scroll position.
    // The pane scrolls by itself only in wide windows.
    if (pane.current) pane.current.scrollTop = 0;
  }, [activeId]);
  return (
    <section className="w-full lg:grid lg:h-full lg:grid-cols-[auto_minmax(0,1fr)] lg:overflow-y-hidden">
      <ControlCenterSidebar items={items} activeId={activeId} onItemClick={pick} {...useNarrowSidebar()} />
      <div ref={pane} className="thin-scrollbar @container min-w-0 p-4 lg:min-h-0 lg:overflow-y-auto lg:p-6">
        <nav aria-label={t("sections")} className="mb-4 lg:hidden">
          {isGrouped(items) ? (
            <GroupedSections
              items={items}
              activeId={activeId}
              onPick={pick}
              groupsLabel={mobileGroupsLabel}
              tabsLabel={mobileTabsLabel}
            />
          ) : (
            <FlatSections items={flatNavigation(items)} activeId={activeId} onPick={pick} columns={mobileColumns} />
          )}
        </nav>
        <div ref={useSectionInView(activeId)} className="mx-auto w-full max-w-(--admin-width) max-lg:scroll-mt-20">
          {children}
        </div>
      </div>
    </section>
  );
}

const button = [
  "flex min-h-10 cursor-pointer items-center gap-2 rounded-md px-3 font-medium text-sm outline-none",
  "focus-visible:ring-2 focus-visible:ring-trovela-blue [&_svg]:size-4 [&_svg]:shrink-0",
];
/**
 * The two looks exclude each other; a button takes one of them, never both, since they set the
 * same colours.
 */
const chosen = "bg-trovela-navy text-trovela-creme";
const idle = "bg-trovela-creme text-trovela-navy hover:bg-white";
const caption = "mb-2 font-semibold text-caps text-trovela-grey uppercase";

type FlatSectionsProps = {
  items: readonly SideNavigationLeaf[];
  activeId: string;
  onPick: (id: string) => void;
  columns: NonNullable<FleetAdminWorkspaceShellProps["mobileColumns"]>;
};

/**
 * The class names are written out in full because Tailwind finds classes by scanning the source;
 * one put together from the number would get no styles. A new column count needs a line here as
 * well as in the props.
 */
const COLUMNS: Partial<Record<string, string>> = {
  3: "grid-cols-3",
  4: "grid-cols-4",
  5: "grid-cols-5",
  6: "grid-cols-6",
};

function FlatSections({ items, activeId, onPick, columns }: FlatSectionsProps) {
  // Needed to measure the strip and to find the open button in it by its aria-current attribute.
  const strip = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other sections, or another open one, move the strip.
  useEffect(() => {
    const row = strip.current;
    const current = row?.querySelector<HTMLElement>("[aria-current=page]");
    // Nothing to do without an open entry or when all buttons fit. A strip hidden in wide windows
    // measures 0 on both sides and stops here too.
    if (!row || !current || row.scrollWidth <= row.clientWidth) return;
    // Centres the open button: in a strip 300 wide, a button 100 wide at offset 500 gives 500 -
    // 200 / 2 = 400. The browser limits values beyond either end. The offset counts from the strip
    // only because the strip is positioned as relative.
    row.scrollLeft = current.offsetLeft - (row.clientWidth - current.offsetWidth) / 2;
  }, [activeId, items.map(({ id }) => id).join()]);
  return (
    <div
      ref={strip}
      className={
        columns === "auto"
          ? "relative -mx-4 flex gap-2 overflow-x-auto px-4 [scrollbar-width:none]"
          : cn("grid gap-2", COLUMNS[columns])
      }
    >
      {items.map(({ id, label, icon: Icon }) => (
        <button
          key={id}
          type="button"
          aria-current={id === activeId ? "page" : undefined}
          onClick={() => onPick(id)}
          className={cn(button, "shrink-0 whitespace-nowrap", id === activeId ? chosen : idle)}
        >
          <Icon aria-hidden="true" />
          {label}
        </button>
      ))}
    </div>
  );
}

type GroupedSectionsProps = {
  items: readonly SideNavigationItem[];
  activeId: string;
  onPick: (id: string) => void;
  groupsLabel: string | undefined;
  tabsLabel: string | undefined;
};

function GroupedSections({ items, activeId, onPick, groupsLabel, tabsLabel }: GroupedSectionsProps) {
  // Looks through children only, so a top-level entry has no group, even when it is the open one.
  const groupOf = (id: string) => items.find(({ children }) => children?.some((child) => child.id === id));
  // Uses null for "no group", the same value that a click on a plain entry sets.
  const activeGroup = groupOf(activeId)?.id ?? null;
  // The group being looked at, which may differ from the one with the open section. The effect
  // below puts it back when the section or the items array changes, so a parent that builds a new
  // array on a render folds what the user had just opened.
  const [openGroup, setOpenGroup] = useState(activeGroup);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the open group follows the open section, not the user's look around.
  useEffect(() => setOpenGroup(activeGroup), [activeId, activeGroup, items]);
  const expanded = items.find(({ id }) => id === openGroup);

  return (
    <>
      {groupsLabel && <p className={caption}>{groupsLabel}</p>}
      <div className="flex flex-wrap gap-2">
        {items.map(({ id, label, icon: Icon, children }) => {
          const isGroup = Boolean(children?.length);
          // A group is marked as chosen while one of its children is the open section, even if
          // another group is unfolded.
          const isCurrent = id === activeId || id === activeGroup;
          // The id has to match that of the panel below, which exists only while its group is
          // open.
          const group = { "aria-expanded": id === openGroup, "aria-controls": `mobile-nav-group-${id}` };
          return (
            <button
              key={id}
              type="button"
              {...(isGroup ? group : { "aria-current": isCurrent ? "page" : undefined })}
              onClick={() => {
                // A group only unfolds and leaves the section as it is; clicking it again keeps it
                // open. A plain entry closes the open group and asks for its section.
                setOpenGroup(isGroup ? id : null);
                if (!isGroup) onPick(id);
              }}
              className={cn(button, isCurrent ? chosen : id === openGroup ? "bg-white shadow-sm" : idle)}
            >
              <Icon aria-hidden="true" />
              {label}
            </button>
          );
        })}
      </div>
      {expanded?.children && (
        <div id={`mobile-nav-group-${expanded.id}`} className="mt-3 border-trovela-creme-dark border-y py-3">
          {tabsLabel && <p className={caption}>{tabsLabel}</p>}
          <div className="grid gap-2 sm:grid-cols-2">
            {expanded.children.map(({ id, label, icon: Icon }) => (
              <button
                key={id}
                type="button"
                aria-current={id === activeId ? "page" : undefined}
                onClick={() => onPick(id)}
                className={cn(
                  button,
                  "border text-start",
                  id === activeId
                    ? "border-trovela-navy bg-white shadow-sm"
                    : "border-transparent bg-trovela-creme hover:bg-white",
                )}
              >
                <Icon aria-hidden="true" />
                {label}
              </button>
            ))}
          </div>
        </div>
      )}
    </>
  );
}
