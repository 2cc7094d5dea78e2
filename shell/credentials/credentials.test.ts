/*
 * Tests the credential network from the reading of proxy answers up to whole requests. The pool
 * tests run `createCredentialFetch` over test sessions and watch when a session is lent, bound to
 * a route and handed on. The later tests use `startNet`, which puts an event emitter in place of
 * Electron's request, and let the real `toCredentialSession` turn its events into responses. No
 * network is needed, since answers come from a `send` function or from emitted events.
 */
import { EventEmitter } from "node:events";
import { Readable } from "node:stream";
import type { Net, Session } from "electron";
import { expect, it, vi } from "vitest";
import { createTestSession } from "#shell/testing";
import { type CredentialSession, createCredentialFetch, createCredentialNetwork, toCredentialSession } from "./index";
import { normalizeProxyHostPort, parseProxyRoute } from "./proxy-route";

// DIRECT beside a proxy refuses the whole answer, and so does an unknown keyword such as QUIC.
// Keyword and place are parted by exactly one space, so two of them fail.
it.each([
  ["DIRECT", "direct"],
  ["PROXY A.example:8080; SOCKS5 [::1]:1080", "fixed:http://a.example:8080,socks5://[::1]:1080"],
  ["PROXY a.example:8080; DIRECT", undefined],
  ["QUIC a.example:443", undefined],
  ["PROXY  a.example:8080", undefined],
  ["", undefined],
])("proxy answer '%s' leads to %s", (answer, key) => {
  expect(parseProxyRoute(answer)?.key).toBe(key);
});

// The port must lie between 1 and 65535. A bare host may hold no colon, so `a:b:80` is refused,
// while brackets let `[::1]` through.
it.each([
  ["[::1]:3128", "[::1]:3128"],
  ["PROXY.example:80", "proxy.example:80"],
  ["a.example:0", null],
  ["a.example:65536", null],
  ["user@a.example:80", null],
  ["a:b:80", null],
  ["a.example", null],
  ["a.example/x:80", null],
  ["a.example\\x:80", null],
])("proxy place '%s' reads as %s", (text, place) => {
  expect(normalizeProxyHostPort(text)).toBe(place);
});

it("knows the same proxies in another order", () => {
  const [first, second] = ["PROXY a:1;PROXY b:2", "PROXY b:2;PROXY a:1"].map(parseProxyRoute);
  expect(first?.comparisonKey).toBe(second?.comparisonKey);
  expect(first?.key).not.toBe(second?.key);
});

it("lends a session until its answer is read, in the order of asking", async () => {
  const send = async (request: Request) => new Response(new URL(request.url).pathname);
  // Two sessions serve four requests: the first two answers stay unread, so the third and fourth
  // have to wait.
  const requestSessions = [createTestSession({ send }), createTestSession({ send })];
  const fetch = createCredentialFetch({ requestSessions, resolverSession: createTestSession() });
  const [first, second] = [await fetch("http://a.example/1"), await fetch("http://a.example/2")];
  const leaving = new AbortController();
  const third = fetch("http://a.example/3", { signal: leaving.signal });
  const fourth = fetch("http://a.example/4");
  // Resolving the proxy is asynchronous, so this turn of the event loop lets both requests join
  // the waiting line before the third gives up.
  await new Promise(setImmediate);
  leaving.abort(new Error("No longer wanted"));
  await expect(third).rejects.toThrow("No longer wanted");
  expect(() => first.clone()).toThrow("Credential-bearing responses cannot be cloned");
  // Reading to the end releases the session. Had the third kept its place in line, the session
  // would go to it and the fourth would wait forever.
  expect(await first.text()).toBe("/1");
  expect(await (await fourth).text()).toBe("/4");
  await second.body?.cancel();
});

it("binds a session to the system's proxies, or sends nothing", async () => {
  // An answer without a body gives its session back at once, so the one session is free again for
  // the later requests.
  const sent = vi.fn(async () => new Response());
  const session = createTestSession({ send: sent });
  const system = { proxies: "PROXY a.example:8080" };
  const resolverSession = createTestSession({ resolveProxy: async () => system.proxies });
  const fetch = createCredentialFetch({ requestSessions: [session], resolverSession });
  await fetch("http://api.example/");
  expect(await session.resolveProxy("")).toBe("PROXY a.example:8080");
  // This answer is refused while the route is read, before a session is taken from the pool.
  system.proxies = "PROXY a.example:8080; DIRECT";
  await expect(fetch("http://api.example/")).rejects.toThrow("Credential proxy configuration is unsupported");
  system.proxies = "PROXY b.example:8080";
  // The session now ignores new settings and still resolves to proxy a, so the check that follows
  // `setProxy` finds a different `comparisonKey`.
  session.setProxy = async () => undefined;
  await expect(fetch("http://api.example/")).rejects.toThrow("Credential proxy configuration could not be constrained");
  expect(sent).toHaveBeenCalledTimes(1);
});

it("refuses sessions that are shared or written to disk", () => {
  const resolverSession = createTestSession();
  const pools = (control: CredentialSession) => ({
    controlRequestSessions: [control],
    rendererRequestSessions: [createTestSession()],
    transferRequestSessions: [createTestSession()],
    resolverSession,
  });
  expect(() => createCredentialNetwork(pools(createTestSession()))).not.toThrow();
  const refusal = "Credential network requires isolated in-memory sessions";
  // The resolver session doubles as a control session here, so the set of all sessions is smaller
  // than their list.
  expect(() => createCredentialNetwork(pools(resolverSession))).toThrow(refusal);
  expect(() => createCredentialNetwork(pools(createTestSession({ isPersistent: () => true })))).toThrow(refusal);
});

/** The network stack, as far as one request sees it. */
function startNet(play: (request: EventEmitter) => void) {
  const headers = new Map<string, string>();
  // Aborting emits `close` straight away, so a promise must be settled before the abort to keep
  // its result.
  const request = Object.assign(new EventEmitter(), {
    setHeader: (name: string, value: string) => headers.set(name, value),
    abort: vi.fn(() => request.emit("close")),
    // The events come in a later turn, when `send` has attached its listeners.
    end: () => setImmediate(() => play(request)),
  });
  const net = { request: vi.fn(() => request) };
  const session = toCredentialSession(
    createTestSession() as unknown as Session,
    net as unknown as Pick<Net, "request">,
  );
  return { headers, net, request, session };
}

it("shows redirects and every cookie of an answer", async () => {
  const redirecting = startNet((request) => {
    // The target is an argument of the event and not among its headers, so the `location` of the
    // response has to be taken from there.
    request.emit("redirect", 302, "GET", "http://api.example/callback?code=1", { vary: ["accept"] });
  });
  const asked = new Request("http://api.example/", { redirect: "manual", headers: { cookie: "a=1" } });
  const redirect = await redirecting.session.send(asked, new AbortController().signal);
  expect([redirect.status, redirect.headers.get("location")]).toEqual([302, "http://api.example/callback?code=1"]);
  expect(redirecting.headers.get("cookie")).toBe("a=1");
  expect(redirecting.request.abort).toHaveBeenCalled();

  const answering = startNet((request) => {
    const incoming = Readable.from([Buffer.from("hel"), Buffer.from("lo")]);
    // The date holds a comma, so cookies joined into one line could not simply be split at commas
    // again.
    const headers = { "set-cookie": ["a=1; Path=/", "b=2; Expires=Fri, 01 Jan 2027 00:00:00 GMT"] };
    request.emit("response", Object.assign(incoming, { statusCode: 200, statusMessage: "OK", headers }));
  });
  const fetch = createCredentialFetch({ requestSessions: [answering.session], resolverSession: createTestSession() });
  const answer = await fetch("http://api.example/", { method: "POST", body: "{}" });
  expect(answer.headers.getSetCookie()).toHaveLength(2);
  expect(await answer.text()).toBe("hello");
  // The caller named no redirect mode, so the default `follow` has become `error` on the way.
  expect(answering.net.request).toHaveBeenCalledWith(
    expect.objectContaining({ credentials: "omit", redirect: "error", cache: "no-store" }),
  );
});

it("ends the request when its caller does", async () => {
  // The empty function emits nothing, so the request stays open until the caller aborts.
  const { request, session } = startNet(() => undefined);
  const caller = new AbortController();
  const answer = session.send(new Request("http://api.example/"), caller.signal);
  setImmediate(() => caller.abort(new Error("Enough")));
  // The abort also emits `close`, but that rejection comes second and changes nothing, so the
  // caller's own reason stands.
  await expect(answer).rejects.toThrow("Enough");
  expect(request.abort).toHaveBeenCalled();
});
