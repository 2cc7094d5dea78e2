import type { QueryClient } from "@tanstack/react-query";
import {
  createGatewayConfig,
  type GatewayOptions,
  isGatewaySubscriptionRefused,
  type ResyncEvent,
  registerResync,
  resolveGatewayOrganizationId,
  subscribeOrder,
  type TopicListener,
  watchGatewaySubscription,
} from "#app/runtime";
import { isSameLiveOrder, type LiveOrder, parseOrderGatewayEvent } from "../rules/order-live-event";
import {
  advanceOrderStreamCursor,
  INITIAL_ORDER_STREAM_CURSOR,
  isNewerOrderStreamEvent,
  type OrderStreamCursor,
} from "../rules/order-stream-cursor";
import { invalidateOrderQueries } from "./order-cache";

/** What has been heard of each order; it outlives a change of the followed orders. */
export type OrderStreamMemory = Map<string, { cursor: OrderStreamCursor; latest: LiveOrder }>;

export type FollowOrdersOptions = {
  orderIds: readonly string[];
  queryClient: QueryClient;
  memory: OrderStreamMemory;
  createGateway?(): GatewayOptions;
  organizationId?: string;
  /** Orders of other organizations, by their ids. */
  orderOrganizationIds?: Readonly<Record<string, string | undefined>>;
  onConnected(): void;
  /** From now on, changes are heard. Those that came before are in no event. Called once for orders that begin together. */
  onListening(): void;
  onEvent(latest: LiveOrder, previous: LiveOrder | undefined): void;
  onError(error: unknown): void;
  onResync(orderIds: string[], event: ResyncEvent): void;
};

/** The gateway grants the topics of a list one after the other. */
const GATHER_MS = 100;

/** Follows orders through the gateway; returns the function that ends it. */
export function followOrders(options: FollowOrdersOptions): () => void {
  const { orderIds, queryClient, onError } = options;
  const stopped = new AbortController();
  const stopResync = registerResync("orders", async (event) => {
    const affected = orderIds.filter((id) => isAffected(id, event));
    if (affected.length === 0) return;
    await invalidateOrderQueries(queryClient, affected);
    if (!stopped.signal.aborted) options.onResync(affected, event);
  });
  // A list asks for a topic for each of its rows; they are drawn before that.
  const begin = setTimeout(() => subscribeAll(options, stopped.signal).catch(onError));
  return () => {
    clearTimeout(begin);
    stopped.abort();
    stopResync();
  };
}

/** A gap concerns the orders of its topics, anything else all of them. */
function isAffected(orderId: string, event: ResyncEvent): boolean {
  if (event.reason !== "resume-gap") return true;
  return event.topics.some(({ topic = "" }) => topic.split(".").includes(orderId));
}

async function subscribeAll(options: FollowOrdersOptions, signal: AbortSignal): Promise<void> {
  const { orderIds, orderOrganizationIds = {}, queryClient, onConnected, onListening, onError } = options;
  const gateway = (options.createGateway ?? createGatewayConfig)();
  const ownOrganization = options.organizationId || (await resolveGatewayOrganizationId());
  if (signal.aborted) return;
  if (!ownOrganization) throw new Error("Unable to resolve organization id for gateway subscription");

  let gathering: ReturnType<typeof setTimeout> | undefined;
  signal.addEventListener("abort", () => clearTimeout(gathering));
  function onSubscribed(): void {
    onConnected();
    clearTimeout(gathering);
    gathering = setTimeout(onListening, GATHER_MS);
  }

  for (const orderId of orderIds) {
    const organizationId = orderOrganizationIds[orderId]?.trim() || ownOrganization;
    const listener = listenTo(orderId, options, signal);
    watchGatewaySubscription(
      (round, reportStatus) =>
        subscribeOrder(gateway, organizationId, orderId, listener, {
          signal: round,
          onStatusChange(status) {
            reportStatus(status);
            // Nothing will be heard of it: the last answer of the platform has to be the newest.
            if (isGatewaySubscriptionRefused(status)) invalidateOrderQueries(queryClient, [orderId]).catch(onError);
          },
        }),
      onSubscribed,
      { signal, onAttemptFailed: onError },
    );
  }
}

function listenTo(orderId: string, { memory, onEvent }: FollowOrdersOptions, signal: AbortSignal): TopicListener {
  return ({ payload, seq }) => {
    const next = signal.aborted ? undefined : parseOrderGatewayEvent(payload);
    if (!next) return;
    const { cursor = INITIAL_ORDER_STREAM_CURSOR, latest } = memory.get(orderId) ?? {};
    const tsMs = Date.parse(next.updatedAt ?? "");
    const position = { gatewaySeq: seq, sequence: next.sequence, tsMs: Number.isNaN(tsMs) ? undefined : tsMs };
    if (!isNewerOrderStreamEvent(cursor, position)) return;

    const isKnown = latest !== undefined && isSameLiveOrder(latest, next);
    memory.set(orderId, { cursor: advanceOrderStreamCursor(cursor, position), latest: isKnown ? latest : next });
    if (!isKnown) onEvent(next, latest);
  };
}
