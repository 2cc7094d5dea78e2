import { createClient } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import { InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";
import { startPlatform } from "../platform";
import { transportFor } from "../testing/sign-in";

it("issues a month that is over, with the invoices that make up its total", async () => {
  const platform = await startPlatform();
  try {
    const transport = await transportFor(platform, "karsten.bergmann@trovela.example");
    const invoicing = createClient(InvoicingService, transport);
    const documents = createClient(DocumentService, transport);
    platform.clock.advance(32 * 86_400_000);
    const [latest] = (await invoicing.listBillingStatements({})).statements;
    expect(latest).toMatchObject({ status: "issued", statementNumber: expect.stringMatching(/^TS-/) });

    const { lines } = await invoicing.listBillingStatementLines({ statementId: latest?.id, pageSize: 200 });
    expect(lines.reduce((sum, line) => sum + line.totalAmountCents, 0n)).toBe(latest?.totalAmountCents);
    for (const { orderId, totalAmountCents } of lines.slice(0, 3)) {
      const request = { sourceResourceId: orderId, sourceResourceType: "order_tax_document" };
      const invoices = (await documents.listDocuments(request)).documents;
      const gross = invoices.map(({ display }) => display?.grossTotalCents ?? 0n);
      expect(gross.reduce((sum, cents) => sum + cents, 0n)).toBe(totalAmountCents);
      expect(invoices.flatMap(({ latestRevision }) => latestRevision?.artifacts ?? [])).not.toContainEqual(
        expect.objectContaining({ sha256: "" }),
      );
    }
  } finally {
    await platform.stop();
  }
});
