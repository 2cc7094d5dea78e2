/*
 * Reports an organization's payouts as pages, totals and single records, and describes the account
 * they go to. The payout calls read the list stored for the organization that callerWith yields,
 * and the list and the totals share statusOf, so a filter and a total mean the same by "returned".
 * Calls for instant payouts are mixed in from their own module.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import type { GetPayoutDetailsResponse, PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import type { Backend } from "../backend";
import { callerIn, callerWith } from "../rpc/caller-context";
import { invalid, notFound } from "../rpc/refusal";
import { connectAccountOf } from "./connect-accounts";
import { instantPayoutMethods } from "./instant-payouts";

/** Money that the bank sent back has failed at the provider, and is asked for as "returned". */
const statusOf = ({ payout }: GetPayoutDetailsResponse) =>
  payout?.failureCode === "bank_returned" ? "returned" : (payout?.status ?? "");

/** What organizations were paid, newest first. */
export function payoutMethods(backend: Backend): Partial<ServiceImpl<typeof PayoutService>> {
  const { store } = backend;
  return {
    ...instantPayoutMethods(backend),

    listPayouts: ({ organizationScope, organizationId, accountId, limit, startingAfter, status }, context) => {
      const caller = callerWith(context, "fleetBilling", organizationId);
      // Without the organization scope the caller must name the organization's own account. An
      // organization that has none is refused if an account is named.
      if (!organizationScope && connectAccountOf(store, caller.organizationId)?.accountId !== accountId) {
        throw invalid("payouts are listed for an organization or its account");
      }
      // The filter comes before the payout is unwrapped because statusOf takes the whole record.
      // Records without a payout drop out in flatMap.
      const payouts = store.payouts
        .list(caller.organizationId)
        .filter((record) => !status || statusOf(record) === status)
        .flatMap(({ payout }) => payout ?? [])
        .sort((a, b) => Number(b.created - a.created));
      // The position is sought after filtering, so the cursor must belong to the list with the
      // same status. An empty cursor gives -1, and the page starts at 0.
      const before = payouts.findIndex(({ payoutId }) => payoutId === startingAfter);
      if (startingAfter && before < 0) throw invalid("starting_after names no payout of this list");
      // A limit of zero means 25. With 60 payouts and a cursor at position 24, the page runs from
      // 25 up to but not including 50, and more follow.
      const end = before + 1 + (limit || 25);
      const page = payouts.slice(before + 1, end);
      const hasMore = end < payouts.length;
      return { payouts: page, hasMore, nextStartingAfter: hasMore ? page.at(-1)?.payoutId : "" };
    },

    getPayoutTotalsByStatus: ({ organizationId }, context) => {
      const caller = callerWith(context, "fleetBilling", organizationId);
      const totalsByStatus: Record<string, bigint> = {};
      let totalAll = 0n;
      for (const record of store.payouts.list(caller.organizationId)) {
        // A record without a payout adds nothing to the sum but still creates an entry under the
        // empty status.
        const amountCents = record.payout?.amountCents ?? 0n;
        totalsByStatus[statusOf(record)] = (totalsByStatus[statusOf(record)] ?? 0n) + amountCents;
        totalAll += amountCents;
      }
      return { totalsByStatus, totalAll };
    },

    getPayoutDetails: ({ organizationId, payoutId }, context) => {
      const caller = callerWith(context, "fleetBilling", organizationId);
      // The search stays within the caller's own list, so the id of another organization's payout
      // is answered as not found.
      const details = store.payouts.list(caller.organizationId).find(({ payout }) => payout?.payoutId === payoutId);
      if (!details) throw notFound("payout");
      return details;
    },

    getConnectAccount: (request, context) => {
      const { organizationId } = callerIn(context, request.organizationId);
      const account = connectAccountOf(store, organizationId);
      if (!account) return {};
      // The defaults apply only where the account leaves a field undefined. The flags set to true
      // below do not depend on payoutsEnabled.
      const { accountId, payoutsEnabled, payoutsDisabledReason = "", payoutDay = "monday" } = account;
      return {
        accountId,
        payoutsEnabled,
        payoutsDisabledReason,
        chargesEnabled: true,
        transfersEnabled: true,
        detailsSubmitted: true,
        payoutScheduleInterval: "weekly",
        payoutScheduleWeeklyDay: payoutDay,
      };
    },
  };
}
