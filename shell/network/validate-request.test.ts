/*
 * Checks `validateNetworkRequest` from both sides: a table of requests it must refuse, each with
 * its message, and a table it must admit unchanged in path and query. The helpers build a request
 * that is complete by default, and a case overwrites just the field it is about, so that the
 * refusal comes from that field. The last test sends real Connect client calls through the check
 * instead of hand-made requests. No request reaches a network.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectTransport } from "@connectrpc/connect-web";
import { expect, it } from "vitest";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { METHOD_PATHS } from "#sdk/gen/method-paths";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { validateNetworkRequest } from "./validate-request";

const apiBaseUrl = new URL("https://api.trovela.example");
/**
 * The buffer is filled with zeros. That is enough for the size cases, and three zero bytes also
 * serve as text that is not JSON.
 */
const bytes = (length: number) => new ArrayBuffer(length);
const jsonBytes = (value: unknown) => new TextEncoder().encode(JSON.stringify(value)).buffer;

/**
 * `rest` is spread last, so a case can replace a field or set it to undefined, which is how the
 * request without an epoch is made.
 */
const get = (path: string, rest: object = {}) => ({
  destination: "api",
  method: "GET",
  path,
  expectedSessionEpoch: 0,
  ...rest,
});
const json = { "content-type": "application/json; charset=utf-8" };
/**
 * Builds on `get` and passes `rest` on behind its own fields, so a case can still take the headers
 * or the body away again.
 */
const post = (path: string, value: unknown, rest: object = {}) =>
  get(path, { method: "POST", headers: json, body: jsonBytes(value), ...rest });
/**
 * The body stays the JSON text `{}` although the media type is binary. The public call admitted
 * below shows that the content of an RPC body is not parsed here.
 */
const rpc = (path: string, rest: object = {}) =>
  post(path, {}, { destination: "connect", headers: { "content-type": "application/proto" }, ...rest });

const drivers = "/api/fleet/drivers";
const getOrder = "/orders.v1.OrderService/GetOrder";
const upload = "/payments.v1.OnboardingService/UploadOnboardingDocument";
const threads = "/api/fleet/dispatch-agent/threads";
const turns = `${threads}/t1/turns`;
/**
 * `JSON.stringify` leaves out a field that is undefined, so `rename(undefined)` sends `{}`, the
 * update without any change. The title is counted in characters, not UTF-16 units: 80 trucks are
 * 160 units and are admitted, 81 are refused.
 */
const rename = (title: unknown) => post(`${threads}/t1`, { title }, { method: "PATCH" });
const headers = (record: object) => get(drivers, { headers: record });
/**
 * Makes a path of exactly the given length. `drivers` has 18 characters and the question mark is
 * one more, so 2048 leaves 2029 times `x`. That path passes the length check and fails only at its
 * unknown query key, which shows that the limit itself is still allowed.
 */
const padded = (length: number) => `${drivers}?${"x".repeat(length - drivers.length - 1)}`;
const notAllowed = "Method and path are outside the desktop allowlist";
const unsafe = "Request path contains an unsafe segment";
const noMediaType = "Request content-type is missing or unsupported for this route";

// Several rows also fix the order of the checks, because the request breaks more than one rule. A
// GET with one byte is refused for its method, while one with an empty buffer gets past that and
// is refused by the route's rule.
it.each([
  ["nothing", null, "Network request must be a plain object"],
  ["a further field", get(drivers, { url: "https://a.example" }), "Network request has an unsupported field"],
  ["another destination", get(drivers, { destination: "auth" }), "Unknown network destination"],
  ["another method", get(drivers, { method: "HEAD" }), "Unsupported network method"],
  ["a call by GET", rpc(getOrder, { method: "GET" }), "ConnectRPC requests must use POST"],
  ["no epoch", get(drivers, { expectedSessionEpoch: undefined }), "Network session epoch is required for this route"],
  ["half an epoch", get(drivers, { expectedSessionEpoch: 0.5 }), "Network session epoch is invalid"],

  ["another host", get("//a.example/api"), "Request path must be an absolute application path"],
  ["a whole address", get("https://a.example/api"), "Request path must be an absolute application path"],
  ["2049 bytes", get(padded(2049)), "Request path is invalid or too long"],
  ["2048 bytes", get(padded(2048)), /^Unsupported query parameter/],
  ["a backslash", get("/api\\users"), "Request path is invalid or too long"],
  ["a fragment", get(`${drivers}#a`), "Request path cannot contain a fragment"],
  ["a way up", get(`${drivers}/by-id/..`), unsafe],
  ["a hidden way up", get(`${drivers}/by-id/%2E%2E`), unsafe],
  ["a hidden slash", get(`${drivers}/by-id/a%2fb`), unsafe],
  ["a hidden control character", get(`${drivers}/by-id/a%00`), unsafe],
  ["a broken escape", get("/api/x%ZZ"), "Request path contains invalid percent encoding"],
  ["an unknown route", get("/api/admin"), notAllowed],
  ["an operator's call", rpc(METHOD_PATHS.operator[0] ?? ""), notAllowed],
  ["a call as a route", get(getOrder, { method: "POST" }), notAllowed],
  ["an unknown query key", get(`${drivers}?all=1`), "Unsupported query parameter: all"],
  ["a query key twice", get(`${threads}?q=a&q=b`), "Repeated query parameter: q"],
  ["no language", get("/api/fleet/join-link"), "Missing required query parameter: locale"],
  ["another language", get("/api/fleet/join-link?locale=fr"), "Invalid locale query parameter"],

  ["a credential", headers({ Authorization: "Bearer x" }), "Forbidden request header: authorization"],
  ["a surface", headers({ "X-Client-Surface": "web" }), "Unsupported request header: x-client-surface"],
  ["a condition on a route", headers({ "if-match": "1" }), "Unsupported request header: if-match"],
  ["a header twice", headers({ accept: "a", " Accept": "b" }), "Duplicate request header: accept"],
  ["a line break", headers({ accept: "a\r\nb" }), "Invalid request header: accept"],
  ["a long header", headers({ accept: "a".repeat(513) }), "Request header is too long: accept"],
  [
    "17 headers",
    headers(Object.fromEntries(Array.from({ length: 17 }, (_, index) => [`cookie${index}`, ""]))),
    "Too many request headers",
  ],
  ["an endless timeout", headers({ "connect-timeout-ms": "0" }), "Connect timeout is invalid"],
  ["a media type without a body", headers(json), "Request content-type is unsupported for this route"],
  ["plain text", rpc(getOrder, { headers: { "content-type": "text/plain" } }), noMediaType],
  ["no media type", rpc(getOrder, { headers: undefined }), noMediaType],
  ["a turn without a key", post(turns, {}), "Idempotency-Key is required for this route"],
  ["a long key", post(turns, {}, { headers: { ...json, "idempotency-key": "a".repeat(201) } }), /^Idempotency-Key is/],

  ["a text as body", rpc(getOrder, { body: "{}" }), "Request body must be an ArrayBuffer"],
  ["2 MiB", rpc(getOrder, { body: bytes(2 ** 21) }), "Request body exceeds 1 MiB"],
  ["11 MiB", rpc(upload, { body: bytes(11 * 2 ** 20) }), "Request body exceeds the route-specific size limit"],
  ["a body to read with", get(drivers, { body: bytes(1) }), "GET requests cannot include a body"],
  ["an empty body to read with", get(drivers, { body: bytes(0) }), "Request body is forbidden for this route"],
  ["no body", rpc(getOrder, { body: undefined }), "Request body is required for this route"],
  ["broken JSON", post("/api/maps/geocode", {}, { body: bytes(3) }), "Request body must be valid JSON"],
  [
    "a place off the earth",
    post("/api/maps/geocode", { kind: "coordinates", lat: 91, lng: 0 }),
    /^Request body is inv/,
  ],
  ["a title of 81", rename("🚚".repeat(81)), "Dispatch-agent thread title must have 1 to 80 characters"],
  ["an empty change", rename(undefined), "Dispatch-agent thread update needs a title or a pinned flag"],
])("refuses %s", (_name, request, message) => {
  // A text has to occur within the message and a pattern has to match it; the patterns stand where
  // only the beginning matters to the case.
  expect(() => validateNetworkRequest(request, apiBaseUrl)).toThrow(message);
});

// Some of these sit right at a limit whose other side is refused above: a title of 80 characters,
// and an upload of 10 MiB where 11 is too much.
it.each([
  get("/api/fleet/phone-membership-invites?limit=100&deliveryStatus=provider"),
  get(`${drivers}/by-id/a%20b`),
  post("/api/membership/invitations/join_link/i1/accept", {}, { headers: undefined, body: undefined }),
  post("/api/maps/geocode", { kind: "coordinates", lat: 52.5, lng: 13.4 }),
  post(turns, {}, { headers: { ...json, "idempotency-key": "turn-1" } }),
  rename("🚚".repeat(80)),
  rpc(upload, { body: bytes(10 * 2 ** 20) }),
  rpc(METHOD_PATHS.public[0] ?? ""),
])("admits $method $path", (request) => {
  // Comparing the whole address shows that the query and the escapes arrive as they were sent:
  // `a%20b` is neither decoded nor encoded a second time.
  expect(validateNetworkRequest(request, apiBaseUrl).url).toBe(`https://api.trovela.example${request.path}`);
});

it("admits what the pages' RPC client sends, for one answer and for a stream", async () => {
  const urls: string[] = [];
  // The client is given another host than `apiBaseUrl`. Only the path is taken from its address,
  // so the checked request still goes to the configured origin.
  const transport = createConnectTransport({
    baseUrl: "https://api.trovela-desktop.invalid",
    useBinaryFormat: true,
    defaultTimeoutMs: 60_000,
    async fetch(input, init) {
      // Building a `Request` settles the method, the headers and the body as `fetch` would send
      // them, with header names in lower case.
      const { method, headers, body } = new Request(input, init);
      const { pathname: path } = new URL(String(input));
      const request = {
        destination: "connect",
        method,
        path,
        headers: Object.fromEntries(headers),
        expectedSessionEpoch: 0,
      };
      // Reads the body to its end, since the check takes an `ArrayBuffer` and no stream.
      const sent = await new Response(body).arrayBuffer();
      // The address is noted only if the check lets the request through. A refusal would be
      // swallowed by the `catch` calls below, so the list is what tells whether both calls passed.
      urls.push(validateNetworkRequest({ ...request, body: sent }, apiBaseUrl).url);
      // Ends both calls with an error, which is why each of them is caught.
      return new Response(null, { status: 503 });
    },
  });
  await createClient(OrderService, transport)
    .getOrder({})
    .catch(() => {});
  const states = createClient(DispatchService, transport).streamDriverStates({});
  // Asking for the first element waits for the stream's answer, so its address is noted before the
  // list is compared.
  await states[Symbol.asyncIterator]()
    .next()
    .catch(() => {});
  expect(urls.map((url) => url.split("/").at(-1))).toEqual(["GetOrder", "StreamDriverStates"]);
});
