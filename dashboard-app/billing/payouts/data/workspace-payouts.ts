/*
 * Builds a client that calls the payout service for one organization, and the query keys for its
 * answers. Both keys begin with the same name and organization, so a single invalidation by that
 * prefix reaches list and details together. A list page is handed on as received, whereas details
 * are checked and converted by toPayoutDetailView first.
 */
import { type CallOptions, type Client, createClient } from "@connectrpc/connect";
import { paymentsTransport } from "#app/runtime";
import { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import { DEFAULT_PAYOUT_FILTER, type PayoutStatusFilter, toPayoutDetailView } from "../rules/payout-view";

const PAGE_SIZE = 25;

export const workspacePayoutsListKey = (organizationId: string, filter: PayoutStatusFilter = DEFAULT_PAYOUT_FILTER) =>
  ["workspace-payouts", organizationId, "list", filter] as const;

export const workspacePayoutDetailKey = (organizationId: string, payoutId: string) =>
  ["workspace-payouts", organizationId, "detail", payoutId] as const;

type PayoutsRpc = Pick<Client<typeof PayoutService>, "listPayouts" | "getPayoutDetails" | "getPayoutTotalsByStatus">;

/** Reads what was paid out to one organization. */
export function createWorkspacePayoutsClient(
  organizationId: string,
  client: PayoutsRpc = createClient(PayoutService, paymentsTransport),
  options: CallOptions = {},
) {
  // Fails at creation, so none of the calls below can go out with a blank organization.
  if (!organizationId.trim()) throw new Error("Workspace is required for payout history");
  const withSignal = (signal?: AbortSignal) => (signal ? { ...options, signal } : options);
  return {
    organizationId,
    page: (startingAfter = "", signal?: AbortSignal, filter = DEFAULT_PAYOUT_FILTER) => {
      // "all" belongs to the menu and is not a status, so it goes out as an empty string; "paid"
      // goes out as it is.
      const status = filter === "all" ? "" : filter;
      const request = { organizationScope: true, organizationId, limit: PAGE_SIZE, startingAfter, status };
      return client.listPayouts(request, withSignal(signal));
    },
    // Being async, it turns a blank id into a rejected promise, which a query reports like any
    // failed read, instead of throwing at the caller.
    details: async (payoutId: string, signal?: AbortSignal) => {
      if (!payoutId.trim()) throw new Error("Payout is required");
      const answer = await client.getPayoutDetails({ organizationId, payoutId }, withSignal(signal));
      return toPayoutDetailView(answer, payoutId);
    },
    totals: (currency = "eur") =>
      client.getPayoutTotalsByStatus({ organizationScope: true, organizationId, currency }, options),
  };
}

export type WorkspacePayoutsClient = ReturnType<typeof createWorkspacePayoutsClient>;
