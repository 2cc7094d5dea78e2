/*
 * Reads issues by order, singly or as the latest ones, and reports new ones. A single issue is
 * polled, quickly at first and then slowly, until it has a linked conversation. A successful
 * report invalidates the lists, while the single issue relies on its polling.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { orderTransport as transport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { OrderService, type OrderWaypointSchema, type ReportOrderIssueRequest } from "#sdk/gen/orders/v1/order_pb";

const { listOrderIssues, getOrderIssue } = OrderService.method;
const orders = createClient(OrderService, transport);

const meta = { silent: true };

const RECENT_STALE_MS = 30_000;
/** Support opens a conversation within seconds, as a rule. */
const EAGER_POLLING_MS = 30_000;
const EAGER_INTERVAL_MS = 3_000;
const PATIENT_INTERVAL_MS = 15_000;

type Enabled = { enabled?: boolean };

/**
 * Shared by the list on screen and the check after an unanswered report, so both ask for the same
 * 20 issues.
 */
const issuesOfOrder = (orderId: string) => ({ orderId, limit: 20 });

export function useOrderIssues(orderId: string, { enabled = true }: Enabled = {}) {
  return useQuery(listOrderIssues, issuesOfOrder(orderId), { transport, meta, enabled: enabled && orderId !== "" });
}

/** One issue, followed until support has opened a conversation about it. */
export function useOrderIssue(orderId: string, issueId: string, { enabled = true }: Enabled = {}) {
  // The initializer runs once per mount, so later renders do not push the deadline back. Mounted
  // at 10,000 ms, polling is eager until 40,000 ms.
  const [eagerUntil] = useState(() => performance.now() + EAGER_POLLING_MS);
  return useQuery(
    getOrderIssue,
    { orderId, issueId },
    {
      transport,
      meta,
      enabled: enabled && orderId !== "" && issueId !== "",
      staleTime: 0,
      // Evaluated again as results come in, so the pace changes without a render of its own: at
      // 39,000 ms in that example it gives 3 seconds, from 40,000 ms on 15 seconds.
      refetchInterval: ({ state: { data } }) => issuePollingInterval(data?.issue, performance.now() < eagerUntil),
    },
  );
}

/**
 * False ends the polling. That holds before the first answer as well, when there is no issue to
 * judge, and once the conversation id is no longer empty.
 */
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

type IssueReport = Pick<ReportOrderIssueRequest, "orderId" | "issueType" | "note"> &
  Partial<Pick<ReportOrderIssueRequest, "linkedConversationId">> & {
    waypoint?: MessageInitShape<typeof OrderWaypointSchema> | undefined;
    /** Where it is reported; request ids begin with it. */
    from: "driver" | "fleet-issue" | "ops-convert";
  };

/** Reports an issue. It then stands in several lists: of its order, of its conversation, and of the latest ones. */
export function useReportOrderIssue() {
  const queryClient = useQueryClient();
  return useChange({
    // The origin is taken out of the message and goes only into the request id: "driver" with
    // attempt "a1" gives "driver-a1". The same attempt thus repeats the same id.
    send: async ({ from, ...report }: IssueReport, attempt) =>
      (await orders.reportOrderIssue({ ...report, requestId: `${from}-${attempt}` })).issue,
    ifUnanswered: {
      newIn: async ({ orderId }) => (await orders.listOrderIssues(issuesOfOrder(orderId))).issues,
      // Without an answer the new issue's id is unknown, so type and note together have to
      // identify it.
      isIt: (issue, { issueType, note }) => issue?.issueType === issueType && issue.note === note,
    },
    // The key names no input, so it matches the lists of every order and every limit.
    onSuccess: () =>
      queryClient.invalidateQueries({
        queryKey: createConnectQueryKey({ schema: listOrderIssues, transport, cardinality: "finite" }),
      }),
  });
}
