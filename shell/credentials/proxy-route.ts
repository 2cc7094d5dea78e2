import type { ProxyConfig } from "electron";

/** The one way that a session's requests take: direct, or through these proxies and no other way. */
export type ProxyRoute = {
  key: string;
  /** Equal for two routes through the same proxies, in whatever order. */
  comparisonKey: string;
  config: ProxyConfig;
};

const schemes: Record<string, string> = {
  PROXY: "http",
  HTTPS: "https",
  SOCKS: "socks4",
  SOCKS4: "socks4",
  SOCKS5: "socks5",
};

const direct: ProxyRoute = { key: "direct", comparisonKey: "direct", config: { mode: "direct" } };

/**
 * Reads the answer of the system's proxy settings. Direct access beside proxies is refused: a configured proxy would be
 * passed by as soon as it fails.
 */
export function parseProxyRoute(answer: string): ProxyRoute | null {
  const entries = answer
    .replace(/;\s*$/, "")
    .split(";")
    .map((entry) => entry.trim());
  if (entries.length === 1 && entries[0]?.toUpperCase() === "DIRECT") return direct;
  const proxies = entries.map(parseProxy);
  if (proxies.includes(null)) return null;
  return {
    key: `fixed:${proxies.join(",")}`,
    comparisonKey: `fixed:${[...proxies].sort().join(",")}`,
    // Without this rule, requests to this machine would leave the proxy out.
    config: { mode: "fixed_servers", proxyRules: proxies.join(","), proxyBypassRules: "<-loopback>" },
  };
}

function parseProxy(entry: string): string | null {
  const [, keyword = "", place = ""] = /^(\w+) (\S+)$/.exec(entry) ?? [];
  const scheme = schemes[keyword.toUpperCase()];
  const hostPort = normalizeProxyHostPort(place);
  return scheme && hostPort ? `${scheme}://${hostPort}` : null;
}

/** "<host>:<port>" with the host in lower case, or null when the text is anything else. */
export function normalizeProxyHostPort(text: string): string | null {
  const [, host, port] = /^(\[[^\s/\\@?#[\]]+\]|[^\s/\\@?#:[\]]+):(\d{1,5})$/.exec(text) ?? [];
  if (!host || Number(port) < 1 || Number(port) > 65_535) return null;
  const address = `http://${host}/`;
  return URL.canParse(address) ? `${new URL(address).hostname.toLowerCase()}:${Number(port)}` : null;
}
