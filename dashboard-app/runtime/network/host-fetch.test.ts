/*
 * Checks how the fetch function translates its arguments for the host, what it refuses, and how a
 * wrapped fetch words its failures. A single mock network serves the whole file and keeps its
 * earlier calls, so the assertions look at the last call alone.
 */
import { expect, it, vi } from "vitest";
import { FetchNetworkError, withFetchNetworkError } from "./fetch-network-error";
import { createHostFetch, sessionEpochCallOptions } from "./host-fetch";

const origin = "https://api.trovela-desktop.invalid";
const request = vi.fn(async () => new Response("ok"));
const fetch = createHostFetch({ destination: "connect", network: { request }, sentinelOrigin: origin });

it("turns a request into one for the host", async () => {
  // Epoch 0 is falsy but valid: it goes in as a header and has to come out as a field of its own,
  // with the header gone.
  const headers = { "Content-Type": "text/plain", ...sessionEpochCallOptions(0)?.headers };
  // The view covers bytes 2 and 3 of a three-byte buffer. Handing on its underlying buffer would
  // send the 1 as well.
  await fetch(`${origin}/a.B/C?d=1`, { method: "post", headers, body: new Uint8Array([1, 2, 3]).subarray(1) });
  expect(request).toHaveBeenLastCalledWith({
    destination: "connect",
    method: "POST",
    path: "/a.B/C?d=1",
    headers: { "content-type": "text/plain" },
    body: new Uint8Array([2, 3]).buffer,
    expectedSessionEpoch: 0,
  });
  await fetch(`${origin}/a`, { method: "DELETE", body: "text" });
  expect(request).toHaveBeenLastCalledWith({ destination: "connect", method: "DELETE", path: "/a", headers: {} });
});

// "01" is refused for its form, though Number would read it as 1.
it.each([
  ["https://elsewhere.example/a", {}, "Dashboard request escaped its fixed host boundary"],
  [`${origin}/a#b`, {}, "Dashboard request escaped its fixed host boundary"],
  [`${origin}/a`, { method: "head" }, "Unsupported dashboard request method: HEAD"],
  [`${origin}/a`, { headers: { "x-trovela-renderer-session-epoch": "01" } }, "session epoch header is invalid"],
  [`${origin}/a`, { method: "POST", body: new FormData() }, "Streaming and multipart bodies"],
] as [string, RequestInit, string][])("refuses %s with %j", async (url, init, message) => {
  await expect(fetch(url, init)).rejects.toThrow(message);
});

it("tells network failures from aborts", async () => {
  const failing = withFetchNetworkError(() => Promise.reject(new Error("gone")));
  await expect(failing(origin)).rejects.toSatisfy((e) => e instanceof FetchNetworkError && e.message === "gone");
  await expect(failing(origin, { signal: AbortSignal.abort(new Error("left")) })).rejects.toThrow("left");
});
