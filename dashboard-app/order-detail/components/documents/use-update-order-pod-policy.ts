/*
 * Changes the proof policy of an order by reading it afresh, laying the wanted change over it and
 * sending the result. The returned function then puts the answer into the query cache, schedules
 * the order's sync and reports ok or a classified failure. A second hook builds on it to demand
 * signed delivery notes and turns problems into toasts.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { scheduleOrderMutationSync } from "#app/orders";
import { orderTransport as transport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { hasChanges, laidOver } from "#app/runtime/records";
import type { PodPolicy } from "#app/transport-documents/proof-policy";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

const orders = createClient(OrderService, transport);
const { getOrderProofOfDelivery } = OrderService.method;

/**
 * `policy` is what the caller wants and `found` is what it started from. Both are needed to tell
 * the caller's own edits from those that others have made since.
 */
type PolicyChange = { policy: PodPolicy; found: PodPolicy };

/** The policy as it stands, and as it is to be: a change is laid over what others have changed meanwhile. */
async function readPolicy(orderId: string, { policy, found }: PolicyChange) {
  const { proofOfDelivery } = await orders.getOrderProofOfDelivery({ orderId });
  const { podPolicyFromMessage } = await import("#app/transport-documents/proof-policy");
  const now = proofOfDelivery?.policy && podPolicyFromMessage(proofOfDelivery.policy);
  // Without a stored policy there is nothing to lay the change over, so the caller's policy goes
  // out as it is.
  return { proofOfDelivery, now, wanted: now ? laidOver(found, policy, now) : policy };
}

/** Changes what the driver of an order has to record at its stops. Several changes go out one after the other. */
export function useUpdateOrderPodPolicy(orderId: string) {
  const queryClient = useQueryClient();
  const { mutateAsync } = useChange({
    async send(change: PolicyChange) {
      const { wanted } = await readPolicy(orderId, change);
      return orders.updateOrderProofOfDeliveryPolicy({ orderId, policy: wanted });
    },
    // Reads the policy again and compares. If it already equals the wanted one, the proof just
    // read stands in for the answer; otherwise undefined leaves the matter open.
    async ifUnanswered(change) {
      const { proofOfDelivery, now, wanted } = await readPolicy(orderId, change);
      return now && !hasChanges(now, wanted) ? { proofOfDelivery } : undefined;
    },
    scope: { id: `proof-policy-${orderId}` },
  });
  return async (policy: PodPolicy, found: PodPolicy) => {
    try {
      const { proofOfDelivery } = await mutateAsync({ policy, found });
      const key = { schema: getOrderProofOfDelivery, transport, input: { orderId }, cardinality: "finite" } as const;
      // A query that is not cached yet stays that way: the updater returns undefined, and the
      // query client then writes nothing.
      queryClient.setQueryData(createConnectQueryKey(key), (known) => known && { ...known, proofOfDelivery });
      scheduleOrderMutationSync({ queryClient, orderId });
      return { ok: true as const };
    } catch (error) {
      const { classifyWaiverFailure } = await import("#app/transport-documents/proof");
      return { ok: false as const, failure: classifyWaiverFailure(error) };
    }
  };
}

/** Has the driver of an order bring its delivery notes back signed. */
export function useRequireSignedDeliveryNote(orderId: string) {
  const t = useTranslations("orderSheet.proofSettings");
  const update = useUpdateOrderPodPolicy(orderId);
  return async (): Promise<void> => {
    // A failed read becomes undefined and so ends in the same toast as an order without a policy.
    const known = await orders.getOrderProofOfDelivery({ orderId }).catch(() => undefined);
    if (!known?.proofOfDelivery?.policy) return void toast.error(t("failed"));
    const { enforceSignedDeliveryNote, podPolicyFromMessage } = await import("#app/transport-documents/proof-policy");
    const policy = podPolicyFromMessage(known.proofOfDelivery.policy);
    const wanted = enforceSignedDeliveryNote(policy, true);
    // Getting the very same object back means that signed notes are already demanded. No request
    // goes out then, and no toast appears.
    const result = wanted === policy ? undefined : await update(wanted, policy);
    if (result?.ok === false) toast.error(t(result.failure === "not_waivable" ? "tooLate" : "failed"));
  };
}
