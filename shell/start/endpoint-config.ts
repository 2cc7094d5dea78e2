import { APP_ORIGIN, PUBLIC_GATEWAY_URL, PUBLIC_ORIGINS } from "#sdk/addresses";

/** Where the platform answers, and whose pages may use the bridge. Built once at the start. */
export type DesktopEndpointConfig = {
  readonly apiBaseUrl: URL;
  readonly authSignInUrl: URL;
  readonly gatewayUrl: URL;
  readonly rendererOrigins: ReadonlySet<string>;
  readonly updateFeedUrl: URL | null;
};

/** The builds' feed of updates. */
export const UPDATE_FEED_URL = `${PUBLIC_ORIGINS.releases}/desktop/`;

const RELEASE_HOST = new URL(PUBLIC_ORIGINS.releases).hostname;
const FEED_VARIABLE = "TROVELA_DESKTOP_UPDATE_FEED_URL";

type Options = {
  /** Runs from the source tree, where the platform may answer on this machine. */
  development: boolean;
  updateFeedUrl: string | undefined;
};

export function readDesktopEndpointConfig(
  environment: Record<string, string | undefined>,
  { development, updateFeedUrl }: Options,
): DesktopEndpointConfig {
  const read = (name: string, fallback: string, secure: string, plain: string) => {
    const url = parseEndpointUrl(environment[name], fallback, name, [secure], [plain], development);
    return assertKnownHost(url, fallback, name, development);
  };
  const authBaseUrl = read("TROVELA_DESKTOP_AUTH_URL", PUBLIC_ORIGINS.auth, "https:", "http:");
  const gatewayUrl = read("TROVELA_DESKTOP_GATEWAY_URL", PUBLIC_GATEWAY_URL, "wss:", "ws:");
  if (gatewayUrl.protocol !== "wss:" && gatewayUrl.protocol !== "ws:") {
    throw new Error("TROVELA_DESKTOP_GATEWAY_URL must be a WebSocket URL");
  }
  return Object.freeze({
    apiBaseUrl: read("TROVELA_DESKTOP_API_URL", PUBLIC_ORIGINS.api, "https:", "http:"),
    authSignInUrl: new URL("/login?app=dashboard", authBaseUrl),
    gatewayUrl,
    rendererOrigins: new Set([APP_ORIGIN]),
    updateFeedUrl: parseUpdateFeedUrl(updateFeedUrl, development),
  });
}

/** An endpoint from the environment, or the built-in one when the variable is empty. */
export function parseEndpointUrl(
  value: string | undefined,
  fallback: string,
  name: string,
  protocols: readonly string[],
  loopbackProtocols: readonly string[],
  development: boolean,
): URL {
  const url = new URL(value?.trim() || fallback);
  const allowed =
    protocols.includes(url.protocol) || (development && isLoopback(url) && loopbackProtocols.includes(url.protocol));
  const isPlain = !url.username && !url.password && !url.search && !url.hash;
  if (allowed && isPlain) return url;
  throw new Error(
    `${name} must use ${protocols.join(" or ")} (or ${loopbackProtocols.join(" or ")} on loopback) without credentials, query, or fragment`,
  );
}

/** A packaged application speaks to the platform's own hosts only: a variable must not lead its credentials elsewhere. */
function assertKnownHost(url: URL, fallback: string, name: string, development: boolean): URL {
  const { host } = new URL(fallback);
  if (!development && url.host !== host) throw new Error(`${name} must use the host ${host}`);
  return url;
}

/** Where updates come from; none without an address. The path always ends in a slash. */
export function parseUpdateFeedUrl(value: string | undefined, development: boolean): URL | null {
  const text = value?.trim();
  if (!text) return null;
  const url = parseEndpointUrl(text, text, FEED_VARIABLE, ["https:"], ["http:"], development);
  if (!isLoopback(url)) {
    if (url.hostname !== RELEASE_HOST) {
      throw new Error(`${FEED_VARIABLE} must use the pinned release host ${RELEASE_HOST}`);
    }
    if (url.port) throw new Error(`${FEED_VARIABLE} must not use a custom port`);
  }
  if (!url.pathname.endsWith("/")) url.pathname += "/";
  return url;
}

export function isLoopback({ hostname }: URL): boolean {
  return hostname === "localhost" || hostname === "127.0.0.1";
}
