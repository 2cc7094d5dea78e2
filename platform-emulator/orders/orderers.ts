import { normalizeRoleList } from "#auth-config";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";

export function ownersOf({ accounts }: Pick<Backend, "accounts">, organizationId: string): string[] {
  return accounts.member
    .filter((row) => row.organizationId === organizationId && normalizeRoleList(row.role).includes("owner"))
    .map(({ userId }) => String(userId));
}

/** Who hears about an order: whoever placed it, or the company's owners once he has left. */
export function orderersOf(backend: Pick<Backend, "accounts">, { userId, organizationId }: Order): string[] {
  if (!userId) return [];
  const isMember = backend.accounts.member.some(
    (row) => row.userId === userId && row.organizationId === organizationId,
  );
  return isMember ? [userId] : ownersOf(backend, organizationId);
}
