import { findGatewayConfig, isRecord, registerResync, subscribeTopic, watchGatewaySubscription } from "#app/runtime";
import { buildDispatchQueueTopic } from "#sdk/gateway";

type OrderChange = { orderId?: string; version?: string };

export type FollowFleetOrdersOptions = {
  organizationId: string;
  /** An order has changed. Its version is missing where the fleet may have lost it. */
  onChange(orderId: string, version: string | undefined): void;
  /** Changes may have gone unheard: those of a break, and all that came before the fleet began to listen. */
  onMissed(): void;
};

/** Hears of every order that a fleet's dispatchers see to, all in one topic. Returns the function that ends it. */
export function followFleetOrders({ organizationId, onChange, onMissed }: FollowFleetOrdersOptions): () => void {
  const topic = buildDispatchQueueTopic(organizationId);
  const stopResync = registerResync(topic, onMissed);
  const gateway = findGatewayConfig();
  const hear = ({ payload }: { payload?: unknown }) => {
    const { orderId, version } = readChange(payload);
    if (orderId) onChange(orderId, version);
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

function readChange(payload: unknown): OrderChange {
  const change = isRecord(payload) && isRecord(payload.data) ? payload.data : payload;
  if (!isRecord(change) || typeof change.orderId !== "string") return {};
  const { orderId, orderRevision } = change;
  return typeof orderRevision === "string" ? { orderId, version: orderRevision } : { orderId };
}
