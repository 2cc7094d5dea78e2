/*
 * Turns what is known about a new fleet into the ordered list of its first steps, with at most one
 * marked as next. describeItems works out state, link and hint for every possible step, whether
 * listed or not. buildGettingStartedItems then picks the ids that suit the fleet, chooses the next
 * one from the platform's suggestion or the first open step, and joins the two. Nothing is fetched
 * or stored here, so the same input gives the same list.
 */
import type { FleetProfile } from "#app/fleet/settings";
import { fleetModuleEnabled } from "#app/session";
import { joinFacts } from "#sdk/locale";
import type { FleetNextAction, GettingStartedSignals } from "../status";

export type GettingStartedItemId =
  | "platform_access"
  | "invitation_pending"
  | "review_billing"
  | "confirm_document_details"
  | "invite_driver"
  | "add_vehicle"
  | "create_first_order"
  | "browse_marketplace"
  | "publish_booking_page"
  | "setup_pod";

export type GettingStartedHint = "needs_driver" | "missing_vehicle_types" | "needs_platform_access" | "in_review";

export type GettingStartedItem = {
  id: GettingStartedItemId;
  /** Nothing while it is not known. */
  state: "done" | "todo" | "locked" | undefined;
  /**
   * Left out where there is nowhere to go yet, as for a locked create_first_order or
   * browse_marketplace.
   */
  href?: string | undefined;
  /** Whether done shows as a tick. */
  checkable: boolean;
  hint?: GettingStartedHint | undefined;
  hintValues?: { types: string } | undefined;
  isNext?: true;
};

/** How far the fleet's application for the marketplace is. */
export type PlatformAccessState = "done" | "in_review" | "open";

/**
 * Undefined mostly means not known yet, and several steps pass it on as an undefined state instead
 * of claiming that something is still to do.
 */
export type GettingStartedInput = {
  goal: FleetProfile["goal"];
  entitlements: Parameters<typeof fleetModuleEnabled>[0];
  signals: GettingStartedSignals | undefined;
  /** The fleet takes orders of the platform. */
  platformRelevant?: boolean;
  canCreateOrder?: boolean | undefined;
  canUseMarketplace?: boolean | undefined;
  platformAccess: PlatformAccessState | undefined;
  /** Names of vehicle types that the fleet has chosen and has no vehicle of. */
  missingVehicleTypes: readonly string[];
  isLoadingVehicleTypes: boolean;
  vehicleCount: number | null | undefined;
  isIssuerReady: boolean | undefined;
  hasBookingPage: boolean | undefined;
  nextAction: FleetNextAction | null;
};

export const PLANS_PATH = "/fleet/billing/plans";

/**
 * The satisfies clause makes the compiler demand an item for each goal, so a goal added to the
 * profile fails to build until it is mapped here.
 */
const GOAL_ITEMS = {
  dispatch_own_drivers: "create_first_order",
  marketplace_orders: "browse_marketplace",
  booking_pages: "publish_booking_page",
  digital_pod: "setup_pod",
} as const satisfies Record<NonNullable<FleetProfile["goal"]>, GettingStartedItemId>;

/**
 * Several actions may lead to one item: setup_payouts and review_verification both end at
 * platform_access.
 */
const NEXT_ACTION_ITEMS: Record<FleetNextAction, GettingStartedItemId> = {
  invite_driver: "invite_driver",
  review_invitation: "invitation_pending",
  setup_billing: "review_billing",
  setup_payouts: "platform_access",
  create_order: "create_first_order",
  use_platform: "browse_marketplace",
  review_verification: "platform_access",
};

/**
 * Suggestions for these are turned down when the fleet does not take platform orders, since its
 * list leaves them out.
 */
const PLATFORM_ITEMS: readonly GettingStartedItemId[] = ["platform_access", "browse_marketplace"];

const stateOf = (isDone: boolean | undefined) => (isDone === undefined ? undefined : isDone ? "done" : "todo");

/** The first things to do in a new fleet, in their order, with the one to do next. */
export function buildGettingStartedItems(input: GettingStartedInput): GettingStartedItem[] {
  const { signals, platformRelevant = false, nextAction, goal } = input;
  // Undefined while the signals are missing. A dispatcher counts as a driver only for a fleet
  // without platform orders: with 0 drivers and 1 dispatcher this is true there, but false for a
  // platform fleet, whose invite_driver item then carries the needs_driver hint.
  const hasDriver =
    signals && (signals.driverMemberCount > 0 || (!platformRelevant && signals.dispatcherMemberCount > 0));
  const isInvited = signals !== undefined && !hasDriver && signals.pendingInvitationCount > 0;
  const items = describeItems(input, hasDriver);

  const ids: GettingStartedItemId[] = [
    ...(platformRelevant ? (["platform_access"] as const) : []),
    isInvited ? "invitation_pending" : "invite_driver",
    "add_vehicle",
    ...(platformRelevant ? [] : (["confirm_document_details"] as const)),
    GOAL_ITEMS[goal ?? "dispatch_own_drivers"],
    ...(platformRelevant ? (["browse_marketplace"] as const) : []),
  ];
  // The goal can repeat an id: a platform fleet with the goal marketplace_orders names
  // browse_marketplace twice. The Set keeps the first place of each, which also keeps the ids
  // unique for use as keys.
  const listed = [...new Set(ids)];

  const suggested = nextAction && NEXT_ACTION_ITEMS[nextAction];
  // The suggestion holds only if its step is open and fits the list. The two invitation checks
  // keep invite_driver and invitation_pending from both appearing, as only one of them is listed.
  const isSuitable =
    suggested &&
    items[suggested].state === "todo" &&
    !(suggested === "invite_driver" && isInvited) &&
    !(suggested === "invitation_pending" && !isInvited) &&
    (platformRelevant || !PLATFORM_ITEMS.includes(suggested));
  const next = isSuitable ? suggested : listed.find((id) => id !== "invitation_pending" && items[id].state === "todo");

  // A suitable suggestion may lie outside the list. With the goal booking_pages and the action
  // create_order, create_first_order is added at the end; review_billing goes to the front
  // instead.
  if (next && !listed.includes(next)) {
    if (next === "review_billing") listed.unshift(next);
    else listed.push(next);
  }
  return listed.map((id) => ({ id, ...items[id], ...(id === next && { isNext: true as const }) }));
}

type Description = Omit<GettingStartedItem, "id" | "isNext">;

function describeItems(
  input: GettingStartedInput,
  hasDriver: boolean | undefined,
): Record<GettingStartedItemId, Description> {
  const { entitlements, signals, platformRelevant = false, platformAccess, missingVehicleTypes, vehicleCount } = input;
  // These defaults apply only when the field is undefined. An explicit false is kept, even if
  // nextAction names the same step.
  const {
    canCreateOrder = input.nextAction === "create_order",
    canUseMarketplace = input.nextAction === "use_platform",
  } = input;
  const has = (module: Parameters<typeof fleetModuleEnabled>[1]) => fleetModuleEnabled(entitlements, module);
  const { orderCount = 0, marketplaceClaimCount = 0 } = signals ?? {};
  const hasOrderModule = canCreateOrder || has("internal_orders");
  // One claim is enough to unlock the step, even if canUseMarketplace is false, so a fleet that
  // has already claimed sees it as done.
  const hasMarketplace = marketplaceClaimCount > 0 || canUseMarketplace || platformAccess === "done";
  // The missing types matter only to platform fleets, so only they wait for the types to load.
  const isVehicleUnknown = vehicleCount == null || (platformRelevant && input.isLoadingVehicleTypes);
  const lacksTypes = platformRelevant && missingVehicleTypes.length > 0;

  return {
    platform_access: {
      state: platformAccess === "done" ? "done" : "todo",
      href: "/fleet/platform-access",
      checkable: true,
      hint: platformAccess === "in_review" ? "in_review" : undefined,
    },
    invitation_pending: { state: "todo", href: "/fleet/fleet?tab=drivers", checkable: true },
    review_billing: { state: "todo", href: PLANS_PATH, checkable: false },
    confirm_document_details: {
      state: stateOf(input.isIssuerReady),
      href: "/fleet/settings?section=invoices#document-issuer",
      checkable: true,
    },
    invite_driver: {
      state: stateOf(hasDriver),
      href: "/fleet/fleet?tab=drivers",
      checkable: true,
      hint: !hasDriver && signals && signals.dispatcherMemberCount > 0 ? "needs_driver" : undefined,
    },
    add_vehicle: {
      state: isVehicleUnknown ? undefined : stateOf(vehicleCount > 0 && !lacksTypes),
      href: "/fleet/fleet?tab=vehicles",
      checkable: true,
      ...(lacksTypes && { hint: "missing_vehicle_types", hintValues: { types: joinFacts(missingVehicleTypes) } }),
    },
    create_first_order: {
      state: hasOrderModule ? stateOf(orderCount > 0) : "locked",
      href: canCreateOrder || orderCount > 0 ? "/fleet/orders" : undefined,
      checkable: hasOrderModule,
    },
    browse_marketplace: hasMarketplace
      ? { state: stateOf(marketplaceClaimCount > 0), href: "/fleet/platform", checkable: true }
      : { state: "locked", checkable: true, hint: "needs_platform_access" },
    publish_booking_page: has("customer_portal")
      ? { state: stateOf(input.hasBookingPage), href: "/fleet/fleet?tab=booking-pages", checkable: true }
      : { state: "locked", href: PLANS_PATH, checkable: false },
    setup_pod: has("native_pod")
      ? {
          state: stateOf(signals && signals.podDestinationCount > 0),
          href: "/fleet/fleet?tab=operations-proof-of-delivery",
          checkable: true,
        }
      : { state: "locked", href: PLANS_PATH, checkable: false },
  };
}
