export * from "./followed-once";
export * from "./gateway-adapter";
export * from "./gateway-config";
export * from "./gateway-connections";
export * from "./gateway-errors";
export { setGatewayLogger } from "./gateway-log";
export type { GatewayOptions } from "./gateway-options";
export * from "./gateway-state-store";
export { gathered } from "./gathered";
export * from "./reload-queries";
export * from "./resyncs";
export * from "./subscribe";
export type { TopicState } from "./tab-coordination";
export {
  type GatewaySubscriptionStatus,
  isGatewaySubscriptionRefused,
  type StatusListener,
  type TopicListener,
} from "./topic-subscriptions";
export * from "./watch-invalidations";
