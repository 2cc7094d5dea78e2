import { findGatewayConfig, isRecord, registerResync, subscribeTopic, watchGatewaySubscription } from "#app/runtime";
import { buildDispatchQueueTopic } from "#sdk/gateway";
import { type LiveOrder, parseOrderGatewayEvent } from "../rules/order-live-event";

type OrderChange = {
  orderId: string;
  /** Missing where the fleet may have lost the order. */
  version?: string;
  /** What the order looks like now, as far as the gateway tells. */
  live?: LiveOrder;
};

export type FollowFleetOrdersOptions = {
  organizationId: string;
  onChange(change: OrderChange): void;
  /** Changes may have gone unheard: those of a break, and all that came before the fleet began to listen. */
  onMissed(): void;
};

/** Hears of every order that a fleet's dispatchers see to, all in one topic. Returns the function that ends it. */
export function followFleetOrders({ organizationId, onChange, onMissed }: FollowFleetOrdersOptions): () => void {
  const topic = buildDispatchQueueTopic(organizationId);
  const stopResync = registerResync(topic, onMissed);
  const gateway = findGatewayConfig();
  const hear = ({ payload }: { payload?: unknown }) => {
    const change = readOrderChange(payload);
    if (change) onChange(change);
  };
  const stopWatching =
    gateway &&
    watchGatewaySubscription(
      (signal, onStatusChange) => subscribeTopic(gateway, topic, hear, { signal, onStatusChange }),
      onMissed,
    );
  return () => {
    stopResync();
    stopWatching?.();
  };
}

/** Which order an event of a fleet tells of. */
export function readOrderChange(payload: unknown): OrderChange | undefined {
  const live = parseOrderGatewayEvent(payload);
  if (live) return { orderId: live.orderId, version: live.revision, live };
  return isRecord(payload) && typeof payload.orderId === "string" ? { orderId: payload.orderId } : undefined;
}
