/*
 * Works out which tabs the header shows for a role and how each one stands: its label, whether it
 * is open or disabled, and its unread count. The path, the onboarding status, the member's roles
 * and the counts from the context are gathered first. `visibleDashboardTabs` then chooses the
 * tabs, and the result is mapped to plain data for the header to draw.
 */
import { useContext } from "react";
import {
  getDashboardRuntimeConfig,
  isDashboardRuntimeConfigured,
  isFacilityOperationsEnabled,
  useDestination,
  useOnboardingStatus,
} from "#app/runtime";
import { useSomeTranslations } from "#ui/environment";
import { useActiveMemberRoles } from "../access/active-member-roles";
import {
  activeDashboardTab,
  DASHBOARD_INBOX_PATHS,
  type DashboardHeaderRole,
  visibleDashboardTabs,
} from "./dashboard-tabs";
import { isFleetDriverViewAvailable } from "./fleet-driver-view";
import { HeaderCountsContext } from "./header-counts";

export type HeaderTab = {
  id: string;
  href: string;
  label: string;
  isActive: boolean;
  /** Shown, though the organization's plan lacks it. */
  isDisabled: boolean;
  /**
   * Zero on every tab but the inbox. `countLabel` is missing there, so read it only when the count
   * is above zero.
   */
  count: number;
  countLabel?: string;
};

/** The header's tabs as this member sees them now, and the inbox where it is none of them. */
export function useDashboardTabs(role: DashboardHeaderRole): { tabs: HeaderTab[]; inbox: HeaderTab | undefined } {
  const t = useSomeTranslations("", "dashboardHeader", "businessDashboardHeader", "driverHeader", "fleetHeader");
  const pathname = useDestination();
  const { inboxUnread = 0 } = useContext(HeaderCountsContext);
  const { data: status } = useOnboardingStatus();
  const { roles } = useActiveMemberRoles(role === "business" || role === "fleet");
  const activeId = activeDashboardTab(pathname, role);

  const organizationId = status?.activeOrganizationId;
  // False until the status has been read, so `my-jobs` can join the tabs a moment after the
  // others.
  const mayDrive = Boolean(status && organizationId && isFleetDriverViewAvailable(organizationId, status));
  // Each condition yields an id or `false`, and the filter keeps the ids. For a member who may not
  // drive, with facility operations enabled, this leaves `my-jobs` and `ai`.
  const hidden = [
    !mayDrive && "my-jobs",
    !isFacilityOperationsEnabled() && "operations",
    // The agent has a place of its own in the header.
    "ai",
  ].filter((id) => id !== false);

  // Shared by the inbox tab and the separate inbox below, so both show the same number.
  const unread = { count: inboxUnread, countLabel: t("dashboardHeader.tabs.inboxUnread", { count: inboxUnread }) };
  const tabs = visibleDashboardTabs(role, { entitlements: status?.organizationEntitlements, roles, hidden });
  // Only roles with an address here get the separate inbox. It is built by hand, as it does not
  // pass through `visibleDashboardTabs`.
  const inboxPath = DASHBOARD_INBOX_PATHS[role];
  return {
    tabs: tabs.map(({ tab: { id, href, label }, isDisabled }) => ({
      id,
      href,
      label: t(label),
      isActive: id === activeId,
      isDisabled,
      ...(id === "inbox" ? unread : { count: 0 }),
    })),
    inbox: inboxPath
      ? {
          id: "inbox",
          href: inboxPath,
          label: t("dashboardHeader.tabs.inbox"),
          isActive: pathname.startsWith(inboxPath),
          isDisabled: false,
          ...unread,
        }
      : undefined,
  };
}

/** Whether the agent has a page of its own here, beside its drawer. */
export const isAgentPageEnabled = (): boolean =>
  isDashboardRuntimeConfigured() && getDashboardRuntimeConfig().trovelaAiPageEnabled;
