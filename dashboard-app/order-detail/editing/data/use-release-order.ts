/*
 * Reads what giving back a claimed order would cost, and gives it back under the consequence that
 * the caller passes in. The order's etag goes along, so the request names the state that the user
 * saw. Success and failure both schedule a sync of the order, as a refusal can mean that the shown
 * state is old.
 */
import { useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { readOrderBack, scheduleOrderMutationSync } from "#app/orders";
import { orderTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  type GetReleaseConsequenceResponse,
  type Order,
  OrderService,
  type ReleaseConsequence,
} from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { isReleaseConsequenceChanged } from "../rules/release-fee";
import { orderClient } from "./use-order-change";

/**
 * Null marks an answer that names no consequence; undefined would look the same as a query that is
 * still loading.
 */
const readConsequence = ({ consequence }: GetReleaseConsequenceResponse) => consequence ?? null;

/** What giving an order back would cost now. It changes with every minute, so it is never taken from before. */
export const useReleaseConsequence = (id: string) =>
  useQuery(
    OrderService.method.getReleaseConsequence,
    { id },
    {
      transport: orderTransport,
      select: readConsequence,
      staleTime: 0,
      gcTime: 0,
      refetchOnMount: "always",
      meta: { silent: true },
    },
  );

/** Gives an order back that the fleet took from the marketplace, for the consequence that it has seen. */
export function useReleaseMarketplaceClaim(order: Pick<Order, "id" | "etag" | "marketplaceClaim">) {
  const t = useTranslations("fleetDispatch.toast");
  const queryClient = useQueryClient();
  const { id, etag, marketplaceClaim: claim } = order;
  return useChange({
    send: async (acceptedConsequence: ReleaseConsequence | undefined): Promise<{ order?: Order | undefined }> => {
      if (!etag) throw new Error("A current order ETag is required to release a marketplace claim");
      return orderClient.releaseMarketplaceClaim({ id, etag, ...(acceptedConsequence && { acceptedConsequence }) });
    },
    // A lost answer counts as a success once the claim no longer belongs to the same organization.
    // A claim of "a" that is now gone compares undefined with "a" and passes; one still held by
    // "a" does not.
    ifUnanswered: () => readOrderBack(id, (now) => now.marketplaceClaim?.organizationId !== claim?.organizationId),
    onSuccess({ order: released }) {
      scheduleOrderMutationSync({ queryClient, orderId: id, ...(released && { order: released }) });
      toast.success(t("claimReleased"));
    },
    onError(error) {
      scheduleOrderMutationSync({ queryClient, orderId: id });
      // A changed consequence raises no toast here, but the order is synced all the same.
      if (!isReleaseConsequenceChanged(error)) toast.error(t("claimReleaseError"));
    },
  });
}
