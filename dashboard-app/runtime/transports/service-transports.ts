/*
 * Builds Connect transports for groups of services and keeps one per group and credential choice.
 * Those made at import are thin wrappers: on each call a wrapper takes the platform's own
 * `services` if there is one, and otherwise a transport that it builds at its first need and
 * keeps. On the desktop surface requests go through the host's network under a sentinel origin;
 * elsewhere they go by `fetch` to the API base URL, with the service token if credentials were
 * asked for. Both ways end in `buildConnectTransport`, which puts the interceptors in order and
 * wraps `fetch`.
 */
import type { Interceptor, Transport } from "@connectrpc/connect";
import { DESKTOP_SENTINELS } from "#sdk/addresses";
import { getApiBaseUrl } from "../network/api-url";
import { withFetchNetworkError } from "../network/fetch-network-error";
import { createHostFetch } from "../network/host-fetch";
import type { DashboardNetworkRequest } from "../platform/dashboard-platform";
import { getDashboardPlatform, getOptionalDashboardPlatform } from "../platform/platform-registry";
import { listenToPlatformClock } from "../time/platform-clock";
import { createBinaryTransport } from "./binary-transport";
import {
  dispatchAssignmentInterceptor,
  driverAcceptanceInterceptor,
  orderAssignmentInterceptor,
  orderCreationInterceptor,
} from "./idempotency";
import {
  CLIENT_SURFACES,
  clientSurfaceInterceptor,
  correlationInterceptor,
  DEFAULT_RPC_DEADLINE_MS,
  languageInterceptor,
  optionalBearerInterceptor,
  organizationInterceptor,
  requiredBearerInterceptor,
} from "./request-identity";
import { serviceTokenInterceptor } from "./service-token-interceptor";

/** The platform's services, grouped as the dashboard asks for them. */
export type ServiceGroup =
  "order" | "dispatch" | "payments" | "document" | "communications" | "promotions" | "vehicles" | "crm";

type TransportOptions = { withAuth?: boolean };

/**
 * Extra interceptors by group, listed after the shared ones. A group without an entry, such as
 * "crm", gets just the shared ones.
 */
const interceptorsByGroup: Partial<Record<ServiceGroup, Interceptor[]>> = {
  order: [orderCreationInterceptor, driverAcceptanceInterceptor, orderAssignmentInterceptor],
  dispatch: [dispatchAssignmentInterceptor],
};

const transports = new Map<string, Transport>();

/**
 * The way to one group of services, with the session's credentials or, for public pages, without. There is one object for
 * each, since the query cache tells queries apart by it.
 */
export function createServiceTransport(group: ServiceGroup, { withAuth = false }: TransportOptions = {}): Transport {
  // The default is filled in first, so `createServiceTransport("order")` and one with `withAuth:
  // false` both give "order false" and share an object, while "order true" is another.
  const key = `${group} ${withAuth}`;
  const transport = transports.get(key) ?? whenFirstUsed(() => buildServiceTransport(group, withAuth));
  transports.set(key, transport);
  return transport;
}

export const orderTransport = createServiceTransport("order", { withAuth: true });
export const dispatchTransport = createServiceTransport("dispatch", { withAuth: true });
export const paymentsTransport = createServiceTransport("payments", { withAuth: true });
export const documentTransport = createServiceTransport("document", { withAuth: true });
export const communicationsTransport = createServiceTransport("communications", { withAuth: true });
export const promotionsTransport = createServiceTransport("promotions", { withAuth: true });
export const vehiclesTransport = createServiceTransport("vehicles", { withAuth: true });
export const crmTransport = createServiceTransport("crm", { withAuth: true });

/** Modules name their transport before the page knows its platform. */
function whenFirstUsed(build: () => Transport): Transport {
  // If `build` throws, this stays undefined and the next call tries again.
  let built: Transport | undefined;
  const transport = () => {
    // Asked anew at each call, so `services` wins even after a transport was built. Without a
    // platform the `{}` leads on to `build`, which asks for the platform itself.
    const { services } = getOptionalDashboardPlatform() ?? {};
    if (services) return services;
    built ??= build();
    return built;
  };
  return {
    // Arrow functions put off the choice until a call is made; taking the methods here would run
    // `build` at import.
    unary: (...call) => transport().unary(...call),
    stream: (...call) => transport().stream(...call),
  };
}

function buildServiceTransport(group: ServiceGroup, withAuth: boolean): Transport {
  const own = interceptorsByGroup[group] ?? [];
  const shared = [correlationInterceptor, languageInterceptor, organizationInterceptor, ...own];
  // The surface is read once, when the transport is built, and the kept transport stays with it.
  if (getDashboardPlatform().surface === "desktop") {
    // The host adds the credentials and says which surface asks.
    const sentinelOrigin = DESKTOP_SENTINELS.api;
    // Looks the platform up for each request, so the transport holds on to no particular platform
    // object.
    const network = { request: (request: DashboardNetworkRequest) => getDashboardPlatform().network.request(request) };
    return buildConnectTransport(sentinelOrigin, {
      interceptors: shared,
      fetch: createHostFetch({ destination: "connect", network, sentinelOrigin }),
    });
  }
  return buildConnectTransport(getApiBaseUrl(), {
    clientSurface: CLIENT_SURFACES.dashboard,
    interceptors: withAuth ? [serviceTokenInterceptor, ...shared] : shared,
    // `globalThis.fetch` is looked up at request time, so a replacement installed after the build
    // is still used.
    fetch: (input, init) => listenToPlatformClock(() => globalThis.fetch(input, init)),
  });
}

export type ConnectTransportOptions = {
  clientSurface?: string;
  getAccessToken?: () => Promise<string | null | undefined>;
  /** Refuses a call without a token instead of sending it. */
  requireAccessToken?: boolean;
  interceptors?: Interceptor[];
  defaultTimeoutMs?: number;
  fetch?: typeof globalThis.fetch;
};

/** A transport to any address that speaks the platform's protocol. */
export function buildConnectTransport(
  baseUrl: string,
  {
    clientSurface,
    getAccessToken,
    requireAccessToken = false,
    interceptors = [],
    defaultTimeoutMs = DEFAULT_RPC_DEADLINE_MS,
    fetch = (input, init) => globalThis.fetch(input, init),
  }: ConnectTransportOptions = {},
): Transport {
  const bearer = requireAccessToken ? requiredBearerInterceptor : optionalBearerInterceptor;
  // At most one slash is cut from the end: "/api/" becomes "/api", and "/api" stays. Surface and
  // bearer interceptors come before the caller's own in the list.
  return createBinaryTransport({
    baseUrl: baseUrl.replace(/\/$/, ""),
    defaultTimeoutMs,
    fetch: withFetchNetworkError(fetch),
    interceptors: [
      ...(clientSurface ? [clientSurfaceInterceptor(clientSurface)] : []),
      ...(getAccessToken ? [bearer(getAccessToken)] : []),
      ...interceptors,
    ],
  });
}
