/*
 * Runs the upload against a scripted storage that keeps a record of what was prepared and
 * submitted. The clock is frozen and the waits between attempts are skipped, so retries and expiry
 * can be tested exactly and at once. Covered are repeated attempts, resuming after an
 * interruption, and files that are refused before anything is submitted.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { type ProofOfDeliverySubmission, type UploadedProofFiles, uploadProofOfDelivery } from "./upload-proof";

beforeEach(() => {
  // Only Date is faked. Time stands still until a test moves it, which makes the expiry sums
  // exact.
  vi.useFakeTimers({ now: 1_000_000, toFake: ["Date"] });
  // Nobody waits between the attempts.
  vi.spyOn(globalThis, "setTimeout").mockImplementation((callback) => {
    // Runs the callback soon but not synchronously, as a real timer would.
    queueMicrotask(callback as () => void);
    return 0 as unknown as ReturnType<typeof setTimeout>;
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const photo = (text: string) => new File([text], `${text}.png`, { type: "image/png" });

/** A storage that answers with the given statuses, one after the other. */
function way(statuses: (number | "offline")[]) {
  // Ids count from u1 for each storage, so two storages in one test hand out the same ids.
  const prepared: string[] = [];
  const submitted: object[] = [];
  const adapter = {
    prepare: async ({ fileName }: { fileName: string }) => {
      prepared.push(fileName);
      return { uploadId: `u${prepared.length}`, uploadUrl: "https://files/", headers: {} };
    },
    transfer: async () => {
      // Once the script has run out, every transfer succeeds.
      const status = statuses.shift() ?? 200;
      // Rejects as fetch does without a network, so no status reaches the uploader.
      if (status === "offline") throw new TypeError("offline");
      return { ok: status === 200, status };
    },
    submit: async (request: object) => submitted.push(request),
  };
  return { adapter, prepared, submitted };
}

/**
 * Turns success and failure alike into a string that can be compared.
 */
const run = (submission: Partial<ProofOfDeliverySubmission>, adapter: ReturnType<typeof way>["adapter"]) =>
  uploadProofOfDelivery({ files: [], requestId: "r1", ...submission }, adapter).then(
    () => "sent",
    (error: Error) => error.message,
  );

// The last number counts prepared places. It equals the number of transfers, since each attempt
// asks for a new place.
it.each<[string, (number | "offline")[], string, number]>([
  ["a storage that is busy once", [503, 200], "sent", 2],
  ["a lost connection", ["offline", "offline", 200], "sent", 3],
  ["a storage that stays busy", [503, 503, 503], "Failed to upload proof file", 3],
  ["a refusal", [403], "Failed to upload proof file", 1],
])("meets %s", async (_name, statuses, outcome, attempts) => {
  const { adapter, prepared, submitted } = way(statuses);
  expect(await run({ files: [photo("a")] }, adapter)).toBe(outcome);
  expect(prepared).toHaveLength(attempts);
  expect(submitted).toHaveLength(outcome === "sent" ? 1 : 0);
});

it("goes on where it was interrupted and sends the same proof", async () => {
  const uploadedFiles: UploadedProofFiles = {};
  const submission = {
    files: [photo("a"), photo("b")],
    signatureFiles: [photo("s")],
    uploadedFiles,
    // Plays the caller's part: it records each finished upload in the same object that the next
    // run reads.
    onFileUploaded: (key: string, { uploadId }: { uploadId: string }) => {
      uploadedFiles[key] = { uploadId, expiresAt: Date.now() + 120_000 };
    },
  };
  // Both photos get through and the signature is refused, so two files are on record.
  const first = way([200, 200, 403]);
  expect(await run(submission, first.adapter)).toBe("Failed to upload proof file");
  const second = way([]);
  expect(await run(submission, second.adapter)).toBe("sent");
  expect(second.prepared).toEqual(["s.png"]);
  // The first u1 and u2 come from the interrupted run, the last u1 from the second storage.
  expect(second.submitted).toEqual([expect.objectContaining({ uploadIds: ["u1", "u2", "u1"], requestId: "r1" })]);

  // Of the 120 seconds 30 are left, less than the margin of 60, so all three files go up again.
  vi.setSystemTime(Date.now() + 90_000);
  const late = way([]);
  await run(submission, late.adapter);
  expect(late.prepared).toHaveLength(3);
});

it("refuses files that nobody can use", async () => {
  const { adapter } = way([]);
  const file = (type: string, size: number) => new File([new Uint8Array(size)], "file", { type });
  // The PDF is one byte over 10 × 1024 × 1024, and the PNG is nothing but zero bytes, which no
  // decoder accepts.
  const outcomes = [file("text/plain", 1), file("application/pdf", 10_485_761), file("image/png", 5_000_000)];
  expect(await Promise.all(outcomes.map((entry) => run({ files: [entry] }, adapter)))).toEqual([
    "Unsupported proof file",
    "Document too large",
    "Photo could not be prepared",
  ]);
});

it("names a photo without content and sends nothing", async () => {
  const { adapter, submitted } = way([]);
  // The good photo comes first, to show that one bad file still stops the whole submission.
  const files = [photo("a"), new File([], "IMG_2041.jpg", { type: "image/jpeg" })];
  await expect(uploadProofOfDelivery({ files, requestId: "r1" }, adapter)).rejects.toMatchObject({
    fileName: "IMG_2041.jpg",
  });
  expect(submitted).toEqual([]);
});
