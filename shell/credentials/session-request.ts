/*
 * Sends a `Request` through Electron's `net.request` on a given session and turns the events that
 * follow into a `Response`. `send` reads the body, opens the request and copies the headers;
 * `receive` attaches the listeners and settles the promise with whichever event comes first. The
 * signal is watched until the request closes, so an abort also ends a body that is still arriving.
 */
import { Readable } from "node:stream";
import type { ClientRequest, Net, Session } from "electron";

/** What credentials need of a browser session. */
export type CredentialSession = Pick<Session, "isPersistent" | "resolveProxy" | "setProxy" | "closeAllConnections"> & {
  send: (request: Request, signal: AbortSignal) => Promise<Response>;
};

/** The network stack sets these itself and refuses them from callers. */
const ownHeaders = [
  "connection",
  "content-length",
  "host",
  "keep-alive",
  "te",
  "trailer",
  "transfer-encoding",
  "upgrade",
];

/**
 * The `Response` constructor throws when one of these comes with a body, even an empty stream.
 */
const statusesWithoutBody = [204, 205, 304];

/**
 * A session whose requests answer like `fetch`. Electron's own fetch hides the answers that redirect and joins cookies
 * into one line, and sign-in needs both.
 */
export function toCredentialSession(session: Session, net: Pick<Net, "request">): CredentialSession {
  return {
    isPersistent: () => session.isPersistent(),
    resolveProxy: (url) => session.resolveProxy(url),
    setProxy: (config) => session.setProxy(config),
    closeAllConnections: () => session.closeAllConnections(),
    async send(request, signal) {
      const { method, url } = request;
      const body = request.body ? Buffer.from(await request.arrayBuffer()) : undefined;
      // `receive` listens to the signal only from later on, so an abort during the reading of the
      // body has to be caught here.
      signal.throwIfAborted();
      const outgoing = net.request({
        method,
        url,
        session,
        cache: "no-store",
        credentials: "omit",
        redirect: request.redirect,
        referrerPolicy: "no-referrer",
      });
      for (const [name, value] of request.headers) {
        // `Headers` yields its names in lower case, so they match the list as they are.
        if (!ownHeaders.includes(name)) outgoing.setHeader(name, value);
      }
      // The listeners are attached before `end` sends the request, so no event can be missed.
      const answer = receive(outgoing, method, signal);
      outgoing.end(body);
      return answer;
    },
  };
}

function receive(outgoing: ClientRequest, method: string, signal: AbortSignal): Promise<Response> {
  return new Promise((resolve, reject) => {
    const abort = () => {
      // Rejecting comes before aborting, because the abort leads to `close`, whose general message
      // would otherwise win.
      reject(signal.reason);
      outgoing.abort();
    };
    signal.addEventListener("abort", abort, { once: true });
    outgoing.on("close", () => {
      signal.removeEventListener("abort", abort);
      reject(new Error("The connection was closed"));
    });
    outgoing.on("error", reject);
    outgoing.on("redirect", (status, _method, location, headers) => {
      // The redirect itself is the answer and is not followed. It resolves first, so the `close`
      // after the abort can no longer reject.
      resolve(new Response(null, { status, headers: toHeaders({ ...headers, location }) }));
      outgoing.abort();
    });
    outgoing.on("response", (incoming) => {
      // It is a readable stream, which Electron's types leave out.
      const stream = incoming as unknown as Readable;
      const { statusCode: status, statusMessage: statusText } = incoming;
      const hasBody = method !== "HEAD" && !statusesWithoutBody.includes(status);
      // A body that nobody will read is drained, so the stream can end.
      if (!hasBody) stream.resume();
      stream.on("close", () => {
        // A reader that cancels early closes the stream before its end, and the request must then
        // stop as well.
        if (!stream.readableEnded) outgoing.abort();
      });
      const body = hasBody ? (Readable.toWeb(stream) as ReadableStream<Uint8Array>) : null;
      resolve(new Response(body, { status, statusText, headers: toHeaders(incoming.headers) }));
    });
  });
}

function toHeaders(received: Record<string, string | string[]>): Headers {
  const headers = new Headers();
  for (const [name, values] of Object.entries(received)) {
    // A single string and a list are treated alike. Appending keeps two `set-cookie` values apart,
    // where `set` would leave only the last.
    for (const value of [values].flat()) headers.append(name, value);
  }
  return headers;
}
