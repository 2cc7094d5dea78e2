import type { IncomingMessage, ServerResponse } from "node:http";
import { Readable } from "node:stream";
import type { ReadableStream } from "node:stream/web";
import { LOCAL_BASE_DOMAIN } from "#sdk/addresses";

/** A request as the web platform knows it, from one of Node's. */
export function toWebRequest(message: IncomingMessage, origin: string): Request {
  const headers = new Headers();
  for (const [name, value] of Object.entries(message.headers)) {
    for (const entry of Array.isArray(value) ? value : [value ?? ""]) headers.append(name, entry);
  }
  const method = message.method ?? "GET";
  const hasBody = method !== "GET" && method !== "HEAD";
  return new Request(new URL(message.url ?? "/", origin), {
    method,
    headers,
    ...(hasBody ? { body: Readable.toWeb(message), duplex: "half" } : {}),
  } as unknown as RequestInit);
}

/** A session holds on all hosts of the platform: on the dashboard's and on those of fleets. */
const cookieOn = (host: string | undefined, cookie: string): string =>
  host?.replace(/:\d+$/, "").endsWith(`.${LOCAL_BASE_DOMAIN}`) ? `${cookie}; Domain=${LOCAL_BASE_DOMAIN}` : cookie;

/** Writes a web response out on Node's, streamed, with each cookie in a header of its own. */
export async function sendWebResponse(response: Response, target: ServerResponse): Promise<void> {
  target.statusCode = response.status;
  if (response.statusText) target.statusMessage = response.statusText;
  for (const [name, value] of response.headers) if (name !== "set-cookie") target.setHeader(name, value);
  const cookies = response.headers.getSetCookie().map((cookie) => cookieOn(target.req.headers.host, cookie));
  if (cookies.length > 0) target.setHeader("set-cookie", cookies);
  if (!response.body) {
    target.end();
    return;
  }
  const body = Readable.fromWeb(response.body as ReadableStream);
  target.on("close", () => body.destroy());
  await new Promise<void>((resolve) => {
    body.on("error", () => target.destroy());
    target.on("close", resolve);
    body.pipe(target);
  });
}
