import type { Net, Protocol } from "electron";
import { PUBLIC_ORIGINS } from "#sdk/addresses";

type LocalMapFrameHost = {
  protocol: Pick<Protocol, "handle">;
  net: Pick<Net, "fetch">;
  /** A platform on this machine. */
  platformOrigin: string;
};

/**
 * Lets a platform on this machine answer for the public address of the maps, so that during development the pages frame
 * them as everywhere else, under the same content policy. Never registered in a packaged application.
 */
export function serveLocalMapFrame({ protocol, net, platformOrigin }: LocalMapFrameHost): void {
  protocol.handle("https", (request) => {
    const { origin, pathname } = new URL(request.url);
    if (origin === PUBLIC_ORIGINS.maps) return net.fetch(new URL(pathname, platformOrigin).href);
    return net.fetch(request, { bypassCustomProtocolHandlers: true });
  });
}
