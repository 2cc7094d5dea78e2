/*
 * Checks paging with a fake service in place of the network. One test follows the customer's two
 * lists to their ends through the returned cursor; the other makes the service repeat a token and
 * expects both readers to throw.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it, vi } from "vitest";
import { DocumentType, ListDocumentsResponseSchema } from "#sdk/gen/documents/v1/documents_pb";
import { fetchCustomerTaxDocumentPage, fetchSupplierTaxDocumentPage } from "./index";

const invoice = (id: string, day: string) => ({ id, display: { issuedAt: timestampFromDate(new Date(day)) } });
/**
 * Building a real message fills the unset fields with protobuf defaults, which the converters rely
 * on.
 */
const answer = (nextPageToken: string, ...documents: ReturnType<typeof invoice>[]) =>
  create(ListDocumentsResponseSchema, { documents, nextPageToken });

it("reads a customer's two lists on until each has ended", async () => {
  // The service-fee list has one page; the transport list has two, joined by token "2".
  const listDocuments = vi.fn(async ({ kind, pageToken }: { kind?: DocumentType; pageToken?: string }) => {
    if (kind === DocumentType.CUSTOMER_SERVICE_FEE_INVOICE) return answer("", invoice("fee", "2026-06-03"));
    return pageToken
      ? answer("", invoice("c", "2026-05-01"))
      : answer("2", invoice("a", "2026-06-01"), invoice("b", "2026-06-03"));
  });
  const documents = { listDocuments } as unknown as Parameters<typeof fetchCustomerTaxDocumentPage>[2];
  const first = await fetchCustomerTaxDocumentPage(undefined, undefined, documents);
  // "fee" and "b" share 3 June, so the key decides between them; "a" is two days older.
  expect(first.documents.map(({ key }) => key)).toEqual(["fee", "b", "a"]);
  expect(first.nextCursor).toEqual({ transport: "2", serviceFee: null });
  const second = await fetchCustomerTaxDocumentPage(first.nextCursor ?? undefined, undefined, documents);
  expect([second.documents.map(({ key }) => key), second.nextCursor]).toEqual([["c"], null]);
  // Two requests for the first page and one for the second, as the ended service-fee list is not
  // asked again.
  expect(listDocuments).toHaveBeenCalledTimes(3);
});

it("does not go round in circles", async () => {
  const documents = { listDocuments: async () => answer("2") };
  const cursor = { transport: "2", serviceFee: null };
  await expect(fetchCustomerTaxDocumentPage(cursor, undefined, documents)).rejects.toThrow(
    "Transport invoice pagination returned a repeated page token.",
  );
  // The leading space shows that the repeat is detected on the token as the request carries it.
  await expect(fetchSupplierTaxDocumentPage(" 2", "month:2026-05", undefined, documents)).rejects.toThrow(
    "Supplier tax-document pagination returned a repeated page token.",
  );
});
