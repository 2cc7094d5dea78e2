import type { Session } from "electron";
import { APP_SCHEME, PUBLIC_GATEWAY_URL } from "#sdk/addresses";

const ORIGIN = `${APP_SCHEME}://gateway-worker`;

/** The page of the hidden window. It is empty: the window's script does the work. */
export const WORKER_DOCUMENT_URL = `${ORIGIN}/`;

const policy = (...connections: string[]) =>
  [
    "default-src 'none'",
    `connect-src ${connections.join(" ")}`,
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
  ].join("; ");

const DOCUMENT = `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta http-equiv="Content-Security-Policy" content="${policy(new URL(PUBLIC_GATEWAY_URL).origin, "ws://localhost:*", "ws://127.0.0.1:*")}">
    <title>Trovela Gateway Worker</title>
  </head>
  <body></body>
</html>
`;

/** Whether an address is the hidden window's page. */
export function isWorkerDocument(url: string): boolean {
  return [ORIGIN, WORKER_DOCUMENT_URL, `${WORKER_DOCUMENT_URL}index.html`].includes(url);
}

/** Serves the hidden window its page, which may reach the gateway and nothing else. */
export function registerGatewayWorkerScheme({ protocol }: Pick<Session, "protocol">, gatewayUrl: URL): void {
  if (protocol.isProtocolHandled(APP_SCHEME)) return;
  const headers = {
    "content-security-policy": policy(gatewayUrl.origin),
    "content-type": "text/html; charset=utf-8",
    "cross-origin-opener-policy": "same-origin",
    "cross-origin-resource-policy": "same-origin",
    "permissions-policy": "camera=(), geolocation=(), microphone=()",
    "referrer-policy": "no-referrer",
    "x-content-type-options": "nosniff",
  };
  protocol.handle(APP_SCHEME, ({ method, url }) => {
    if (method !== "GET" && method !== "HEAD") return new Response(null, { status: 405 });
    if (!isWorkerDocument(url)) return new Response(null, { status: 404 });
    return new Response(method === "HEAD" ? null : DOCUMENT, { headers });
  });
}
