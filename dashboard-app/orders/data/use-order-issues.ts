import { createConnectQueryKey, useMutation, useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { orderTransport as transport } from "#app/runtime";
import { classifyClientError, MAX_RETRIES } from "#app/runtime/queries";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";

const { listOrderIssues, getOrderIssue, reportOrderIssue } = OrderService.method;

const meta = { silent: true };

const RECENT_STALE_MS = 30_000;
/** Support opens a conversation within seconds, as a rule. */
const EAGER_POLLING_MS = 30_000;
const EAGER_INTERVAL_MS = 3_000;
const PATIENT_INTERVAL_MS = 15_000;

type Enabled = { enabled?: boolean };

const issuesOfOrder = (orderId: string) => ({ orderId, limit: 20 });

export function useOrderIssues(orderId: string, { enabled = true }: Enabled = {}) {
  return useQuery(listOrderIssues, issuesOfOrder(orderId), { transport, meta, enabled: enabled && orderId !== "" });
}

/** One issue, followed until support has opened a conversation about it. */
export function useOrderIssue(orderId: string, issueId: string, { enabled = true }: Enabled = {}) {
  const [eagerUntil] = useState(() => Date.now() + EAGER_POLLING_MS);
  return useQuery(
    getOrderIssue,
    { orderId, issueId },
    {
      transport,
      meta,
      enabled: enabled && orderId !== "" && issueId !== "",
      staleTime: 0,
      refetchInterval: ({ state: { data } }) => issuePollingInterval(data?.issue, Date.now() < eagerUntil),
    },
  );
}

export function issuePollingInterval(
  issue: { linkedConversationId: string } | undefined,
  isEager: boolean,
): number | false {
  if (!issue || issue.linkedConversationId) return false;
  return isEager ? EAGER_INTERVAL_MS : PATIENT_INTERVAL_MS;
}

export function useRecentOrderIssues({ limit = 5 }: { limit?: number } = {}) {
  return useQuery(listOrderIssues, { limit }, { transport, meta, staleTime: RECENT_STALE_MS });
}

/** Reports an issue. It then stands in several lists: of its order, of its conversation, and of the latest ones. */
export function useReportOrderIssue() {
  const queryClient = useQueryClient();
  return useMutation(reportOrderIssue, {
    transport,
    meta,
    // The same request makes one issue, however often it arrives; perhaps only the answer was lost.
    retry: (failures, error) => failures < MAX_RETRIES && classifyClientError(error) === "transient",
    onSuccess: () =>
      queryClient.invalidateQueries({
        queryKey: createConnectQueryKey({ schema: listOrderIssues, transport, cardinality: "finite" }),
      }),
  });
}
