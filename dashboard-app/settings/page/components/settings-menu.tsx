/*
 * Draws the settings as navigation under headings, with signing out at the foot. The parent owns
 * the active section: a click only reports an id, and the highlight moves once `activeSection`
 * comes back changed. Items with children become a `MenuGroup`, whose only state of its own is
 * whether the user unfolded it.
 */
import { ChevronRight, LogOut } from "lucide-react";
import { useId, useState } from "react";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import type { SettingsMenuItem, SettingsSection } from "../rules/settings-menu-items";

/**
 * Shared by plain items, groups and their children; `lookOf` adds the colours for the active or
 * inactive state.
 */
const row = [
  "flex min-h-9 w-full cursor-pointer items-center gap-3 rounded-md px-3 max-sm:gap-2 max-sm:px-2.5 py-1.5 text-start font-medium text-sm",
  "outline-none transition-colors focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-1",
];
const lookOf = (isActive: boolean) =>
  cn(row, isActive ? "bg-trovela-navy text-trovela-creme" : "text-trovela-navy hover:bg-trovela-creme");

type SettingsMenuProps = {
  menuItems: readonly SettingsMenuItem[];
  /**
   * Compared with the `id` of an item. The `section` of an item is something else: the heading it
   * stands under, shown as text.
   */
  activeSection: SettingsSection;
  onSectionChange: (section: SettingsSection) => void;
  onSignOut: () => void;
  shellMode?: "default" | "full-height";
};

/** The sections of the settings under their headings, and the way out. */
export function SettingsMenu({
  menuItems,
  activeSection,
  onSectionChange,
  onSignOut,
  shellMode = "default",
}: SettingsMenuProps) {
  const t = useTranslations("common.actions");
  const tHeader = useTranslations("dashboardHeader.tabs");
  // Prefix for the heading ids that `aria-labelledby` points to, so that two menus on one page
  // would not clash.
  const id = useId();
  // A Set keeps the order of first appearance. Items under A, B, A give the headings A, B, with
  // both A items under the first, so they need not be neighbours. An empty heading still forms a
  // group, only without title and label.
  const headings = [...new Set(menuItems.map(({ section }) => section))];
  return (
    <nav
      aria-label={tHeader("settings")}
      className={cn(
        "flex shrink-0 flex-col bg-white shadow-sm lg:@3xl:w-(--sidebar-width)",
        shellMode === "full-height" ? "lg:@3xl:h-full" : "lg:@3xl:max-h-full",
      )}
    >
      <div className="thin-scrollbar flex min-h-0 flex-1 flex-col gap-4 overscroll-contain p-3 lg:@3xl:overflow-y-auto">
        {headings.map((heading, index) => (
          <section key={heading} aria-labelledby={heading ? `${id}-${index}` : undefined}>
            {heading && (
              <h2
                id={`${id}-${index}`}
                className="px-3 py-2 font-semibold text-trovela-grey text-xs uppercase max-sm:px-2.5"
              >
                {heading}
              </h2>
            )}
            <div className="grid grid-cols-2 gap-0.5 sm:grid-cols-3 lg:@3xl:grid-cols-1">
              {menuItems
                .filter(({ section }) => section === heading)
                .map((item) =>
                  item.children ? (
                    <MenuGroup key={item.id} item={item} activeSection={activeSection} onSelect={onSectionChange} />
                  ) : (
                    <button
                      key={item.id}
                      type="button"
                      aria-current={item.id === activeSection ? "page" : undefined}
                      onClick={() => onSectionChange(item.id)}
                      className={lookOf(item.id === activeSection)}
                    >
                      <item.icon aria-hidden="true" className="size-5 shrink-0 opacity-70" />
                      {item.label}
                    </button>
                  ),
                )}
            </div>
          </section>
        ))}
      </div>
      <div className="p-3 pt-0">
        <Button
          variant="ghost"
          size="chat"
          onClick={onSignOut}
          className="w-full justify-start gap-3 font-medium max-sm:gap-2 max-sm:px-2.5"
        >
          <LogOut aria-hidden="true" className="size-5 text-trovela-grey" />
          {t("signOut")}
        </Button>
      </div>
    </nav>
  );
}

type MenuGroupProps = {
  item: SettingsMenuItem;
  activeSection: SettingsSection;
  onSelect: (section: SettingsSection) => void;
};

/** Sections that belong together. The group with the open one stays open. */
function MenuGroup({ item, activeSection, onSelect }: MenuGroupProps) {
  const { id, label, icon: Icon, children = [] } = item;
  // Remembers the user's own choice apart from `isForced`, so a group unfolded by a click stays
  // open after they move to a section elsewhere. One that was open only because its section was
  // active folds again.
  const [isOpened, setOpened] = useState(false);
  // A child can be active without a click in here, for example when the parent starts with it. Its
  // group must then be open, or the current entry would be hidden.
  const isForced = id === activeSection || children.some((child) => child.id === activeSection);
  const isOpen = isForced || isOpened;
  return (
    <div className="flex flex-col gap-0.5">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => {
          // A forced group cannot be folded, so the click leaves the stored choice alone. On an
          // inactive, unfolded group it stores false, yet the selection below makes the group
          // active and keeps it open; it folds once the user goes elsewhere.
          if (!isForced) setOpened(!isOpened);
          // With a child active, a click on the group goes to the group's own section. If that is
          // already open, nothing is reported again.
          if (id !== activeSection) onSelect(id);
        }}
        className={lookOf(id === activeSection)}
      >
        <Icon aria-hidden="true" className="size-5 shrink-0 opacity-70" />
        {label}
        <ChevronRight
          aria-hidden="true"
          className={cn("ms-auto size-4 transition-transform", isOpen && "rotate-90 rtl:-rotate-90")}
        />
      </button>
      {isOpen &&
        children.map((child) => (
          <button
            key={child.id}
            type="button"
            aria-current={child.id === activeSection ? "page" : undefined}
            onClick={() => onSelect(child.id)}
            className={cn(lookOf(child.id === activeSection), "ps-11")}
          >
            {child.label}
          </button>
        ))}
    </div>
  );
}
