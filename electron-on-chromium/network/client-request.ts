/*
 * Sends an HTTP request through Node and reports it with Electron's events. Headers and body are
 * collected first; `end` then schedules the sending, and the answer is either handed to listeners
 * or treated as a redirect, which sends again with a changed address and perhaps method. Failures,
 * aborts and finished responses meet in one closing step, so "close" is emitted once.
 */
import { EventEmitter } from "node:events";
import {
  type ClientRequest as HttpRequest,
  request as http,
  type IncomingMessage,
  type RequestOptions,
} from "node:http";
import { request as https } from "node:https";
import type { Session } from "./session";

type Options = Electron.ClientRequestConstructorOptions;

const REDIRECTS = [301, 302, 303, 307, 308];
/** Chromium sets these itself and refuses them from the host. */
const OWN_HEADERS = [
  "content-length",
  "host",
  "trailer",
  "te",
  "upgrade",
  "cookie2",
  "keep-alive",
  "transfer-encoding",
];

/** One request of a session, with Electron's events. Cookies are neither kept nor sent. */
export class ClientRequest
  extends EventEmitter
  implements Pick<Electron.ClientRequest, "abort" | "followRedirect" | "getHeader" | "removeHeader" | "setHeader">
{
  chunkedEncoding = false;
  readonly #options: Options;
  readonly #session: Session;
  /**
   * Keyed by lower-case name, so `Accept` and `accept` are one header and the later value wins.
   */
  readonly #headers = new Map<string, string>();
  /**
   * Kept after sending, because a redirect with status 307 or 308 sends the same body again.
   */
  readonly #body: Buffer[] = [];
  #url: string;
  #method: string;
  #request: HttpRequest | null = null;
  #followed = false;
  #ended = false;
  #closed = false;

  /**
   * An explicit session comes before a partition, and that before the default session. An address
   * that does not parse, or has another protocol than the two allowed, throws here and not as an
   * "error" event.
   */
  constructor(input: Options | string, defaultSession: Session, sessionOf: (partition: string) => Session) {
    super();
    this.#options = typeof input === "string" ? { url: input } : input;
    this.#url = this.#options.url ?? "";
    this.#method = (this.#options.method ?? "GET").toUpperCase();
    const { session, partition, headers = {} } = this.#options;
    this.#session = session ? (session as unknown as Session) : partition ? sessionOf(partition) : defaultSession;
    for (const [name, value] of Object.entries(headers)) this.setHeader(name, String(value));
    if (!/^https?:$/.test(new URL(this.#url).protocol)) throw new Error("ClientRequest only supports http: and https:");
  }

  setHeader(name: string, value: string): void {
    if (OWN_HEADERS.includes(name.toLowerCase())) throw new Error("net::ERR_INVALID_ARGUMENT");
    this.#headers.set(name.toLowerCase(), value);
  }

  getHeader(name: string): string {
    return this.#headers.get(name.toLowerCase()) ?? "";
  }

  removeHeader(name: string): void {
    this.#headers.delete(name.toLowerCase());
  }

  write(chunk: string | Buffer, encoding?: BufferEncoding, callback?: () => void): void {
    // Copies a given buffer, so the caller may reuse it after the call.
    this.#body.push(typeof chunk === "string" ? Buffer.from(chunk, encoding) : Buffer.from(chunk));
    if (callback) setImmediate(callback);
  }

  end(chunk?: string | Buffer, encoding?: BufferEncoding, callback?: () => void): this {
    if (this.#ended) throw new Error("Cannot end request twice");
    if (chunk !== undefined) this.write(chunk, encoding);
    this.#ended = true;
    // Leaves the caller time to attach listeners after `end`. An `abort` in between, or in a
    // "finish" listener, is noticed by `#send`, which then sends nothing.
    setImmediate(() => {
      this.emit("finish");
      callback?.();
      this.#send();
    });
    return this;
  }

  abort(): void {
    if (this.#closed) return;
    this.emit("abort");
    // Closed before the request is destroyed, so that the error this may raise is swallowed by
    // `#fail`.
    this.#close();
    this.#request?.destroy();
  }

  followRedirect(): void {
    this.#followed = true;
  }

  #send(): void {
    if (this.#closed) return;
    const body = Buffer.concat(this.#body);
    const options: RequestOptions = {
      method: this.#method,
      headers: { ...Object.fromEntries(this.#headers), ...(body.length > 0 && { "content-length": body.length }) },
    };
    try {
      // Chosen anew for each hop, as the address may have changed.
      options.agent = this.#session.agentFor(this.#url);
    } catch (error) {
      this.#fail(error as Error);
      return;
    }
    const send = this.#url.startsWith("https:") ? https : http;
    const request = send(this.#url, options, (response) => this.#receive(response));
    this.#request = request;
    request.on("error", (error) => this.#fail(asNetError(error)));
    request.end(body);
  }

  #receive(response: IncomingMessage): void {
    const location = response.headers.location;
    // A redirect status without a location is delivered as an ordinary response.
    if (location !== undefined && REDIRECTS.includes(response.statusCode ?? 0)) {
      // Drains the unwanted body; unread, it would hold on to the connection.
      response.resume();
      // The location may be relative, so it is resolved against the current address.
      this.#redirect(response, new URL(location, this.#url).href);
      return;
    }
    response.on("error", () => {});
    response.on("close", () => this.#close());
    this.emit("response", response);
  }

  #redirect(response: IncomingMessage, url: string): void {
    const status = response.statusCode ?? 0;
    // A POST answered with 302 goes on as GET, one answered with 307 stays POST. HEAD stays HEAD
    // for each status.
    const keepsMethod = status === 307 || status === 308 || this.#method === "HEAD";
    const method = keepsMethod ? this.#method : "GET";
    const mode = this.#options.redirect ?? "follow";
    if (mode === "error") {
      this.#fail(new Error("Attempted to redirect, but redirect policy was 'error'"));
      return;
    }
    // In "follow" mode the answer is yes beforehand. In "manual" mode a listener must call
    // `followRedirect` before it returns, since the flag is read right after the event.
    this.#followed = mode === "follow";
    this.emit("redirect", status, method, url, listHeaders(response));
    // A listener may have aborted the request.
    if (this.#closed) return;
    if (!this.#followed) {
      this.#fail(new Error("Redirect was cancelled"));
      return;
    }
    // The change to GET drops the body, and with it the content length.
    if (method !== this.#method) this.#body.length = 0;
    // Credentials meant for one origin must not reach another.
    if (new URL(url).origin !== new URL(this.#url).origin) this.removeHeader("authorization");
    this.#method = method;
    this.#url = url;
    this.#send();
  }

  /**
   * "error" comes before "close"; anything that fails after closing is ignored.
   */
  #fail(error: Error): void {
    if (this.#closed) return;
    this.emit("error", error);
    this.#close();
  }

  #close(): void {
    if (this.#closed) return;
    this.#closed = true;
    this.emit("close");
  }
}

/**
 * Keeps repeated headers as separate values, where Node's plain `headers` would join or drop some.
 */
function listHeaders({ headersDistinct }: IncomingMessage): Record<string, string[]> {
  return Object.fromEntries(Object.entries(headersDistinct).map(([name, values]) => [name, values ?? []]));
}

/**
 * `ENOTFOUND` becomes `net::ERR_NAME_NOT_RESOLVED`, an unlisted code `net::ERR_FAILED`. The cause
 * keeps Node's error.
 */
function asNetError(error: NodeJS.ErrnoException): Error {
  const names: Record<string, string> = {
    ECONNREFUSED: "ERR_CONNECTION_REFUSED",
    ECONNRESET: "ERR_CONNECTION_RESET",
    ENOTFOUND: "ERR_NAME_NOT_RESOLVED",
    ETIMEDOUT: "ERR_CONNECTION_TIMED_OUT",
  };
  return new Error(`net::${names[error.code ?? ""] ?? "ERR_FAILED"}`, { cause: error });
}
