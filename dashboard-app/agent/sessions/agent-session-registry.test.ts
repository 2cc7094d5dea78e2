/*
 * Runs the registry and single sessions against fake transports and uploads, so no network is
 * needed. The registry tests act through its public methods and then read its state: which chats
 * are kept, how files go from upload to failure or success, and what stays of edits. The last test
 * goes below the registry and checks what a session sends when a failed turn is tried again.
 */
import { expect, it, vi } from "vitest";
import { DEFAULT_AGENT_SURFACE_CONTEXT } from "#sdk/agent";
import type { AgentFileUpload } from "../files/upload-agent-thread-file";
import type { AgentMessage } from "../turns/agent-message";
import { createAgentSession } from "./agent-session";
import { createAgentSessionRegistry } from "./agent-session-registry";

const csv = (name: string) => new File(["a;b"], name, { type: "text/csv" });
const said = [{ id: "m1", role: "user", parts: [{ type: "text", text: "a" }] }] as AgentMessage[];

/**
 * The upload can be swapped, so a test can decide when and how it ends; by default it succeeds
 * with "f1".
 */
function open(upload = vi.fn(async (_upload: AgentFileUpload) => ({ fileId: "f1" }) as never)) {
  const registry = createAgentSessionRegistry({
    scope: "org:user",
    onUnobservedFinish: () => {},
    createTransport: () => ({ sendMessages: vi.fn(), reconnectToStream: vi.fn() }),
    upload,
  });
  return { registry, upload };
}

it("forgets a fresh chat in which nothing was begun, and keeps the others up to twelve", () => {
  const { registry } = open();
  const first = registry.activeSession().threadId;
  registry.startNewThread();
  expect(registry.session(first)).toBeUndefined();

  const begun = registry.activeThreadId;
  registry.updateComposer(begun, { draft: "Which" });
  // These chats have messages, so they are not dropped as empty when the next becomes active. With
  // the begun chat there would be 14: activating t11 makes 13 and drops t0, and t12 drops t1. The
  // begun chat is older than both, but its draft keeps it.
  for (let count = 0; count < 13; count += 1) {
    registry.open(`t${count}`, { messages: said });
    registry.activate(`t${count}`);
  }
  expect(registry.session(begun)).toBeDefined();
  expect(registry.session("t0")).toBeUndefined();
  expect(registry.session("t1")).toBeUndefined();
  expect(registry.session("t2")).toBeDefined();
});

it("uploads files, says what failed, and tries again what can be tried", async () => {
  const { registry, upload } = open();
  // Holds for the first call alone, which is a.csv; b.csv falls back to the upload that succeeds.
  upload.mockRejectedValueOnce(new Error("offline"));
  const files = () => registry.composer("t1").files;
  registry.queueFiles("t1", [csv("a.csv"), new File(["a"], "a.txt", { type: "text/plain" }), csv("b.csv")]);
  // Read before any upload could settle: the text file has failed at once, without a call.
  expect(files().map(({ status }) => status)).toEqual(["uploading", "failed", "uploading"]);
  await vi.waitFor(() => expect(files().map(({ errorKey }) => errorKey)).toEqual(["failed", "type", undefined]));
  expect(files()[2]).toMatchObject({ status: "uploaded", fileId: "f1" });

  // This one is uploaded, so trying it again does nothing. The count of three below is made of
  // a.csv twice and b.csv once.
  registry.retryFile("t1", files()[2]?.id ?? "");
  registry.retryFile("t1", files()[0]?.id ?? "");
  await vi.waitFor(() => expect(files()[0]?.status).toBe("uploaded"));
  expect(upload).toHaveBeenCalledTimes(3);
});

it("learns of the order that was made of a draft in the order form, until the chats end", () => {
  const watchers = new Set<(draftId: string, orderId: string) => void>();
  const registry = createAgentSessionRegistry({
    scope: "org:user",
    onUnobservedFinish: () => {},
    createTransport: () => ({ sendMessages: vi.fn(), reconnectToStream: vi.fn() }),
    upload: vi.fn(),
    watchPlacedOrders(watcher) {
      watchers.add(watcher);
      return () => watchers.delete(watcher);
    },
  });
  for (const tell of watchers) tell("draft", "order");
  expect(registry.store.getState().createdOrderIds).toEqual({ draft: "order" });
  registry.dispose();
  expect(watchers.size).toBe(0);
});

it("drops what comes of a file that was taken out", async () => {
  let finish = (_file: never) => {};
  const { registry, upload } = open(
    vi.fn(
      () =>
        new Promise<never>((resolve) => {
          finish = resolve;
        }),
    ),
  );
  registry.queueFiles("t1", [csv("a.csv")]);
  registry.removeFile("t1", registry.composer("t1").files[0]?.id ?? "");
  // The fake upload ignores the signal and can still succeed, which is what the next step does.
  expect(upload.mock.calls[0]?.[0].signal?.aborted).toBe(true);
  finish({ fileId: "f1" } as never);
  // The result of an upload is taken up in a microtask, so one has to pass before the list is
  // read.
  await Promise.resolve();
  expect(registry.composer("t1").files).toEqual([]);
});

it("keeps changes of a closed file until there are none", () => {
  const { registry } = open();
  const viewer = () => registry.store.getState().viewers.t1;
  registry.openFile("t1", { fileId: "f1", filename: "a.csv", mediaType: "text/csv" });
  registry.setFileEdits("t1", "f1", [{ sheet: "a", row: 1, column: 1, value: "x" }]);
  registry.closeFile("t1");
  expect(viewer()).toMatchObject({ edits: { f1: [{ value: "x" }] } });
  // With no file open and no edits left, the entry for the chat goes altogether.
  registry.setFileEdits("t1", "f1", []);
  expect(viewer()).toBeUndefined();
});

it.each([
  { name: "a decision that failed", reply: undefined, last: "assistant" },
  { name: "the message that failed after it", reply: "No, leave it", last: "user" },
])("tries $name again", async ({ reply, last }) => {
  // Each send fails, the repeated one too; what counts is what was handed to the transport last.
  const sendMessages = vi.fn().mockRejectedValue(new Error("offline"));
  const part = { type: "tool-orders_cancel", toolCallId: "c1", state: "approval-requested", input: {} };
  const asked = { id: "a1", role: "assistant", parts: [{ ...part, approval: { id: "x" } }] } as unknown as AgentMessage;
  const { chat, retry } = createAgentSession({
    threadId: "t1",
    messages: [...said, asked],
    isStored: true,
    createTransport: () => ({ sendMessages, reconnectToStream: vi.fn() }),
    transport: { context: () => DEFAULT_AGENT_SURFACE_CONTEXT },
    onFinish: () => {},
  });
  // Answering the one open approval makes the chat send by itself, and that send fails.
  await chat.addToolApprovalResponse({ id: "x", approved: true });
  await vi.waitFor(() => expect(chat.status).toBe("error"));
  if (reply) await chat.sendMessage({ text: reply });
  await retry();
  // Without a reply, the decided assistant message is put back and submitted again. With one, the
  // user's message is the last that failed, so its answer is asked for anew.
  expect(sendMessages.mock.lastCall?.[0].messages.at(-1).role).toBe(last);
  expect(sendMessages.mock.lastCall?.[0].trigger).toBe(reply ? "regenerate-message" : "submit-message");
});
