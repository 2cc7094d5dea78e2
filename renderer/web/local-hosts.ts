import type { DashboardPlatform } from "#app/runtime/platform";
import { LOCAL_BASE_DOMAIN } from "#sdk/addresses";

const fleetHosts = new RegExp(`https://([a-z0-9-]+\\.${LOCAL_BASE_DOMAIN.replaceAll(".", "\\.")})(?![\\w.:-])`, "g");

/** The dashboard names fleets' hosts as in public. On one machine they have neither a certificate nor a port of their own. */
export const toLocalHosts = (text: string, { protocol, port }: Pick<Location, "protocol" | "port">): string =>
  text.replace(fleetHosts, `${protocol}//$1:${port}`);

/** Whatever the page follows, opens or copies leads to the hosts of this machine. */
export function withLocalHosts(platform: DashboardPlatform): DashboardPlatform {
  const { location, navigation } = window;
  navigation?.addEventListener("navigate", (event) => {
    const address = toLocalHosts(event.destination.url, location);
    if (address === event.destination.url) return;
    event.preventDefault();
    // Only when this event is over may another navigation begin.
    setTimeout(() => (event.navigationType === "replace" ? location.replace(address) : location.assign(address)));
  });
  return {
    ...platform,
    openExternal: (url) => platform.openExternal(new URL(toLocalHosts(url.href, location))),
    clipboard: { writeText: (text) => platform.clipboard.writeText(toLocalHosts(text, location)) },
  };
}
