/*
 * Finds out which cached queries a lifecycle notification makes outdated, and reloads them. The
 * action key is read from the notification's data, refreshFor turns it into query keys, and each
 * of these goes to reloadQueries. The boolean tells the caller whether the notification was dealt
 * with here.
 */
import type { QueryClient, QueryKey } from "@tanstack/react-query";
import { ONBOARDING_STATUS_QUERY_KEY, reloadQueries } from "#app/runtime";
import { fleetGettingStartedQueryKey } from "#app/runtime/queries";
import {
  invalidateDashboardInboxUnreadSummaries,
  type LifecycleActionKey,
  lifecycleActionKeyOf,
} from "#app/support-chat/notifications";
import { fleetMarketplaceReadinessQueryKey } from "#app/verification/readiness";

type RefreshScope = { organizationId: string | undefined; userId: string };
/**
 * With followUp, the onboarding status and the unread summaries are reloaded too. Leaving out
 * handled means true.
 */
type Refresh = { keys: readonly QueryKey[]; followUp?: true; handled?: false };

/** What a reminder asks for shows in these places once it is done. */
function refreshFor(actionKey: LifecycleActionKey, { organizationId = "none", userId }: RefreshScope): Refresh {
  // These keys have to equal those under which the data is cached, down to the fallbacks "none"
  // and "anonymous". A key that differs would leave old data on the screen.
  const drivers: QueryKey = ["fleet-drivers", organizationId];
  const orders: QueryKey = fleetGettingStartedQueryKey(organizationId);
  const features: QueryKey = ["fleet-platform-features"];
  switch (actionKey) {
    case "fleet.use_platform":
    case "fleet.review_verification":
      return { keys: [features, fleetMarketplaceReadinessQueryKey(organizationId), drivers], followUp: true };
    case "driver.continue_application":
    case "driver.resolve_changes":
    case "driver.setup_payouts":
    case "driver.finish_identity_check":
      return {
        keys: [
          ["dashboard-driver-onboarding", userId || "anonymous"],
          ["driver-payout-requirements", userId || "anonymous", organizationId],
        ],
      };
    case "fleet.invite_driver":
    case "fleet.review_invitation":
      return {
        keys: [
          drivers,
          ["fleet-driver-invitations", organizationId],
          ["membership-access-requests", organizationId],
          orders,
        ],
      };
    case "fleet.setup_billing":
    case "fleet.review_volume":
    case "fleet.setup_payouts":
      return {
        keys: [["fleet-subscription", organizationId], ["organization-billing-config", organizationId], orders],
      };
    case "fleet.create_order":
      return { keys: [orders], followUp: true };
    case "customer.complete_profile":
      return { keys: [["dashboard-driver-onboarding", userId || "anonymous"]] };
    case "customer.book_welcome":
    case "customer.book":
    case "customer.rebook":
      return { keys: [], followUp: true };
    case "driver.go_online":
      // Reloads nothing and reports false, just as for data without an action key.
      return { keys: [], handled: false };
    default:
      // Reloads nothing either, but still counts as handled, because handled is left out.
      return { keys: [] };
  }
}

/** Reads anew what a reminder was about. Tells whether it was one that the inbox knows. */
export function refreshAfterLifecycleNotification(
  queryClient: QueryClient,
  data: unknown,
  scope: RefreshScope,
): boolean {
  const actionKey = lifecycleActionKeyOf(data, "dashboard");
  if (!actionKey) return false;
  const { keys, followUp, handled = true } = refreshFor(actionKey, scope);
  // For "fleet.create_order" this gives two keys, the one for orders and the onboarding status;
  // for "customer.book" the onboarding status alone.
  const all = followUp ? [...keys, ONBOARDING_STATUS_QUERY_KEY] : keys;
  for (const queryKey of all) reloadQueries(queryClient, { queryKey });
  if (followUp) invalidateDashboardInboxUnreadSummaries(queryClient);
  return handled;
}
