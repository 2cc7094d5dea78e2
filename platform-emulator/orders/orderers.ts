import { normalizeRoleList } from "#auth-config";
import { type Order, OrderPartyRole } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";

export function ownersOf({ accounts }: Pick<Backend, "accounts">, organizationId: string): string[] {
  return accounts.member
    .filter((row) => row.organizationId === organizationId && normalizeRoleList(row.role).includes("owner"))
    .map(({ userId }) => String(userId));
}

const customerOrganizationOf = ({ parties }: Order) =>
  parties.find(({ role }) => role === OrderPartyRole.CUSTOMER_ORG)?.organizationId;

/** Who hears about an order: whoever placed it, or the owners of his company once he has left. */
export function orderersOf(backend: Pick<Backend, "accounts">, order: Order): string[] {
  const { userId } = order;
  if (!userId) return [];
  const organizationId = customerOrganizationOf(order) || order.organizationId;
  const isMember = backend.accounts.member.some(
    (row) => row.userId === userId && row.organizationId === organizationId,
  );
  return isMember ? [userId] : ownersOf(backend, organizationId);
}

/** The same for what only customers are told. A fleet's own orders have none on the platform, unless he has booked it. */
export const customersOf = (backend: Pick<Backend, "accounts">, order: Order): string[] =>
  customerOrganizationOf(order) ? orderersOf(backend, order) : [];
