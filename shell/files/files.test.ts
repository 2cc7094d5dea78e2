/*
 * Tests the request validation on its own, then the whole bridge with a fake page and a fake
 * fetch. The builders `signed`, `download` and `upload` give valid requests, and each refusal
 * changes one thing about them. The expected message therefore shows which check refused. The
 * bridge cases compare the frames that the page hears, from the first to the last.
 */
import { expect, it, vi } from "vitest";
import type { HostStreamFrame } from "#sdk/bridge";
import { createTestPage } from "#shell/testing";
import { createFileTransferBridge } from "./file-transfer-bridge";
import { validateFileTransferRequest } from "./validate-transfer";

const origin = "https://storage.trovela.example";
const storageOrigins = new Set([origin]);
/**
 * 64 hexadecimal digits, the form that the signature check asks for.
 */
const signature = "a".repeat(64);
/**
 * An entry in `change` replaces the parameter of that name. An empty text leaves the parameter in
 * the query without a value, which must be refused like a missing one.
 */
const signed = (change: Record<string, string> = {}, base = `${origin}/orders/proof.pdf`) =>
  `${base}?${new URLSearchParams({
    "X-Amz-Algorithm": "AWS4-HMAC-SHA256",
    "X-Amz-Credential": "key/20270101/eu/s3",
    "X-Amz-Expires": "300",
    "X-Amz-Signature": signature,
    ...change,
  })}`;

const download = (url: string, maxBytes: unknown = 1000) => ({ kind: "download", url, maxBytes });
/**
 * Fields in `rest` win over the defaults, so a case can swap the body or add a field that is not
 * allowed.
 */
const upload = (rest: object = {}) => ({ kind: "upload", url: signed(), body: new ArrayBuffer(3), ...rest });
const notPresigned = "File transfer URL must be presigned";
const elsewhere = "File transfer URL is not on an allowed storage origin";
const notPlain = "File transfer URL must not carry credentials or a fragment";
const badLimit = "File transfer download limit is invalid";

// The sizes sit one past the limits: 26,214,401 is 25 MiB and one byte, 104,857,601 is 100 MiB and
// one. The header messages name the header in lower case, however the page wrote it.
it.each([
  ["another kind", { kind: "delete", url: signed() }, "File transfer request is invalid"],
  ["a further field", upload({ method: "DELETE" }), "File transfer request is invalid"],
  ["no bytes", upload({ body: "text" }), "File transfer body is invalid"],
  ["one byte too many", upload({ body: new ArrayBuffer(26_214_401) }), "File transfer body exceeds the upload limit"],
  ["a limit of none", download(signed(), 0), badLimit],
  ["a limit of 100 MiB and one", download(signed(), 104_857_601), badLimit],
  ["a credential", upload({ headers: { Authorization: "x" } }), "File transfer header is not allowed: authorization"],
  [
    "a line break",
    upload({ headers: { "content-type": "a\nb" } }),
    "File transfer header value is invalid: content-type",
  ],
  ["another host", download(signed({}, "https://a.example/x")), elsewhere],
  ["this machine", download(signed({}, "http://127.0.0.1:9000/x")), elsewhere],
  ["a login", download(signed({}, "https://a:b@storage.trovela.example/x")), notPlain],
  ["a fragment", download(`${signed()}#a`), notPlain],
  ["no signature", download(signed({ "X-Amz-Signature": "" })), notPresigned],
  ["another algorithm", download(signed({ "X-Amz-Algorithm": "AWS4-HMAC-SHA1" })), notPresigned],
  ["no end", download(signed({ "X-Amz-Expires": "" })), notPresigned],
])("refuses %s", (_name, request, message) => {
  // Development is off here, which is why the address on this machine is refused like any foreign
  // host.
  expect(() => validateFileTransferRequest(request, storageOrigins, false)).toThrow(message);
});

// Exactly 26,214,400 bytes must still pass, since the limit itself is allowed.
it("admits 25 MiB with their signed headers, and this machine's storage in development", () => {
  const headers = { "Content-Type": "image/png", "X-Amz-Meta-Order": "o1", "content-length": "26214400" };
  const request = upload({ body: new ArrayBuffer(26_214_400), headers });
  expect(validateFileTransferRequest(request, storageOrigins, false)).toMatchObject({
    headers: { "content-type": "image/png", "x-amz-meta-order": "o1" },
  });
  // Needs no expectation: a refusal would throw and so fail the test.
  validateFileTransferRequest(download(signed({}, "http://127.0.0.1:9000/x")), storageOrigins, true);
});

const error = (code: string, message: string) => ({ type: "error", code, message });
/**
 * The full sequence for an answer whose body is withheld. There is no chunk frame between the
 * status and the end.
 */
const answer = (status: number) => [{ type: "headers", status, statusText: "", headers: {} }, { type: "end" }];

// A case gives either `frames`, compared in full, or `types`, where only the kinds and their order
// matter. The last case has no content-length, so its error can come only after the headers frame.
it.each([
  { name: "a download", request: download(signed()), status: 200, body: "file", types: ["headers", "chunk", "end"] },
  { name: "a refused download", request: download(signed()), status: 403, body: "why", frames: answer(403) },
  { name: "a repeated upload", request: upload(), status: 412, body: "exists", frames: answer(412) },
  {
    name: "a download announced as too large",
    request: download(signed(), 3),
    status: 200,
    body: "file",
    headers: { "content-length": "4" },
    frames: [error("too_large", "The file is larger than allowed")],
  },
  {
    name: "a download that grows past its limit",
    request: download(signed(), 3),
    status: 200,
    body: "file",
    types: ["headers", "error"],
  },
])("answers $name", async ({ request, status, body, headers, frames, types }) => {
  const page = createTestPage();
  // A `Response` made from a text sets no content-length by itself, so only the case that names
  // the header meets the early size check.
  const fetchImpl = vi.fn(async (_url: unknown, _init?: RequestInit) => new Response(body, { status, headers }));
  const options = { assertSender: () => {}, fetchImpl, storageOrigins, development: false };
  createFileTransferBridge({ ipc: page.ipc, ...options });
  const transfer = page.open<HostStreamFrame>(request);
  await transfer.hears(1);
  // 1000 bytes are more than any body in the table, so credit never limits a case.
  transfer.post({ type: "credit", bytes: 1000 });
  const heard = await transfer.ends();
  if (frames) expect(heard).toEqual(frames);
  if (types) expect(heard.map((frame) => frame.type)).toEqual(types);
  // `lastCall` holds what the bridge gave to fetch. A download passes no headers at all, which
  // reads as an empty set here.
  expect(new Headers(fetchImpl.mock.lastCall?.[1]?.headers).has("authorization")).toBe(false);
});
