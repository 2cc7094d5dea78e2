/*
 * Keeps a table from scheme name to handler, so that a request for one of the application's own
 * addresses is answered in this process. The handler has to be in the table before `answer` looks
 * it up, and a scheme must be released before it can get another one.
 */
import { registerOwnScheme } from "../addresses";

type SchemeHandler = (request: Request) => Response | Promise<Response>;

/** One session's answers for the application's own schemes. */
export class Protocol implements Pick<Electron.Protocol, "handle" | "unhandle" | "isProtocolHandled"> {
  readonly #handlers = new Map<string, SchemeHandler>();

  registerSchemesAsPrivileged(schemes: Electron.CustomScheme[]): void {
    for (const { scheme } of schemes) registerOwnScheme(scheme);
  }

  handle(scheme: string, handler: SchemeHandler): void {
    if (this.#handlers.has(scheme)) throw new Error(`Failed to register protocol: ${scheme}`);
    this.#handlers.set(scheme, handler);
  }

  unhandle(scheme: string): void {
    this.#handlers.delete(scheme);
  }

  isProtocolHandled(scheme: string): boolean {
    return this.#handlers.has(scheme);
  }

  async answer(request: Request): Promise<Response> {
    const handler = this.#handlers.get(new URL(request.url).protocol.slice(0, -1));
    if (!handler) throw new Error(`net::ERR_UNKNOWN_URL_SCHEME ${request.url}`);
    return handler(request);
  }
}
