import type { ServiceImpl } from "@connectrpc/connect";
import type { GetPayoutDetailsResponse, PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { invalid, notFound } from "../rpc/refusal";

/** Money that the bank sent back has failed at the provider, and is asked for as "returned". */
const statusOf = ({ payout }: GetPayoutDetailsResponse) =>
  payout?.failureCode === "bank_returned" ? "returned" : (payout?.status ?? "");

/** What organizations were paid, newest first. */
export function payoutMethods({ store }: Backend): Partial<ServiceImpl<typeof PayoutService>> {
  return {
    listPayouts: ({ organizationScope, organizationId, limit, startingAfter, status }, context) => {
      if (!organizationScope) throw invalid("payouts are listed for an organization");
      const caller = callerWith(context, "fleetBilling", organizationId);
      const payouts = store.payouts
        .list(caller.organizationId)
        .filter((record) => !status || statusOf(record) === status)
        .flatMap(({ payout }) => payout ?? [])
        .sort((a, b) => Number(b.created - a.created));
      const before = payouts.findIndex(({ payoutId }) => payoutId === startingAfter);
      if (startingAfter && before < 0) throw invalid("starting_after names no payout of this list");
      const end = before + 1 + (limit || 25);
      const page = payouts.slice(before + 1, end);
      const hasMore = end < payouts.length;
      return { payouts: page, hasMore, nextStartingAfter: hasMore ? page.at(-1)?.payoutId : "" };
    },

    getPayoutDetails: ({ organizationId, payoutId }, context) => {
      const caller = callerWith(context, "fleetBilling", organizationId);
      const details = store.payouts.list(caller.organizationId).find(({ payout }) => payout?.payoutId === payoutId);
      if (!details) throw notFound("payout");
      return details;
    },
  };
}
