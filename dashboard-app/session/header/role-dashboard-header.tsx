/*
 * Lays out the bar: the logo, the strip of tabs, and a group of tools at the end. The role decides
 * everything that differs between workspaces: it picks the home and settings addresses from two
 * tables and is handed to `useDashboardTabs`, whose tabs go both to the strip and to `HeaderMenu`.
 * An inbox that is not a tab gets a link of its own among the tools.
 */
import { Inbox, Settings } from "lucide-react";
import { memo } from "react";
import { createLazyClientComponent, DashboardLink, usePathname } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Logo } from "#ui/media";
import { Hint } from "#ui/overlays";
import { CountBadge } from "./count-badge";
import { DASHBOARD_HOME_PATHS, DASHBOARD_SETTINGS_PATHS, type DashboardHeaderRole } from "./dashboard-tabs";
import { HeaderAgentEntry } from "./header-agent-entry";
import { headerButton } from "./header-button";
import { HeaderExtrasPlace } from "./header-extra";
import { HeaderMenu } from "./header-menu";
import { HeaderTabStrip } from "./header-tab-strip";
import { HeaderWorkspaceSwitcher } from "./header-workspace-switcher";
import { type HeaderTab, useDashboardTabs } from "./use-dashboard-tabs";

// Nothing is live before the first screen.
const LiveUpdatesNotice = createLazyClientComponent(
  async () => (await import("./live-updates-notice")).LiveUpdatesNotice,
  { isBehind: true },
);

/**
 * `href` is a plain string, so `memo` spares this link a render when the header renders again for
 * the same role. A change of page still reaches it, because the path comes from a hook inside.
 */
const SettingsLink = memo(function SettingsLink({ href }: { href: string }) {
  const t = useTranslations("dashboardHeader.tabs");
  // Compared by its beginning, so pages below the settings address mark the link as open too.
  const isOpen = usePathname().startsWith(href);
  return (
    <Hint
      label={t("settings")}
      render={<DashboardLink href={href} aria-label={t("settings")} aria-current={isOpen ? "page" : undefined} />}
      className={cn(headerButton, "hidden lg:flex")}
    >
      <Settings aria-hidden="true" className="size-4.5" />
    </Hint>
  );
});

/**
 * Only the icon is visible, so the name has to come from the hint and `aria-label`. With a count
 * above zero the label that speaks the count takes the place of the plain one. `relative` on the
 * link is what the badge in its corner is positioned against.
 */
function InboxLink({ inbox: { href, label, isActive, count, countLabel } }: { inbox: HeaderTab }) {
  return (
    <Hint
      label={label}
      render={
        <DashboardLink
          href={href}
          aria-label={count > 0 ? countLabel : label}
          aria-current={isActive ? "page" : undefined}
        />
      }
      className={cn(headerButton, "relative hidden lg:flex")}
    >
      <Inbox aria-hidden="true" className="size-4.5" />
      <CountBadge count={count} className="absolute -end-1 -top-1" />
    </Hint>
  );
}

/** A fleet has so many tabs that the workspace's name has to be brief for all of them to fit. */
const besideManyTabs = "lg:min-w-0 lg:max-w-36 xl:max-w-40 min-[90rem]:max-w-72";

/** The bar at the top of every workspace. */
export function RoleDashboardHeader({ activeRole }: { activeRole: DashboardHeaderRole }) {
  // `inbox` is undefined for roles without an inbox address in the table. Where it exists, it is
  // drawn as an icon here and also added as the last entry of the menu's list, since the strip
  // gets `tabs` alone.
  const { tabs, inbox } = useDashboardTabs(activeRole);
  const settingsHref = DASHBOARD_SETTINGS_PATHS[activeRole];

  // The strip is hidden below `lg`, and `ms-auto` on the group then keeps the tools at the end of
  // the bar. `fleet-driver` is a role apart from `fleet`, so it gets neither the agent entry nor
  // the narrower switcher.
  return (
    <header
      data-window-titlebar
      className={cn(
        "sticky top-0 z-30 flex h-(--dashboard-header-height) items-center border-trovela-creme-dark border-b bg-white",
        "px-4 lg:static xl:px-5",
      )}
    >
      <DashboardLink
        href={DASHBOARD_HOME_PATHS[activeRole]}
        className={cn(
          "me-2 w-10 shrink-0 overflow-hidden rounded-md outline-none xl:me-6 xl:w-auto",
          "focus-visible:ring-2 focus-visible:ring-trovela-blue",
        )}
      >
        {/* Where there is little room, only the logo's sign stays, which stands on its left. */}
        <span dir="ltr" className="block">
          <Logo className="max-w-none" />
        </span>
      </DashboardLink>
      <HeaderTabStrip tabs={tabs} />
      <div className="ms-auto flex shrink-0 items-center gap-2 ps-2">
        <LiveUpdatesNotice />
        {activeRole === "fleet" && <HeaderAgentEntry />}
        <HeaderExtrasPlace />
        {inbox && <InboxLink inbox={inbox} />}
        <SettingsLink href={settingsHref} />
        <HeaderWorkspaceSwitcher className={activeRole === "fleet" ? besideManyTabs : undefined} />
        <HeaderMenu tabs={inbox ? [...tabs, inbox] : tabs} settingsHref={settingsHref} />
      </div>
    </header>
  );
}
