import type { GatewaySocket, GatewaySocketTransport } from "../platform/dashboard-platform";

export type GatewayTimings = {
  reconnectBaseDelayMs?: number;
  reconnectMaxDelayMs?: number;
  rateLimitReconnectBaseDelayMs?: number;
  rateLimitReconnectMaxDelayMs?: number;
  heartbeatIntervalMs?: number;
  heartbeatTimeoutMs?: number;
  socketOpenTimeoutMs?: number;
  helloTimeoutMs?: number;
  subscriptionAckTimeoutMs?: number;
  subscriptionRetryBaseDelayMs?: number;
  subscriptionRetryMaxDelayMs?: number;
  subscriptionRetryMaxAttempts?: number;
};

/** How to reach the gateway, and as whom. */
export type GatewayOptions = GatewayTimings & {
  url: string;
  protocols?: string[];
  /** Opens the socket where the page cannot, and brings the credentials. */
  socketTransport?: GatewaySocketTransport;
  /** Opens the socket in place of the browser's own WebSocket. */
  webSocketFactory?(request: { url: string; protocols: string[]; token: string }): Promise<GatewaySocket>;
  getToken?(): Promise<string>;
  /** Who is signed in: connections are shared within one session only. */
  getSessionKey(): Promise<string>;
  getOrderStreamToken?(organizationId: string, orderId: string): Promise<string | undefined>;
  /** Fresh tokens for topics that are resumed; null for a topic whose token is no longer good. */
  getResumeAuthTokens?(topics: string[]): Promise<Record<string, string | null> | undefined>;
  rateLimitStabilityMs?: number;
  establishRetry?: GatewayRetryOptions;
};

export type GatewayRetryOptions = { baseDelayMs?: number; maxDelayMs?: number };

export const GATEWAY_DEFAULTS = Object.freeze({
  reconnectBaseDelayMs: 1_000,
  reconnectMaxDelayMs: 15_000,
  rateLimitReconnectBaseDelayMs: 30_000,
  rateLimitReconnectMaxDelayMs: 300_000,
  rateLimitStabilityMs: 60_000,
  heartbeatIntervalMs: 20_000,
  heartbeatTimeoutMs: 10_000,
  socketOpenTimeoutMs: 15_000,
  helloTimeoutMs: 10_000,
  subscriptionAckTimeoutMs: 10_000,
  subscriptionRetryBaseDelayMs: 1_000,
  subscriptionRetryMaxDelayMs: 30_000,
  subscriptionRetryMaxAttempts: 5,
});

export function configuredTimeout(options: GatewayOptions, name: keyof typeof GATEWAY_DEFAULTS): number {
  return options[name] ?? GATEWAY_DEFAULTS[name];
}

/** The gateway's address as a socket takes it. */
export function normalizeGatewayUrl(text: string): string {
  const url = new URL(text);
  url.protocol = url.protocol.replace(/^http/, "ws");
  url.hash = "";
  return url.href;
}
