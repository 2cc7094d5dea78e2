/*
 * Shows the tabs as a list in a bottom sheet, opened by a button that disappears from the `lg`
 * breakpoint up. One piece of state, `isOpen`, drives the button's label, the loading of the
 * sheet's code and the sheet itself. The button, the sheet's own closing and a click on a link all
 * change that state.
 */
import { Menu, Settings } from "lucide-react";
import { useState } from "react";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn, useLateCode } from "#ui/foundation";
import { loadBottomSheet } from "#ui/overlays";
import { CountBadge } from "./count-badge";
import { headerButton } from "./header-button";
import type { HeaderTab } from "./use-dashboard-tabs";

/**
 * Shared by the tab links and the settings link, so that they keep the same height and focus ring.
 */
const row = [
  "flex min-h-11 items-center gap-3 rounded-md px-3 font-medium outline-none hover:bg-trovela-creme",
  "focus-visible:ring-2 focus-visible:ring-trovela-blue",
];

type HeaderMenuProps = { tabs: HeaderTab[]; settingsHref: string };

/** The tabs for narrow windows. */
export function HeaderMenu({ tabs, settingsHref }: HeaderMenuProps) {
  const t = useTranslations("dashboardHeader");
  const [isOpen, setOpen] = useState(false);
  // The sheet's code is requested by `isOpen`; until it arrives `sheet` is empty and the button
  // stands alone.
  const sheet = useLateCode(loadBottomSheet, isOpen);
  // Passed to the links, because the header may stay mounted across a navigation and would keep
  // the sheet open over the new page.
  const close = () => setOpen(false);
  // Adds up the counts for the badge on the button: 40 and 70 make 110, which the badge shows as
  // 99+. Without tabs the sum is 0 and no badge appears.
  const waiting = tabs.reduce((sum, { count }) => sum + count, 0);

  return (
    <>
      <button
        type="button"
        aria-label={isOpen ? t("menu.close") : t("menu.open")}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className={cn(headerButton, "relative lg:hidden")}
      >
        <Menu aria-hidden="true" className="size-5" />
        <CountBadge count={waiting} className="absolute -end-1 -top-1" />
      </button>
      {sheet && (
        <sheet.BottomSheet open={isOpen} onOpenChange={setOpen} title={t("menu.title")}>
          <nav className="flex flex-col gap-1">
            {tabs
              .filter(({ isDisabled }) => !isDisabled)
              .map(({ id, href, label, isActive, count, countLabel }) => (
                <DashboardLink
                  key={id}
                  href={href}
                  onClick={close}
                  aria-current={isActive ? "page" : undefined}
                  aria-label={count > 0 ? countLabel : undefined}
                  className={cn(row, isActive && "bg-trovela-navy text-trovela-creme hover:bg-trovela-navy")}
                >
                  {label}
                  <CountBadge count={count} />
                </DashboardLink>
              ))}
            <DashboardLink href={settingsHref} onClick={close} className={cn(row)}>
              <Settings aria-hidden="true" className="size-5 text-trovela-grey" />
              {t("tabs.settings")}
            </DashboardLink>
          </nav>
        </sheet.BottomSheet>
      )}
    </>
  );
}
