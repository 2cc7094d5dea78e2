import { getDashboardAccessToken } from "../auth/service-tokens";
import { getDashboardPlatform } from "../platform/platform-registry";
import type { GatewayOptions } from "./gateway-options";

/** The page's way to the gateway, for everything that shows live data. */
export function createGatewayConfig(): GatewayOptions {
  const { surface, gatewayUrl, gatewaySocketTransport } = getDashboardPlatform();
  const shared: GatewayOptions = {
    url: gatewayUrl,
    heartbeatIntervalMs: 20_000,
    heartbeatTimeoutMs: 10_000,
    getSessionKey: resolveGatewaySessionKey,
  };
  if (surface === "web") return { ...shared, getToken: requireAccessToken, getOrderStreamToken };
  if (!gatewaySocketTransport) {
    throw new Error("The desktop gateway requires its main-process socket transport");
  }
  return { ...shared, socketTransport: gatewaySocketTransport };
}

/** The same, or nothing where there is no gateway: lists then read themselves anew on their own schedule. */
export function findGatewayConfig(): GatewayOptions | undefined {
  try {
    return createGatewayConfig();
  } catch {
    return undefined;
  }
}

/** Tells sessions apart: connections are never shared between users or workspaces. */
export async function resolveGatewaySessionKey(): Promise<string> {
  const { auth, surface } = getDashboardPlatform();
  const identity = await auth.getSessionIdentity();
  if (identity) return `dashboard:${identity.organizationId}:${identity.subject}`;
  throw new Error(
    surface === "desktop"
      ? "Unable to derive the desktop gateway session identity"
      : "The access token names no workspace and user for the gateway",
  );
}

/** The workspace whose topics the page may follow; nothing when there is none. */
export async function resolveGatewayOrganizationId(): Promise<string | undefined> {
  try {
    return (await getDashboardPlatform().auth.getSessionIdentity())?.organizationId || undefined;
  } catch {
    return undefined;
  }
}

async function requireAccessToken(): Promise<string> {
  const token = await getDashboardAccessToken();
  if (token) return token;
  throw new Error("No access token is available for the gateway");
}

async function getOrderStreamToken(_organizationId: string, orderId: string): Promise<string> {
  // Only browsers need it, and every page follows the gateway from its first screen on.
  const { issueOrderStreamToken } = await import("./order-stream-token");
  return issueOrderStreamToken(orderId);
}
