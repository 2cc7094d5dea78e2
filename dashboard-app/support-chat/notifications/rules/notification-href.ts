/*
 * Maps an action to the address to open from the workspace given by `base`, or to undefined where
 * that workspace has no page for it. One switch handles the action types and passes lifecycle
 * actions to a second one over their keys. Small wrappers in both tie a path to the workspaces in
 * which it may be opened, so the path is built first and dropped if the workspace does not fit.
 */
import { rebookingPath } from "#app/orders";
import { buildAccountSelectPath, resolveWebOrigin } from "#app/runtime";
import { platformAccessPath } from "#app/runtime/navigation";
import type { LifecycleActionKey } from "./lifecycle-reminder";
import type { NotificationAction } from "./notification-action";

/** Where the paths of a workspace begin; the personal one has no name in them. */
export type WorkspaceBasePath = "" | "/business" | "/fleet" | "/driver";

const REVIEW_PATH = "/review";

/** The page to which a notice leads in the open workspace; nothing when it has none. */
export function notificationActionHref(
  action: NotificationAction | null | undefined,
  base: WorkspaceBasePath,
): string | undefined {
  if (!action) return undefined;
  const inFleet = (path: string) => (base === "/fleet" ? path : undefined);
  // Keeps an identifier from spilling into the query: "a&b" becomes "a%26b" and does not start a
  // new parameter.
  const id = encodeURIComponent;
  switch (action.type) {
    case "external_link":
      return action.url;
    case "mission": {
      // `URLSearchParams` encodes its values itself; applying `id` as well would encode them
      // twice.
      const query = new URLSearchParams({ mission: action.campaignId, section: "missions" });
      if (action.participationId) query.set("participation", action.participationId);
      return `${base}/promotions?${query}`;
    }
    case "conversation":
      return `${base}/inbox?conversationId=${id(action.conversationId)}`;
    case "order":
      // A dispatch order has a page only in the fleet workspace. Other orders open under the
      // current base, which for the personal one gives "/orders?orderId=…".
      return action.dispatch
        ? inFleet(`/fleet/dispatch?orderId=${id(action.orderId)}`)
        : `${base}/orders?orderId=${id(action.orderId)}`;
    case "tour":
      return inFleet(`/fleet/dispatch?tour=${id(action.tourId)}`);
    case "fleet_marketplace":
      return inFleet("/fleet/platform");
    case "tender":
      // The recipient must match the workspace: a fleet's tender gives no link under "/driver",
      // nor a driver's under "/fleet".
      if (action.recipientKind === "fleet") return inFleet(`/fleet/platform?tender=${id(action.tenderId)}`);
      return base === "/driver" ? `/driver/jobs?tender=${id(action.tenderId)}` : undefined;
    case "fleet_compliance":
    case "tax_details":
      return inFleet("/fleet/settings?section=organization-compliance");
    case "fleet_reliability":
      return inFleet("/fleet/fleet?tab=analytics&analyticsView=reliability");
    case "fleet_platform_access": {
      const { step, onlinePayment, organizationId } = action;
      const path = platformAccessPath(step, onlinePayment && { from: "direct-orders", purpose: "online-payment" });
      // Covers two cases at once: outside the fleet workspace `inFleet` gives undefined, and
      // inside it an action without an organization opens the plain path. Only what remains goes
      // through account selection, with the path as `returnTo`.
      if (base !== "/fleet" || !organizationId) return inFleet(path);
      return buildAccountSelectPath({ organizationId, type: "fleet", returnTo: path });
    }
    case "support_case":
      if (base === "/driver") return undefined;
      return `${base}/help?case=${id(action.issueId)}&order=${id(action.orderId)}`;
    case "rebook_order": {
      // The reference names its own organization, so the link goes through account selection
      // instead of relying on the one that is open.
      if (base !== "/business") return undefined;
      const { reference } = action;
      return buildAccountSelectPath({
        organizationId: reference.organizationId,
        returnTo: rebookingPath(reference),
      });
    }
    case "lifecycle_action":
      return lifecycleHref(action.actionKey, base);
    // Places such as driver_home, driver_documents, workspace_select and fleet_join end here. So
    // would a new action type, without a type error, until it gets its own case.
    default:
      return undefined;
  }
}

function lifecycleHref(actionKey: LifecycleActionKey, base: WorkspaceBasePath): string | undefined {
  const inFleet = (path: string) => (base === "/fleet" ? path : undefined);
  // The personal workspace is the empty string, so it has to be compared explicitly; a truthiness
  // test would leave it out.
  const asCustomer = (path: string) => (base === "" || base === "/business" ? path : undefined);
  // Gives a full address on the web origin, looked up at each call, since these pages lie outside
  // the workspace paths.
  const publicPage = (path: string) => `${resolveWebOrigin()}${path}`;
  switch (actionKey) {
    // These give the same path from each workspace, unlike the payout setup below, which needs
    // "/driver".
    case "driver.continue_application":
    case "driver.resolve_changes":
    case "driver.finish_identity_check":
      return "/onboarding/driver";
    case "driver.setup_payouts":
      return base === "/driver" ? "/driver/wallet?tab=account&intent=onboarding" : undefined;
    case "fleet.invite_driver":
    case "fleet.review_invitation":
      return inFleet("/fleet/fleet?tab=drivers");
    case "fleet.setup_billing":
      return inFleet("/fleet/billing");
    case "fleet.review_volume":
      return inFleet("/fleet/billing/plans");
    case "fleet.setup_payouts":
      return inFleet(platformAccessPath("payout"));
    case "fleet.create_order":
      return inFleet("/fleet/orders");
    case "fleet.use_platform":
      return inFleet("/fleet/platform");
    case "fleet.review_verification":
      return inFleet(platformAccessPath());
    case "customer.complete_profile":
      // An empty base is falsy, so "" leads to the personal form and "/business" to the business
      // one. "/fleet" and "/driver" also pick the business path, but `asCustomer` then drops it.
      return asCustomer(base ? "/onboarding/business" : "/onboarding/personal");
    case "customer.view_referrals":
      return asCustomer(`${base}/promotions?section=referrals`);
    case "customer.view_rewards":
      return asCustomer(`${base}/promotions?section=missions`);
    case "customer.welcome_terms":
      return asCustomer(`${base}/promotions`);
    case "customer.book_welcome":
    case "customer.book":
      return asCustomer(`${base}/order`);
    case "customer.review_google":
      // The page is public, yet the link is offered to customers only.
      return asCustomer(publicPage(REVIEW_PATH));
    case "support.contact":
      return publicPage("/contact");
    case "support.book_call":
      return publicPage("/book-call");
    case "driver.application_help":
      return publicPage("/help/delivery-driver/driver-application-and-activation");
    case "driver.first_order_help":
      return publicPage("/help/delivery-driver/driver-jobs-workflow");
    case "fleet.first_orders_help":
      return publicPage("/help/delivery-fleet/fleet-dispatch-claims-visibility");
    case "fleet.invite_team_help":
      return publicPage("/help/delivery-fleet/fleet-invite-team-members");
    default:
      return undefined;
  }
}
