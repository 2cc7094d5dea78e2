/*
 * Drives a host stream frame by frame to check its credit, its empty answers, its failures and its
 * aborts. The fake handle opens at once but accepts frames only after the stream has subscribed,
 * so tests wait one turn before they post. Credit and cancellation are read from the handle's
 * mocks.
 */
import { expect, it, vi } from "vitest";
import type { HostStreamFrame } from "#sdk/bridge";
import { openHostStream } from "./host-stream";

/** A stream whose frames the test posts itself. */
function openByHand(options: { signal?: AbortSignal } = {}) {
  // Does nothing until onMessage replaces it, and nothing again after unsubscribing: a frame
  // posted too early is lost without an error.
  let post: (frame: HostStreamFrame) => void = () => {};
  const handle = {
    cancel: vi.fn(),
    credit: vi.fn(),
    onMessage(listener: typeof post) {
      post = listener;
      return () => {
        post = () => {};
      };
    },
  };
  const onFinished = vi.fn();
  const response = openHostStream({ open: async () => handle }, {}, { ...options, onFinished });
  return { handle, response, onFinished, post: (frame: HostStreamFrame) => post(frame) };
}

const headers = (status = 200): HostStreamFrame => ({ type: "headers", status, statusText: "", headers: {} });
const chunk = (length: number): HostStreamFrame => ({ type: "chunk", data: new Uint8Array(length) });
/**
 * A timer runs after the pending promise callbacks, which gives the opening time to subscribe and
 * the stream time to call pull.
 */
const turn = () => new Promise((resolve) => setTimeout(resolve, 0));

// Of the 65,536 bytes granted, the first chunk uses 65,000, so 536 are still outstanding and
// reading it brings no new grant. The second chunk uses up those 536, and the next grant follows.
it("grants 64 KiB at a time, and the next only when these have come and been read", async () => {
  const { handle, response, post, onFinished } = openByHand();
  await turn();
  expect(handle.credit).not.toHaveBeenCalled();
  post(headers());
  const body = (await response).body?.getReader();
  expect(handle.credit.mock.calls).toEqual([[65_536]]);
  post(chunk(65_000));
  await body?.read();
  await turn();
  expect(handle.credit).toHaveBeenCalledTimes(1);
  post(chunk(536));
  await body?.read();
  await turn();
  expect(handle.credit).toHaveBeenCalledTimes(2);
  post({ type: "end" });
  expect(await body?.read()).toMatchObject({ done: true });
  expect(onFinished).toHaveBeenCalledTimes(1);
});

// The chunk after a 204 is dropped, since that answer has no body to put it in.
it.each([
  { name: "a status without body", frames: [headers(204), chunk(3), { type: "end" }], status: 204 },
  { name: "an end without headers", frames: [{ type: "end" }], status: 204 },
  { name: "an empty body", frames: [headers(200), { type: "end" }], status: 200 },
] as { name: string; frames: HostStreamFrame[]; status: number }[])("reads $name", async ({ frames, status }) => {
  const { response, post } = openByHand();
  await turn();
  frames.forEach(post);
  expect((await response).status).toBe(status);
  expect(await (await response).text()).toBe("");
});

it("passes the host's failure on, before the headers and after them", async () => {
  const error: HostStreamFrame = { type: "error", code: "stream_failed", message: "It broke" };
  const early = openByHand();
  await turn();
  early.post(error);
  await expect(early.response).rejects.toThrow("It broke");

  const late = openByHand();
  await turn();
  late.post(headers());
  late.post(chunk(10));
  late.post(error);
  await expect((await late.response).arrayBuffer()).rejects.toThrow("It broke");
});

// The first abort falls while open is still pending, so the handle is cancelled once it arrives.
// The second has a string as its reason, and the reader still gets a proper error.
it("cancels at the host when the caller gives up, also while the request opens", async () => {
  const early = new AbortController();
  const opening = openByHand({ signal: early.signal });
  early.abort(new Error("Closed"));
  await expect(opening.response).rejects.toThrow("Closed");
  expect(opening.handle.cancel).toHaveBeenCalled();

  const late = new AbortController();
  const reading = openByHand({ signal: late.signal });
  await turn();
  reading.post(headers());
  const text = (await reading.response).text();
  late.abort("no error");
  await expect(text).rejects.toThrow("The operation was aborted");
  expect(reading.onFinished).toHaveBeenCalledTimes(1);
});
