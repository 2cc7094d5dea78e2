import type { Net, Protocol } from "electron";
import { APP_ORIGIN, IDENTITY_CHECK_ORIGIN, PUBLIC_ORIGINS } from "#sdk/addresses";

type LocalFrameHost = {
  protocol: Pick<Protocol, "handle">;
  net: Pick<Net, "fetch">;
  /** A platform on this machine. */
  platformOrigin: string;
};

/** Where the pages load the card provider's script, and where that script takes what was entered. */
const CARD_SCRIPTS = "https://js.stripe.com";
const CARD_PAYMENTS = "https://api.stripe.com";

/**
 * Lets a platform on this machine answer for the public addresses of the maps, the identity checks and the card provider, so
 * that during development the pages load them as everywhere else, under the same content policy. Never registered in a
 * packaged application.
 */
export function serveLocalFrames({ protocol, net, platformOrigin }: LocalFrameHost): void {
  async function forwardPayment(request: Request, url: URL): Promise<Response> {
    const { method, headers } = request;
    const body = method === "POST" ? await request.text() : undefined;
    const answer = await net.fetch(url.href, {
      method,
      headers: { accept: headers.get("accept") ?? "*/*" },
      body: body && new URLSearchParams(body),
    });
    // The dashboard asks from an origin of its own.
    return new Response(answer.body, {
      status: answer.status,
      headers: { "content-type": answer.headers.get("content-type") ?? "", "access-control-allow-origin": APP_ORIGIN },
    });
  }

  protocol.handle("https", (request) => {
    const { origin, pathname, search } = new URL(request.url);
    if (origin === PUBLIC_ORIGINS.maps) return net.fetch(new URL(`${pathname}${search}`, platformOrigin).href);
    if (origin === IDENTITY_CHECK_ORIGIN) {
      return net.fetch(new URL(`/identity-check${pathname}${search}`, platformOrigin).href);
    }
    if (origin === CARD_SCRIPTS) return net.fetch(new URL("/card-provider.js", platformOrigin).href);
    if (origin === CARD_PAYMENTS) return forwardPayment(request, new URL(`${pathname}${search}`, platformOrigin));
    return net.fetch(request, { bypassCustomProtocolHandlers: true });
  });
}
