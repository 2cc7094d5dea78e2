import { type Client, createClient } from "@connectrpc/connect";
import { paymentsTransport } from "#app/runtime";
import { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import { DEFAULT_PAYOUT_FILTER, type PayoutStatusFilter, toPayoutDetailView } from "../rules/payout-view";

const PAGE_SIZE = 25;

export const workspacePayoutsListKey = (organizationId: string, filter: PayoutStatusFilter = DEFAULT_PAYOUT_FILTER) =>
  ["workspace-payouts", organizationId, "list", filter] as const;

export const workspacePayoutDetailKey = (organizationId: string, payoutId: string) =>
  ["workspace-payouts", organizationId, "detail", payoutId] as const;

/** Reads what was paid out to one organization. */
export function createWorkspacePayoutsClient(
  organizationId: string,
  client: Pick<Client<typeof PayoutService>, "listPayouts" | "getPayoutDetails"> = createClient(
    PayoutService,
    paymentsTransport,
  ),
) {
  if (!organizationId.trim()) throw new Error("Workspace is required for payout history");
  return {
    organizationId,
    page: (startingAfter = "", signal?: AbortSignal, filter = DEFAULT_PAYOUT_FILTER) => {
      const status = filter === "all" ? "" : filter;
      const request = { organizationScope: true, organizationId, limit: PAGE_SIZE, startingAfter, status };
      return client.listPayouts(request, { signal });
    },
    details: async (payoutId: string, signal?: AbortSignal) => {
      if (!payoutId.trim()) throw new Error("Payout is required");
      return toPayoutDetailView(await client.getPayoutDetails({ organizationId, payoutId }, { signal }), payoutId);
    },
  };
}

export type WorkspacePayoutsClient = ReturnType<typeof createWorkspacePayoutsClient>;
