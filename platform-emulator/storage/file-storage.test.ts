/*
 * Checks the storage without a network: requests are built by hand and given to its answer method.
 * Each test prepares an upload of its own, then sends the bytes as announced or with one thing
 * altered.
 */
import { createHash } from "node:crypto";
import { expect, it } from "vitest";
import { createClock } from "../clock";
import { createStore } from "../store/store";
import { createFileStorage } from "./file-storage";

const text = "Lieferschein 4711";
/**
 * The text is plain ASCII, so its 17 characters are also 17 bytes.
 */
const announced = {
  fileName: "Lieferschein März.txt",
  contentType: "text/plain",
  sizeBytes: text.length,
  checksumSha256: createHash("sha256").update(text).digest("hex"),
};

function prepare() {
  const clock = createClock();
  const origin = "http://127.0.0.1:4310";
  const storage = createFileStorage({ origin, clock, store: createStore(), contents: new Map() });
  const { uploadId, uploadUrl, headers } = storage.prepareUpload(announced);
  // Later headers win, so a test can replace a single one and leave the rest as required.
  const put = async (body: string, change: Record<string, string> = {}, url = uploadUrl) => {
    const request = new Request(url, { method: "PUT", body, headers: { ...headers, ...change } });
    return (await storage.answer(request))?.status;
  };
  return { clock, storage, uploadId, uploadUrl, put };
}

it("keeps a file that arrives as announced, once", async () => {
  const { clock, storage, uploadId, put } = prepare();
  expect(storage.download(uploadId)).toBeUndefined();
  // The same upload is sent twice in a row; the second finds the file already there.
  expect([await put(text), await put(text)]).toEqual([200, 412]);
  const url = storage.download(uploadId)?.url ?? "";
  const file = await storage.answer(new Request(url));
  expect([file?.headers.get("content-type"), await file?.text()]).toEqual(["text/plain", text]);
  // Sixteen minutes is just beyond the quarter of an hour for which an address is valid.
  clock.advance(16 * 60_000);
  expect((await storage.answer(new Request(url)))?.status).toBe(403);
});

// The first case keeps the length and fails on the checksum, the second is one byte too long. The
// last alters the path, which the signature covers.
it.each<[string, number, (transfer: ReturnType<typeof prepare>) => Promise<number | undefined>]>([
  ["other bytes than announced", 400, ({ put }) => put(text.replace("4711", "4712"))],
  ["more bytes than announced", 400, ({ put }) => put(`${text}!`)],
  ["another type", 403, ({ put }) => put(text, { "content-type": "text/html" })],
  ["another checksum", 403, ({ put }) => put(text, { "x-amz-checksum-sha256": "x" })],
  ["another file's address", 403, ({ put, uploadUrl }) => put(text, {}, uploadUrl.replace("/storage/", "/storage/x"))],
])("refuses %s", async (_name, status, send) => {
  const transfer = prepare();
  expect(await send(transfer)).toBe(status);
  expect(transfer.storage.download(transfer.uploadId)).toBeUndefined();
});
