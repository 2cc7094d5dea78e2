/*
 * Runs the real queue and the real transfer function against a fake storage that answers with
 * nothing but a status. The queue tests check which files are accepted, what a second attempt
 * sends again and how a removal ends an upload; the last one checks how a 412 answer is read.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it, vi } from "vitest";
import { MessageAttachmentSchema } from "#sdk/gen/communications/v1/messages_pb";
import { createAttachmentQueue, type PrepareUpload } from "./attachment-queue";
import { putChatAttachment } from "./put-attachment";

/**
 * Tiny limits keep the cases readable: sizes are in bytes, so 11 is too big, and a fourth file is
 * one too many.
 */
const policy = { allowedMimeTypes: ["application/pdf"], maxSizeBytes: 10, maxAttachmentsPerMessage: 3, enabled: true };
const file = (name: string, size = 1) => new File(["x".repeat(size)], name, { type: "application/pdf" });

function queueWith(put: (name: string) => Promise<{ status: number }>) {
  // The attachment takes the file name as its id, so the results can be compared by name.
  const prepareUpload = vi.fn<PrepareUpload>(async ({ fileName }) => ({
    uploadUrl: `https://files/${fileName}`,
    uploadHeaders: {},
    attachment: create(MessageAttachmentSchema, { id: fileName }),
  }));
  const inputs = { policy, prepareUpload, putAttachment: ({ body }: { body: File }) => put(body.name) };
  return { queue: createAttachmentQueue(() => inputs), prepareUpload };
}

it("takes what fits and says why the rest does not", () => {
  const { queue } = queueWith(async () => ({ status: 200 }));
  // "b" comes after the refused file and is still accepted: a refusal skips one file, not the rest
  // of the selection.
  queue.queueFiles([file("a"), file("big", 11), file("b")]);
  expect(queue.getSnapshot().error?.reason).toBe("size");
  queue.queueFiles([file("hollow", 0)]);
  expect(queue.getSnapshot().error).toEqual({ reason: "empty", fileName: "hollow" });
  // With "a" and "b" waiting, "c" takes the third and last place and "d" is refused.
  queue.queueFiles([file("c"), file("d")]);
  expect(queue.getSnapshot().queue.map(({ fileName }) => fileName)).toEqual(["a", "b", "c"]);
  expect(queue.getSnapshot().error?.reason).toBe("count");
});

it("goes on after a failure without sending a file twice", async () => {
  let status = 500;
  const { queue, prepareUpload } = queueWith(async (name) => ({ status: name === "b" ? status : 200 }));
  queue.queueFiles([file("a"), file("b"), file("c")]);
  expect(await queue.uploadAll()).toBeUndefined();
  expect(queue.getSnapshot().queue.map((item) => item.status)).toEqual(["uploaded", "failed", "queued"]);
  expect(queue.getSnapshot().error?.reason).toBe("upload");
  status = 200;
  expect((await queue.uploadAll())?.map(({ id }) => id)).toEqual(["a", "b", "c"]);
  // "a" is prepared once because its attachment was kept. "b" appears twice because its first
  // transfer failed, and "c" was not tried until the second run.
  expect(prepareUpload.mock.calls.map(([{ fileName }]) => fileName)).toEqual(["a", "b", "b", "c"]);
});

it("ends quietly when the file on its way is taken out", async () => {
  // The removal happens inside the transfer, so the 200 arrives for a file that has already been
  // cancelled and must not count.
  const { queue } = queueWith(async () => {
    queue.remove(queue.getSnapshot().queue[0]?.id ?? "");
    return { status: 200 };
  });
  queue.queueFiles([file("a")]);
  expect(await queue.uploadAll()).toBeUndefined();
  expect(queue.getSnapshot()).toEqual({ queue: [], error: undefined, uploading: false });
});

it.each([
  [{ "If-None-Match": " * " }, true],
  [{}, false],
])("knows by %o whether the storage has the file already", async (headers, isThere) => {
  const { signal } = new AbortController();
  const upload = putChatAttachment(file("a"), "https://f", headers, "application/pdf", signal, async () => ({
    status: 412,
  }));
  if (isThere) await expect(upload).resolves.toBeUndefined();
  else await expect(upload).rejects.toThrow("Attachment upload failed (412)");
});
