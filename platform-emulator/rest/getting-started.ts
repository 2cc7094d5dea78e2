/*
 * Tells a new fleet how far it has come and what to do next. Nothing about progress is stored:
 * `describe` counts members, invitations, orders and vehicles afresh on each request, and
 * nextActionOf derives the next step from three of these counts. Only the time at which the guide
 * was dismissed is kept, in store.values under the organization's key.
 */
import { normalizeRoleList, type OrganizationRole } from "#auth-config";
import { FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { carrierIds } from "../orders/order-access";
import { destinationsOf } from "../proof-export/destinations";
import { usesPlatform } from "./entitlements";
import { memberWith, type RestRoute, route } from "./rest-route";

type Signals = { driverMemberCount: number; pendingInvitationCount: number; orderCount: number };

/** Somebody has to drive before there is an order. */
function nextActionOf({ driverMemberCount, pendingInvitationCount, orderCount }: Signals) {
  // The order of these checks is the order of the guide, read from its end. One order settles it,
  // even if no driver is left. With no orders, no drivers and one pending invitation the answer is
  // review_invitation; without that invitation it is invite_driver.
  if (orderCount > 0) return null;
  if (driverMemberCount > 0) return "create_order";
  return pendingInvitationCount > 0 ? "review_invitation" : "invite_driver";
}

/** How far a new fleet has come, for the guide that its owners see at first. */
export function gettingStartedRoutes(backend: Backend): RestRoute[] {
  const { accounts, store, clock } = backend;
  const key = (organizationId: string) => `getting-started-dismissed/${organizationId}`;

  function describe(organizationId: string) {
    // Counts by role, so a member who is both driver and dispatcher adds to both numbers.
    const withRole = (role: OrganizationRole) =>
      accounts.member.filter(
        (row) => row.organizationId === organizationId && normalizeRoleList(row.role).includes(role),
      ).length;
    const invitations = accounts.invitation.filter(
      (row) => row.organizationId === organizationId && row.status === "pending",
    );
    // Orders of other organizations that this fleet carries. Its own are left out, or a fleet that
    // drives its own orders would seem to have claimed them on the marketplace.
    const claimed = store.orders
      .list()
      .filter((order) => order.organizationId !== organizationId && carrierIds(order).includes(organizationId));
    const vehicles = store.fleetVehicles.list(organizationId);
    const signals = {
      driverMemberCount: withRole("driver"),
      dispatcherMemberCount: withRole("fleet_dispatcher"),
      marketplaceClaimCount: claimed.length,
      orderCount: store.orders.list(organizationId).length,
      pendingInvitationCount: invitations.length,
      podDestinationCount: destinationsOf(backend, organizationId).length,
    };
    // Vehicles in any other status do not count, so a fleet with none in operation cannot use the
    // marketplace, even if it takes part in the platform.
    const activeVehicleCount = vehicles.filter(({ status }) => status === FleetVehicleStatus.OPERATIONAL).length;
    return {
      dismissedAt: store.values.get(key(organizationId)) ?? null,
      signals,
      activeVehicleCount,
      missingVehicleTypeIds: [],
      canCreateOrder: true,
      canUseMarketplace: usesPlatform(backend, organizationId) && activeVehicleCount > 0,
      nextAction: nextActionOf(signals),
      success: true,
    };
  }

  return [
    route("GET", "/api/fleet/getting-started", (request) =>
      describe(memberWith(request, "fleetControl").organizationId),
    ),
    route("POST", "/api/fleet/getting-started/dismiss", (request) => {
      const { organizationId } = memberWith(request, "fleetControl");
      const dismissedAt = clock.now().toISOString();
      // Dismissing again replaces the earlier time. The guide's numbers are still sent;
      // dismissedAt only tells the client about it.
      store.values.set(key(organizationId), dismissedAt);
      return { dismissedAt, success: true };
    }),
  ];
}
