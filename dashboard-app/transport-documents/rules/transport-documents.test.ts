import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { OrderDocumentAttachmentKind } from "#sdk/gen/orders/v1/order_pb";
import { type AttachmentItem, uploadOrderDocumentAttachments } from "../data/upload-attachments";
import { openDocumentDownload } from "../document-download";
import { addAttachmentFiles } from "./attachment-selection";
import {
  areAttachmentUploadsValid,
  hasFreshDownloadUrl,
  isAttachmentInUseError,
  isAttachmentUploadUnavailableError,
  resolveAttachmentContentType,
} from "./order-attachments";

// An accepted MIME type wins, and "image/jpg" is read as JPEG. Otherwise the part after the last
// dot decides, in any letter case, which is how a PDF sent as "application/octet-stream" is still
// recognised.
it.each([
  [{ fileName: "Foto.JPG" }, "image/jpeg"],
  [{ fileName: "scan", mimeType: " Image/JPG " }, "image/jpeg"],
  [{ fileName: "note.pdf", mimeType: "application/octet-stream" }, "application/pdf"],
  [{ fileName: "liste.txt", mimeType: "text/plain" }, undefined],
])("%j is %s", (file, type) => expect(resolveAttachmentContentType(file)).toBe(type));

it("uses addresses only while they last", () => {
  // Now is 0 and the margin is 30 seconds, so 31 seconds are enough and 20 are not. An address
  // without an expiry counts as fresh, a blank one does not.
  const link = (downloadUrl: string, inSeconds?: number) =>
    hasFreshDownloadUrl(
      { downloadUrl, downloadUrlExpiresAt: inSeconds ? timestampFromMs(inSeconds * 1000) : undefined },
      0,
    );
  expect([link("https://a"), link("https://a", 31), link("https://a", 20), link(" ")]).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // Uploads need more than 60 seconds left, hence 59 fails and 61 passes.
  const waiting = (ids: string[], at?: string) => areAttachmentUploadsValid(ids, at, 0);
  expect(waiting(["u"], "1970-01-01T00:00:59Z")).toBe(false);
  expect(waiting(["u"], "1970-01-01T00:01:01Z")).toBe(true);
  // A blank id means that nothing waits, so nothing can have expired. A real id without an expiry
  // gives an invalid date, and comparing that is false.
  expect([waiting([" "]), waiting(["u"])]).toEqual([true, false]);
});

it("reads from a refusal what is the matter", () => {
  const refused = (reason: string, code = Code.FailedPrecondition) =>
    new ConnectError("no", code, undefined, [{ desc: ErrorInfoSchema, value: create(ErrorInfoSchema, { reason }) }]);
  expect(isAttachmentInUseError(refused("ORDER_DOCUMENT_ATTACHMENT_IN_USE"))).toBe(true);
  // The reason alone is not enough; the status code has to be FailedPrecondition too.
  expect(isAttachmentInUseError(refused("ORDER_DOCUMENT_ATTACHMENT_IN_USE", Code.Aborted))).toBe(false);
  // This error carries no reason in its details, only the message, and is still expected to be
  // recognised.
  const words = new ConnectError("Document attachment upload is unavailable", Code.FailedPrecondition);
  expect([words, refused("ORDER_DOCUMENT_ATTACHMENT_IN_USE")].map(isAttachmentUploadUnavailableError)).toEqual([
    true,
    false,
  ]);
});

const item = (fileName: string): AttachmentItem => ({
  body: new Blob([fileName]),
  fileName,
  contentType: "application/pdf",
  kind: "delivery_note",
});

it("uploads three files at a time and keeps their order", async () => {
  let running = 0;
  let most = 0;
  const kinds = new Set<OrderDocumentAttachmentKind>();
  const transfer = {
    // The count rises here and falls at the end of put, so the peak covers a file's whole way
    // through both steps.
    async prepare({ fileName, kind }: { fileName: string; kind: OrderDocumentAttachmentKind }) {
      kinds.add(kind);
      most = Math.max(most, ++running);
      return { uploadId: `id-${fileName}`, uploadUrl: "https://a", expiresAt: timestampFromMs(0) };
    },
    // The body holds the file's name, which is how the first file is told apart. Its delay lets
    // later files finish earlier, so the order of the ids shows that results follow the input and
    // not the finish.
    async put({ body }: { body: Blob }) {
      // The first file takes longest.
      if ((await body.text()) === "0") await new Promise((resolve) => setTimeout(resolve, 20));
      running -= 1;
    },
  };
  const uploads = await uploadOrderDocumentAttachments([0, 1, 2, 3, 4].map(String).map(item), transfer);
  expect(uploads.map(({ uploadId }) => uploadId)).toEqual(["id-0", "id-1", "id-2", "id-3", "id-4"]);
  expect([most, ...kinds]).toEqual([3, OrderDocumentAttachmentKind.DELIVERY_NOTE]);
  const tooMany = Array.from({ length: 61 }, () => item("x"));
  await expect(uploadOrderDocumentAttachments(tooMany, transfer)).rejects.toThrow("At most 60");
  expect(most).toBe(3);
});

it("selects each suitable file once, and nothing beyond the limit", () => {
  // The same file is passed twice below. The second one is skipped without being listed as
  // rejected, since name, size and change time agree.
  const pdf = new File([""], "a.pdf");
  // One byte above the limit of 10,485,760.
  const huge = new File([new Uint8Array(10_485_761)], "big.png");
  const first = addAttachmentFiles([], [pdf, pdf, huge, new File([""], "a.txt")], "other");
  expect(first).toMatchObject({
    selection: [{ contentType: "application/pdf", kind: "other" }],
    rejected: [
      { fileName: "big.png", reason: "too_large" },
      { fileName: "a.txt", reason: "unsupported" },
    ],
  });
  const selection = first.refused ? [] : first.selection;
  // One file selected and one new make two, above the limit of 1, so the answer holds no selection
  // at all.
  expect(addAttachmentFiles(selection, [new File([""], "b.pdf")], "other", 1)).toEqual({ refused: "maximum" });
});

// Neither another scheme than https nor an address with a user name in it is opened.
it.each(["ftp://files.example/a.pdf", "https://somebody@files.example/a.pdf"])("does not open %s", (url) => {
  expect(() => openDocumentDownload(url, "a.pdf")).toThrow("Invalid document download URL");
});
