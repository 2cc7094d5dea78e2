import type { Net, Protocol } from "electron";
import { IDENTITY_CHECK_ORIGIN, PUBLIC_ORIGINS } from "#sdk/addresses";

type LocalFrameHost = {
  protocol: Pick<Protocol, "handle">;
  net: Pick<Net, "fetch">;
  /** A platform on this machine. */
  platformOrigin: string;
};

/**
 * Lets a platform on this machine answer for the public addresses of the maps and of the identity checks, so that during
 * development the pages frame them as everywhere else, under the same content policy. Never registered in a packaged application.
 */
export function serveLocalFrames({ protocol, net, platformOrigin }: LocalFrameHost): void {
  protocol.handle("https", (request) => {
    const { origin, pathname, search } = new URL(request.url);
    if (origin === PUBLIC_ORIGINS.maps) return net.fetch(new URL(`${pathname}${search}`, platformOrigin).href);
    if (origin === IDENTITY_CHECK_ORIGIN) {
      return net.fetch(new URL(`/identity-check${pathname}${search}`, platformOrigin).href);
    }
    return net.fetch(request, { bypassCustomProtocolHandlers: true });
  });
}
