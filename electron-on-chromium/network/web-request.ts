/**
 * Stores at most one filtered listener for each kind of event and runs it when the network code
 * reports such an event. The `on…` setters fill the table; `beforeRequest`, `beforeSendHeaders`
 * and `headersReceived` wait for the listener's answer, while `tell` only informs. All of them
 * look the listener up at the time of the event, so a change counts from the next event on. When
 * no listener fits, the answer is an empty object, which asks for no change.
 */
type Filter = { urls: string[]; types?: string[] };
type Headers = Record<string, string | string[]>;
type BeforeAnswer = { cancel?: boolean; redirectURL?: string };
type HeadersAnswer = { cancel?: boolean; requestHeaders?: Headers };
type ResponseAnswer = { cancel?: boolean; responseHeaders?: Headers; statusLine?: string };

/** As a method, since each filter's listener has details and an answer of its own. */
type AnyListener = { listen(details: object, callback: (answer: object) => void): void }["listen"];
type Hook = "before" | "headers" | "response" | "redirect" | "started" | "completed" | "failed";

/** The request filters of one session. Electron keeps one listener of each kind, and `null` removes it. */
export class WebRequest
  implements
    Pick<
      Electron.WebRequest,
      "onBeforeRequest" | "onBeforeSendHeaders" | "onHeadersReceived" | "onBeforeRedirect" | "onErrorOccurred"
    >
{
  readonly #hooks = new Map<Hook, { filter: Filter; listener: AnyListener }>();

  /**
   * These are fields holding closures, so a setter still works when it is taken off the object and
   * called alone.
   */
  onBeforeRequest = this.#setter("before");
  onBeforeSendHeaders = this.#setter("headers");
  onHeadersReceived = this.#setter("response");
  onBeforeRedirect = this.#setter("redirect");
  onResponseStarted = this.#setter("started");
  onCompleted = this.#setter("completed");
  onErrorOccurred = this.#setter("failed");

  beforeRequest(details: object): Promise<BeforeAnswer> {
    return this.#ask("before", details);
  }

  beforeSendHeaders(details: { requestHeaders: Headers }): Promise<HeadersAnswer> {
    return this.#ask("headers", details);
  }

  headersReceived(details: {
    responseHeaders: Headers;
    statusCode: number;
    statusLine: string;
  }): Promise<ResponseAnswer> {
    return this.#ask("response", details);
  }

  tell(hook: "redirect" | "started" | "completed" | "failed", details: object): void {
    // The listener may expect a callback as its second argument, so it gets one that does nothing.
    this.#listenerFor(hook, details)?.(details, () => {});
  }

  #setter(hook: Hook) {
    // Takes `(listener)`, `(filter, listener)` or `(null)`. A filter followed by null removes the
    // listener too, and a listener without a filter is stored with an empty list of addresses,
    // which fits every address.
    return (filterOrListener: Electron.WebRequestFilter | AnyListener | null, listener?: AnyListener | null): void => {
      const isFilter = filterOrListener !== null && typeof filterOrListener === "object";
      const chosen = isFilter ? listener : filterOrListener;
      if (!chosen) this.#hooks.delete(hook);
      else this.#hooks.set(hook, { filter: isFilter ? filterOrListener : { urls: [] }, listener: chosen });
    };
  }

  #ask<Answer>(hook: Hook, details: object): Promise<Answer> {
    const listener = this.#listenerFor(hook, details);
    // The request waits until the listener calls back, however long that takes. Only the first
    // call counts, and a call without an answer becomes an empty object.
    return new Promise((resolve) => {
      if (listener) listener(details, (answer) => resolve((answer ?? {}) as Answer));
      else resolve({} as Answer);
    });
  }

  #listenerFor(hook: Hook, details: object): AnyListener | null {
    const { filter, listener } = this.#hooks.get(hook) ?? {};
    const { url, resourceType } = details as { url: string; resourceType: string };
    if (!filter || !listener) return null;
    if (filter.types && !filter.types.includes(resourceType)) return null;
    return filter.urls.length === 0 || filter.urls.some((pattern) => matches(pattern, url)) ? listener : null;
  }
}

/** Chromium's match patterns: `<all_urls>`, or an address in which `*` stands for anything. */
function matches(pattern: string, url: string): boolean {
  if (pattern === "<all_urls>") return true;
  // The text between the stars is escaped, so that its dots and question marks stand for
  // themselves. `*.png` becomes `^.*\.png$`, which fits an address ending in `.png` but not one
  // with a query after it.
  const parts = pattern.split("*").map((part) => part.replace(/[.+?^${}()|[\]\\]/g, "\\$&"));
  return new RegExp(`^${parts.join(".*")}$`).test(url);
}
