/*
 * Puts onto outgoing calls what tells the platform who is asking and from where: organization,
 * correlation id, language, client surface and bearer token. The organization travels in the
 * call's context values and is checked against the message, while the others become headers. Each
 * interceptor does its part before it hands the request to the next one.
 */
import {
  type CallOptions,
  Code,
  ConnectError,
  createContextKey,
  createContextValues,
  type Interceptor,
} from "@connectrpc/connect";
import { setAcceptLanguage } from "../locale/resolve-locale";
import { getCorrelationId } from "../session-state/correlation";

/** For which organization a call is made. It travels with the call, not with the message. */
export const REQUEST_ORGANIZATION_CONTEXT = createContextKey<string | null>(null, {
  description: "Organization a request was made for",
});

export const CLIENT_SURFACES = Object.freeze({
  dashboard: "dashboard",
  mobileDriver: "mobile-driver",
  mobileCustomer: "mobile-customer",
  mobileOps: "mobile-ops",
  web: "web",
  opsAdmin: "ops-admin",
  bff: "bff",
  opsCli: "ops-cli",
  chatWeb: "chat-web",
});

export const DEFAULT_RPC_DEADLINE_MS = 60_000;
export const EXTENDED_RPC_DEADLINE_MS = 100_000;

/** For streams that stay open. */
export const NO_DEADLINE_CALL_OPTIONS: CallOptions = Object.freeze({ timeoutMs: 0 });

type OutgoingRequest = Parameters<ReturnType<Interceptor>>[0];
type GetToken = () => Promise<string | null | undefined>;

/**
 * Without an organization the context keeps its default of null, and the message alone decides.
 */
export function organizationCallOptions(organizationId?: string | null): Pick<CallOptions, "contextValues"> {
  const contextValues = createContextValues();
  if (organizationId) contextValues.set(REQUEST_ORGANIZATION_CONTEXT, organizationId);
  return { contextValues };
}

/** The organization a request is made for; a message that names another one is refused. */
export function requireRequestOrganization({
  contextValues,
  message,
}: Pick<OutgoingRequest, "contextValues" | "message">): string | null {
  const asked = contextValues.get(REQUEST_ORGANIZATION_CONTEXT);
  const named = (message as { organizationId?: unknown }).organizationId;
  // An unset string field arrives as "", so that counts as naming none. Asked for "org-1", a
  // message with "" gives "org-1", and one with "org-2" is refused.
  const inMessage = typeof named === "string" && named !== "" ? named : null;
  if (asked && inMessage && asked !== inMessage) {
    throw new ConnectError(
      "The request message names another organization than the request was made for.",
      Code.Internal,
    );
  }
  return asked ?? inMessage;
}

export const organizationInterceptor: Interceptor = (next) => async (request) => {
  // Only the check matters here, so the result is dropped. The async wrapper turns its throw into
  // a rejected call.
  requireRequestOrganization(request);
  return next(request);
};

export const correlationInterceptor: Interceptor = (next) => (request) => {
  request.header.set("X-Correlation-Id", getCorrelationId());
  return next(request);
};

/** Names of vehicle types and the like arrive in the language of the page. */
export const languageInterceptor: Interceptor = (next) => (request) => {
  setAcceptLanguage(request.header);
  return next(request);
};

export function clientSurfaceInterceptor(surface: string): Interceptor {
  return (next) => (request) => {
    // A surface that was set earlier on the way stays.
    if (!request.header.has("x-client-surface")) request.header.set("x-client-surface", surface);
    return next(request);
  };
}

/**
 * For calls that also work signed out: a failed or empty token sends the request without an
 * Authorization header.
 */
export function optionalBearerInterceptor(getToken: GetToken): Interceptor {
  return (next) => async (request) => {
    const token = await getToken().catch(() => null);
    if (token) setBearer(request.header, token);
    return next(request);
  };
}

export function requiredBearerInterceptor(getToken: GetToken): Interceptor {
  return (next) => async (request) => {
    // A ConnectError keeps its own code, so an outage while getting the token is not reported as a
    // missing sign-in. Other failures end as Unauthenticated below.
    const token = await getToken().catch((error) => {
      if (error instanceof ConnectError) throw error;
      return null;
    });
    if (!token) throw new ConnectError("Authentication token unavailable", Code.Unauthenticated);
    setBearer(request.header, token);
    return next(request);
  };
}

export function setBearer(header: Headers, token: string): void {
  // Replaces the header instead of appending, since a retry with a new token reuses the same
  // request headers.
  header.set("Authorization", `Bearer ${token}`);
}
