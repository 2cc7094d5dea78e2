/*
 * Tests the parts the hidden window is built from, without starting Electron: the request filters
 * that attach the credential, the scheme handler that serves the window's page, and the lease that
 * admits one holder at a time. The filter tests run through `openGuard`, which collects the
 * handlers registered on a fake session and lets a test call them by name. The scheme and lease
 * tests need no shared setup.
 */
import type { BrowserWindow, Session } from "electron";
import { expect, it, vi } from "vitest";
import { AsyncLease } from "./async-lease";
import { guardUpgrade } from "./upgrade-credential";
import { registerGatewayWorkerScheme } from "./worker-document";

type Answer = { cancel?: boolean; requestHeaders?: Record<string, string> };
type Filter = (details: object, decide: (answer: Answer) => void) => void;

function openGuard() {
  const filters: Record<string, Filter> = {};
  // Mimics the `webRequest` setters by keeping the handler under a short name, so `ask` can later
  // play a network event.
  const set = (name: string) => (filter: Filter) => {
    filters[name] = filter;
  };
  const webRequest = {
    onBeforeRequest: set("request"),
    onBeforeSendHeaders: set("headers"),
    onHeadersReceived: set("response"),
    onBeforeRedirect: set("redirect"),
  };
  const onRejected = vi.fn();
  guardUpgrade({
    session: { webRequest } as unknown as Session,
    window: { webContents: { id: 7, on: vi.fn() } } as unknown as BrowserWindow,
    gatewayUrl: new URL("wss://gateway.trovela.example/ws"),
    token: "secret",
    onRejected,
  });
  const ask = (name: string, details: object) => {
    const decide = vi.fn<(answer: Answer) => void>();
    // `details` is spread last, so a case could bring its own headers; the result is undefined
    // when the filter gives no answer.
    filters[name]?.({ requestHeaders: { Origin: "x" }, ...details }, decide);
    return decide.mock.lastCall?.[0];
  };
  return { ask, onRejected };
}

const document = { id: 1, webContentsId: 7, resourceType: "mainFrame", url: "trovela-dashboard://gateway-worker/" };
const upgrade = { id: 2, webContentsId: 7, resourceType: "webSocket", url: "wss://gateway.trovela.example/ws" };

it("adds the credential to the one upgrade and to nothing else", () => {
  const { ask, onRejected } = openGuard();
  expect(ask("request", document)).toEqual({ cancel: false });
  expect(ask("headers", document)).toEqual({ requestHeaders: { Origin: "x" } });
  // Each variant differs from the real upgrade in one point, the contents id, the address or the
  // resource type, and that is enough to refuse it in both filters.
  for (const other of [
    { ...upgrade, webContentsId: 8 },
    { ...upgrade, url: "wss://elsewhere.example/ws" },
    { ...upgrade, resourceType: "xhr" },
  ]) {
    expect(ask("request", other)).toEqual({ cancel: true });
    expect(ask("headers", other)).toEqual({ cancel: true });
  }
  expect(ask("request", upgrade)).toEqual({ cancel: false });
  expect(ask("headers", upgrade)).toEqual({ requestHeaders: { Origin: "x", Authorization: "Bearer secret" } });
  // Once request 2 has been let through, an otherwise identical one with another id is refused.
  expect(ask("request", { ...upgrade, id: 3 })).toEqual({ cancel: true });
  ask("response", { id: 2, statusCode: 101 });
  expect(onRejected).not.toHaveBeenCalled();
  // Status 101 means the upgrade succeeded; after it, even the same request gets the credential no
  // second time.
  expect(ask("headers", upgrade)).toEqual({ cancel: true });
});

it.each(["response", "redirect"])("reports a refused upgrade by its %s", (filter) => {
  const { ask, onRejected } = openGuard();
  ask("request", upgrade);
  ask(filter, { id: 2, statusCode: 401 });
  expect(onRejected).toHaveBeenCalledExactlyOnceWith(401);
  expect(ask("headers", upgrade)).toEqual({ cancel: true });
});

// A missing method counts as GET. The `%2e%2e` case matters because a URL parser folds that path
// into `/index.html`, so the 404 holds only if the address is judged as it was written.
it.each([
  { url: "trovela-dashboard://gateway-worker/", status: 200 },
  { url: "trovela-dashboard://gateway-worker/index.html", status: 200 },
  { url: "trovela-dashboard://gateway-worker/", method: "POST", status: 405 },
  { url: "trovela-dashboard://gateway-worker/other", status: 404 },
  { url: "trovela-dashboard://gateway-worker/%2e%2e/index.html", status: 404 },
  { url: "trovela-dashboard://gateway-worker/?a=1", status: 404 },
  { url: "trovela-dashboard://app/", status: 404 },
])("answers $method $url with $status", async ({ url, method = "GET", status }) => {
  const handle = vi.fn<(scheme: string, handler: (request: Request) => Response) => void>();
  const protocol = { isProtocolHandled: () => false, handle };
  registerGatewayWorkerScheme({ protocol } as unknown as Session, new URL("wss://gateway.trovela.example/ws"));
  const answer = handle.mock.lastCall?.[1]({ url, method } as Request);
  expect(answer?.status).toBe(status);
  const policy = answer?.headers.get("content-security-policy");
  if (status === 200) expect(policy).toContain("connect-src wss://gateway.trovela.example;");
});

it("lends to one at a time, in the order they came, and passes over those who gave up", async () => {
  const lease = new AsyncLease();
  const { signal } = new AbortController();
  const impatient = new AbortController();
  const release = await lease.acquire(signal);
  const second = lease.acquire(impatient.signal);
  const third = lease.acquire(signal);
  impatient.abort(new Error("gave up"));
  await expect(second).rejects.toThrow("gave up");
  release();
  // The second call must do nothing: by now the third holds the lease, and freeing it again would
  // let the fourth in too early.
  release();
  const releaseThird = await third;
  const fourth = vi.fn();
  lease.acquire(signal).then(fourth);
  await Promise.resolve();
  expect(fourth).not.toHaveBeenCalled();
  releaseThird();
  await vi.waitFor(() => expect(fourth).toHaveBeenCalled(), { interval: 1 });
});
