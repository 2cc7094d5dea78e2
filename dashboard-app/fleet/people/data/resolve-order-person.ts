/*
 * Turns a person's id into the details to show. The fleet's roster is searched first; if that
 * gives nobody, the order's assigned driver is tried and then its customer. The order id is needed
 * just for this second part. Whoever is found nowhere leads to an error, not to null.
 */
import { createClient } from "@connectrpc/connect";
import { getFleetDriver, readFleetRoster } from "#app/fleet/drivers";
import { authClient, orderTransport } from "#app/runtime";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import {
  assignedDriverPerson,
  customerPerson,
  type FleetPersonDetail,
  isFleetStaff,
  memberPerson,
} from "../rules/person-detail";

const orders = createClient(OrderService, orderTransport);

/** Finds a person: among the fleet's members, or else among those whom an order names. */
export async function resolveOrderPerson(
  givenPersonId: string,
  givenOrderId?: string | null,
  signal?: AbortSignal,
): Promise<FleetPersonDetail> {
  const personId = givenPersonId.trim();
  if (!personId) throw new Error("Person identifier is required");
  // A blank id has failed before this point, without a request.
  const colleague = await findColleague(personId, signal);
  if (colleague) return colleague;

  const orderId = givenOrderId?.trim();
  if (!orderId) throw new Error("Person was not found in the active organization");
  const { order } = await orders.getOrder({ id: orderId }, { signal });
  if (!order) throw new Error("Order was not found");
  const driver = assignedDriverPerson(order, personId);
  if (driver) return driver;
  // Asked for after the driver was ruled out, so that opening a driver does not cost this extra
  // request.
  const { summary } = await orders.getFleetCustomerOrderSummary({ orderId: order.id }, { signal });
  const customer = customerPerson(order, summary, personId);
  if (customer) return customer;
  throw new Error("Person is not a visible party on this order");
}

async function findColleague(personId: string, signal?: AbortSignal): Promise<FleetPersonDetail | null> {
  const fetchOptions = { signal };
  const organizationId = await readActiveOrganizationId(signal);
  // Both requests start together to save time. The roster is thus read even for a viewer who may
  // not search it, and its failure fails the lookup for him too.
  const [viewer, members] = await Promise.all([
    authClient.organization.getActiveMember({ fetchOptions }),
    readFleetRoster(organizationId, signal),
  ]);
  if (viewer.error) throw new Error(viewer.error.message || "Failed to load active member");
  // Drivers do not look up each other.
  if (!isFleetStaff(viewer.data?.role)) return null;
  // Callers may pass the id of the membership or that of the user.
  const member = members.find(({ id, userId }) => id === personId || userId === personId);
  if (!member) return null;
  // The driver's record is loaded for members with the driver role; others are built with null in
  // its place.
  return memberPerson(member, member.roles.includes("driver") ? await getFleetDriver(member.userId, signal) : null);
}

async function readActiveOrganizationId(signal?: AbortSignal): Promise<string> {
  // Skips the session copy kept in the cookie, which could still name the organization that was
  // active before a switch.
  const { data, error } = await authClient.getSession({
    query: { disableCookieCache: true },
    fetchOptions: { signal },
  });
  if (error) throw new Error(error.message || "Failed to load active session");
  // An id of mere spaces counts as none.
  const organizationId = data?.session.activeOrganizationId?.trim();
  if (!organizationId) throw new Error("An active organization is required");
  return organizationId;
}
