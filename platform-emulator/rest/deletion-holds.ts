import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Backend } from "../backend";
import { isPartyTo } from "../orders/order-access";

export type ClosureBlocker = "retention_hold" | "manual_closure_required";

const OVER = [OrderStatus.COMPLETED, OrderStatus.CANCELLED];

/**
 * What stands in the way of deleting an organization. While goods move, money lies with the platform or a statement is unpaid,
 * only its staff closes it, as it does for fleets that have driven. Books of earlier orders are kept.
 */
export function deletionHolds({ store }: Pick<Backend, "store">, organizationId: string, organizationType: string) {
  const orders = store.orders.list().filter((order) => isPartyTo(order, { organizationId }));
  const hasOpenOrders = orders.some(({ status }) => !OVER.includes(status));
  const hasBalance = (store.ledgers.get(organizationId)?.balanceCents ?? 0n) !== 0n;
  const owes = store.billingStatements
    .list(organizationId)
    .some(({ totalAmountCents, amountReceivedCents }) => totalAmountCents > amountReceivedCents);
  const hasDriven = organizationType === "fleet" && store.tours.list(organizationId).length > 0;
  const code: ClosureBlocker | null =
    hasOpenOrders || hasBalance || owes || hasDriven
      ? "manual_closure_required"
      : orders.length > 0
        ? "retention_hold"
        : null;
  const holdCodes = [
    ...(orders.length > 0 ? ["order_history"] : []),
    ...(hasBalance || orders.length > 0 ? ["ledger_account"] : []),
    ...(owes ? ["payment_intent"] : []),
    ...(hasOpenOrders || hasDriven ? ["workspace_operational_data"] : []),
  ];
  return { code, holdCodes };
}
