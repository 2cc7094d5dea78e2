/*
 * Checks the export of an order's document against an in-memory client, from the listing through
 * the revision to the download address. Each case varies the revisions, the request or the
 * address, and expects either a download or a particular failure.
 */
import { create } from "@bufbuild/protobuf";
import { beforeAll, expect, it } from "vitest";
import { type DashboardPlatform, installDashboardPlatform } from "#app/runtime";
import {
  DocumentDownloadSchema,
  DocumentFormat,
  DocumentRenderStatus,
  DocumentType,
  GetDocumentResponseSchema,
  ListDocumentsResponseSchema,
} from "#sdk/gen/documents/v1/documents_pb";
import { DocumentStillPreparingError, type DocumentsClient, exportOrderDocument } from "./document-export";

// The export calls assertFileTransferReady before it asks the client for anything, so the platform
// has to be installed ahead of the tests.
beforeAll(() => {
  installDashboardPlatform({ capabilities: { presignedFileTransfers: true } } as DashboardPlatform);
});

const note = { kind: DocumentType.DELIVERY_NOTE, format: DocumentFormat.PDF, failureLabel: "Delivery note PDF" };

type Revision = { id: string; state: DocumentRenderStatus; failureCode?: string; display?: object };

/** A platform that has one document with these revisions, the latest first; or none. */
function clientWith(revisions: Revision[], url = "https://files.example/1"): DocumentsClient {
  // With no revisions this is undefined, but the document is then left out of the listing as well.
  const document = { id: "d1", latestRevision: revisions[0] };
  return {
    listDocuments: async () =>
      create(ListDocumentsResponseSchema, { documents: revisions.length > 0 ? [document] : [] }),
    getDocument: async () => create(GetDocumentResponseSchema, { document, revisions }),
    createDocumentDownload: async ({ revisionId = "" }) =>
      create(DocumentDownloadSchema, { url, fileName: `${revisionId}.pdf`, byteSize: 7n }),
  };
}

/**
 * The spaces around the number are there to show that the export trims it.
 */
const final = {
  id: "r2",
  state: DocumentRenderStatus.FINAL,
  display: { sourceDocumentId: "t2", documentNumber: " 17 " },
};

it("answers where the finished document is", async () => {
  const download = await exportOrderDocument(" o1 ", note, clientWith([final]));
  // The client builds the file name from the revision id it receives, so "r2.pdf" shows that the
  // resolved revision reached the download call. The size goes in as the bigint 7n and comes out
  // as the number 7.
  expect(download).toMatchObject({ fileName: "r2.pdf", documentNumber: "17", artifactSizeBytes: 7 });
});

// Three ways to the same error: an empty listing, a latest revision that is neither final nor
// failed, and a search for "t1" where the only revision carries "t2".
it.each([
  { name: "no document", revisions: [], sourceDocumentId: undefined },
  { name: "one in the making", revisions: [{ ...final, state: DocumentRenderStatus.RENDERING }] },
  { name: "another tax document", revisions: [final], sourceDocumentId: "t1" },
])("waits with $name", async ({ revisions, ...request }) => {
  const exporting = exportOrderDocument({ orderId: "o1", ...request }, note, clientWith(revisions));
  await expect(exporting).rejects.toBeInstanceOf(DocumentStillPreparingError);
});

it.each([
  ["FONT_MISSING", "Delivery note PDF failed (FONT_MISSING)."],
  ["", "Delivery note PDF could not be prepared."],
])("says why a document failed (%s)", async (failureCode, message) => {
  const failed = { ...final, state: DocumentRenderStatus.FAILED, failureCode };
  await expect(exportOrderDocument("o1", note, clientWith([failed]))).rejects.toThrow(message);
});

it("does not open an address that is not there", async () => {
  await expect(exportOrderDocument("o1", note, clientWith([final], " "))).rejects.toThrow("URL is missing");
});
