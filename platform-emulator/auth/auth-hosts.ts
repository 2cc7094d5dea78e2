import { LOCAL_BASE_DOMAIN } from "#sdk/addresses";
import type { AuthServer } from "./auth-server";
import type { IdentifyPerson } from "./caller";

type AuthHost = { origin: string; auth: AuthServer; identifyPerson: IdentifyPerson };

/**
 * The dashboard also runs on the hosts of fleets, such as `nord.trovela.localhost`. Tokens name the address at which they
 * were asked for, so each host has an auth server of its own, over the same tables.
 */
export function createAuthHosts(mainOrigin: string, open: (origin: string) => Omit<AuthHost, "origin">) {
  const hosts = new Map<string, AuthHost>();
  return function hostNamed(name: string | null | undefined): AuthHost {
    const isOwn = name?.replace(/:\d+$/, "").endsWith(`.${LOCAL_BASE_DOMAIN}`);
    const origin = isOwn ? `http://${name}` : mainOrigin;
    const host = hosts.get(origin) ?? { origin, ...open(origin) };
    hosts.set(origin, host);
    return host;
  };
}
