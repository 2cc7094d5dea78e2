import { expect, it, vi } from "vitest";
import type { HostStreamFrame } from "#sdk/bridge";
import { DesktopSessionAbsentError } from "#shell/auth";
import { createSessionEpoch } from "#shell/session";
import { createTestPage, settle } from "#shell/testing";
import { createNetworkBridge } from "./network-bridge";

const profile = { destination: "api", method: "GET", path: "/api/users/profile", expectedSessionEpoch: 0 };
const trusted = () => {};

function openBridge({
  assertSender = trusted,
  getServiceToken = async (_force?: boolean) => "token",
  getSessionCookie = async (_force?: boolean) => "session=1",
} = {}) {
  const page = createTestPage();
  const fetchImpl = vi.fn(async (_url: unknown, _init?: RequestInit): Promise<Response> => new Response("{}"));
  const onAuthoritativeSessionLoss = vi.fn(async () => {});
  // The callback names the bridge before its declaration below. That works because it runs only
  // when a transition begins, and by then the constant has its value.
  const sessionEpoch = createSessionEpoch({ onTransitionBegin: () => bridge.reset() });
  const bridge = createNetworkBridge({
    ipc: page.ipc,
    assertSender,
    apiBaseUrl: new URL("https://api.trovela.example"),
    auth: { getServiceToken, getSessionCookie },
    fetchImpl,
    sessionEpoch,
    onAuthoritativeSessionLoss,
  });
  const open = (request: object = profile) => page.open<HostStreamFrame>(request);
  return { bridge, fetchImpl, onAuthoritativeSessionLoss, open, sessionEpoch };
}

/**
 * The stream hands out its chunks at the start and is never closed, so a request that answers with
 * it stays open until something cancels it. The spy shows whether that happened.
 */
function bodyOf(...chunks: Uint8Array[]) {
  const cancel = vi.fn();
  const body = new ReadableStream<Uint8Array>({
    start: (controller) => chunks.forEach((chunk) => void controller.enqueue(chunk)),
    cancel,
  });
  return { body, cancel };
}

const error = (code: string, message: string) => ({ type: "error", code, message });
/**
 * Frames other than chunks give an empty array, which flatMap drops, so only byte counts remain.
 */
const sizes = (frames: HostStreamFrame[]) =>
  frames.flatMap((frame) => (frame.type === "chunk" ? frame.data.byteLength : []));

it("sends a body only as far as the page has asked for it", async () => {
  const { fetchImpl, open } = openBridge();
  const bytes = Uint8Array.from({ length: 250 }, (_, index) => index);
  // A 404 is an ordinary answer to the bridge, not a failure. The cookie header is there to be
  // filtered out, while the etag must come through.
  fetchImpl.mockResolvedValue(new Response(bytes, { status: 404, headers: { "set-cookie": "a=b", etag: "1" } }));
  const request = open();
  expect(await request.hears(1)).toEqual([{ type: "headers", status: 404, statusText: "", headers: { etag: "1" } }]);
  // No credit has been given yet. The pause gives a body that is sent too early the time to show
  // itself in the frames checked below.
  await settle();
  request.post({ type: "credit", bytes: 100 });
  await request.hears(2);
  await settle();
  expect(sizes(request.frames)).toEqual([100]);
  // The first 100 bytes used up the first credit and left 150 pending. The new credit covers these
  // and leaves 850, so the pump reads on, finds the end of the body and says so.
  request.post({ type: "credit", bytes: 1000 });
  const frames = await request.ends();
  expect(sizes(frames)).toEqual([100, 150]);
  expect(frames.at(-1)).toEqual({ type: "end" });
  // Index 2 is the second chunk, after the headers and the first 100 bytes.
  expect(frames[2]).toMatchObject({ data: bytes.slice(100) });
});

it("adds the credential, and nothing of the page's reaches another place", async () => {
  const { fetchImpl, open } = openBridge();
  // A 204 has no body, so the end follows the headers although the page gives no credit.
  fetchImpl.mockResolvedValue(new Response(null, { status: 204 }));
  const request = open({
    destination: "connect",
    method: "POST",
    path: "/orders.v1.OrderService/GetOrder",
    headers: { "Content-Type": "application/proto", "If-Match": '"7"' },
    body: new ArrayBuffer(0),
    expectedSessionEpoch: 0,
  });
  expect((await request.ends()).map((frame) => frame.type)).toEqual(["headers", "end"]);
  const [url, init] = fetchImpl.mock.lastCall ?? [];
  expect(url).toBe("https://api.trovela.example/orders.v1.OrderService/GetOrder");
  expect(init).toMatchObject({ method: "POST", redirect: "error" });
  // The whole set is compared, so a header too many fails the test as well. The names given in
  // mixed case arrive in lower case, and if-match passes only because the destination is connect.
  expect(init?.headers).toEqual({
    authorization: "Bearer token",
    "content-type": "application/proto",
    "if-match": '"7"',
    "x-client-surface": "dashboard",
    "x-trovela-client-surface": "desktop",
  });
});

it("replaces a refused token once", async () => {
  const { fetchImpl, open } = openBridge({ getServiceToken: async (force) => (force ? "new" : "old") });
  // Each call gets a response of its own, because the body of the refused one is cancelled before
  // the second attempt.
  fetchImpl.mockImplementation(async () => new Response("refused", { status: 401 }));
  const request = open();
  expect(await request.hears(1)).toMatchObject([{ type: "headers", status: 401 }]);
  // After the first 401 the unforced call still gives "old", the very token that was refused, so a
  // new one is forced. The second 401 is not tried again but goes to the page as the answer.
  const tokens = fetchImpl.mock.calls.map(([, init]) => new Headers(init?.headers).get("authorization"));
  expect(tokens).toEqual(["Bearer old", "Bearer new"]);
});

it("takes sixteen requests at a time", async () => {
  const { fetchImpl, open } = openBridge();
  // These bodies never end, so all sixteen requests keep their places while the seventeenth is
  // tried.
  fetchImpl.mockImplementation(async () => new Response(bodyOf().body));
  const running = Array.from({ length: 16 }, () => open());
  await Promise.all(running.map((request) => request.hears(1)));
  expect(await open().ends()).toEqual([error("request_limit", "Too many concurrent desktop requests")]);
  // Giving up one request, whichever it is, must free its place for the next.
  running[3]?.post({ type: "cancel" });
  await running[3]?.ends();
  expect(await open().hears(1)).toMatchObject([{ type: "headers" }]);
});

it("cuts a running answer when the session changes, and sends nothing more of it", async () => {
  const { fetchImpl, open, sessionEpoch } = openBridge();
  const { body, cancel } = bodyOf(new Uint8Array(10));
  fetchImpl.mockResolvedValueOnce(new Response(body));
  const request = open();
  await request.hears(1);
  // Beginning the transition resets the bridge, which cuts the request. The credit posted after it
  // comes too late to bring out any of the ten bytes.
  const transition = sessionEpoch.beginTransition();
  request.post({ type: "credit", bytes: 100 });
  const cut = error("session_changed", "The desktop session scope changed");
  expect(await request.ends()).toMatchObject([{ type: "headers" }, cut]);
  expect(cancel).toHaveBeenCalled();

  // A new request is refused while the transition is still open, and again after its release,
  // because it names epoch 0 and the commit has moved the session to epoch 1.
  expect(await open().ends()).toEqual([cut]);
  sessionEpoch.commitTransition(transition);
  sessionEpoch.releaseTransition(transition);
  expect(await open().ends()).toEqual([cut]);
  expect(await open({ ...profile, expectedSessionEpoch: 1 }).hears(1)).toMatchObject([{ type: "headers" }]);
});

it("never sends a request whose token came after the session had changed", async () => {
  let giveToken = (_token: string) => {};
  const { fetchImpl, open, sessionEpoch } = openBridge({
    getServiceToken: () =>
      new Promise((resolve) => {
        // The resolver is taken out of the promise, so that the test itself decides when the token
        // arrives.
        giveToken = resolve;
      }),
  });
  const request = open();
  sessionEpoch.releaseTransition(sessionEpoch.beginTransition());
  giveToken("token");
  await request.ends();
  await settle();
  expect(fetchImpl).not.toHaveBeenCalled();
});

it("lets the page give up, and nothing else, before the answer begins", async () => {
  const { fetchImpl, open } = openBridge();
  // A fetch that never settles keeps both requests in the state before the headers, where the
  // port's first control handler still applies.
  fetchImpl.mockReturnValue(new Promise(() => {}));
  const [hasty, patient] = [open(), open()];
  // Credit is a well-formed frame, but it means nothing before the headers and fails the request.
  // A cancel closes the port without any frame, hence the empty list below.
  hasty.post({ type: "credit", bytes: 1 });
  patient.post({ type: "cancel" });
  expect(await hasty.ends()).toEqual([error("invalid_stream_control", "Stream control was rejected before headers")]);
  expect(await patient.ends()).toEqual([]);
  // Closing a request aborts the signal that its fetch was given.
  await vi.waitFor(() => expect(fetchImpl.mock.calls.every(([, init]) => init?.signal?.aborted)).toBe(true));
});

it("says that a body broke off", async () => {
  const { fetchImpl, open } = openBridge();
  const body = new ReadableStream({ pull: (controller) => controller.error(new Error("connection reset")) });
  fetchImpl.mockResolvedValue(new Response(body));
  const request = open();
  await request.hears(1);
  // The pump reads only when it has credit, so the broken body comes to light here and not with
  // the headers, which have already gone out.
  request.post({ type: "credit", bytes: 1 });
  expect((await request.ends()).at(-1)).toEqual(error("stream_failed", "The response stream ended unexpectedly"));
});

it("reports the end of the session before it answers", async () => {
  const { onAuthoritativeSessionLoss, open } = openBridge({
    getServiceToken: () => Promise.reject(new DesktopSessionAbsentError()),
  });
  // The loss is handled before the error frame is posted. Once the request has ended, the handler
  // must therefore have been called.
  expect(await open().ends()).toEqual([error("session_changed", "The desktop session has ended")]);
  expect(onAuthoritativeSessionLoss).toHaveBeenCalledOnce();
});

it("keeps the reason of a network failure to itself", async () => {
  const { fetchImpl, open } = openBridge();
  // The error text holds an address with a token in its query; the page may see only the fixed
  // message.
  fetchImpl.mockRejectedValue(new Error("redirected to https://elsewhere.example/?token=secret"));
  expect(await open().ends()).toEqual([error("network_failed", "The authenticated request failed")]);
});

it("refuses other senders", async () => {
  const { open } = openBridge({
    assertSender: () => {
      throw new Error();
    },
  });
  expect(await open().ends()).toEqual([error("untrusted_sender", "The network request was rejected")]);
});

it("carries what links open without an account, and ends no session for it", async () => {
  const absent = vi.fn().mockRejectedValue(new DesktopSessionAbsentError());
  const { fetchImpl, onAuthoritativeSessionLoss, open } = openBridge({ getServiceToken: absent });
  const call = {
    ...{ destination: "connect", method: "POST", headers: { "Content-Type": "application/proto" } },
    ...{ body: new ArrayBuffer(0), expectedSessionEpoch: 0 },
  };
  const answered = open({ ...call, path: "/orders.v1.OrderService/VerifyProofOfDeliveryUploadInvite" });
  expect(await answered.hears(1)).toMatchObject([{ type: "headers", status: 200 }]);
  expect(new Headers(fetchImpl.mock.lastCall?.[1]?.headers).has("authorization")).toBe(false);
  // This must be checked before the next call, which is not public and does report the loss of the
  // session.
  expect(onAuthoritativeSessionLoss).not.toHaveBeenCalled();
  // Without a session this method fails before anything is sent, so the number of fetches stays at
  // one.
  await open({ ...call, path: "/orders.v1.OrderService/GetOrder" }).ends();
  expect(fetchImpl).toHaveBeenCalledTimes(1);
});

it("lets somebody without an organization ask for what is his own, with his session alone", async () => {
  const getSessionCookie = vi.fn(async (force?: boolean) => (force ? "session=2" : "session=1"));
  const { fetchImpl, open } = openBridge({
    // Any error but the one for an absent session lets an api request fall back to the session
    // cookie.
    getServiceToken: () => Promise.reject(new Error("the session has no organization")),
    getSessionCookie,
  });
  // Only the first answer is a refusal. The retry forces a fresh cookie, "session=2", and meets
  // the mock's usual answer with status 200.
  fetchImpl.mockResolvedValueOnce(new Response(null, { status: 401 }));
  expect(await open().hears(1)).toMatchObject([{ type: "headers", status: 200 }]);
  const sent = fetchImpl.mock.calls.map(([, init]) => new Headers(init?.headers));
  expect(sent.map((headers) => [headers.get("cookie"), headers.has("authorization")])).toEqual([
    ["session=1", false],
    ["session=2", false],
  ]);
  const call = { ...profile, destination: "connect", method: "POST", body: new ArrayBuffer(0) };
  expect((await open({ ...call, path: "/orders.v1.OrderService/GetOrder" }).ends()).at(-1)).toMatchObject({
    type: "error",
  });
  expect(fetchImpl).toHaveBeenCalledTimes(2);
});
