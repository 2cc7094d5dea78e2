/*
 * Two end-to-end checks run against a started platform and move its clock instead of waiting. The
 * first follows a monthly statement down to its lines and their invoices and compares the sums;
 * the second opens an accounting export and looks for the expected files. Each starts a platform
 * of its own and stops it even when an expectation fails.
 */
import { createClient } from "@connectrpc/connect";
import { unzipSync } from "fflate";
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
    // 32 days are longer than any month, so the month that was running at the start is over by
    // now.
    platform.clock.advance(32 * 86_400_000);
    const [latest] = (await invoicing.listBillingStatements({})).statements;
    expect(latest).toMatchObject({ status: "issued", statementNumber: expect.stringMatching(/^TS-/) });

    // The sum below covers a single page, so the page has to be large enough for all lines of the
    // month.
    const { lines } = await invoicing.listBillingStatementLines({ statementId: latest?.id, pageSize: 200 });
    expect(lines.reduce((sum, line) => sum + line.totalAmountCents, 0n)).toBe(latest?.totalAmountCents);
    for (const { orderId, totalAmountCents } of lines.slice(0, 3)) {
      const request = { sourceResourceId: orderId, sourceResourceType: "order_tax_document" };
      const invoices = (await documents.listDocuments(request)).documents;
      // An order may have several invoices; only together do they have to reach the amount of the
      // line.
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

it("gives a carrier's tax adviser the month's invoices beside the statement", async () => {
  const platform = await startPlatform();
  try {
    const documents = createClient(DocumentService, await transportFor(platform, "sabine.kessler@trovela.example"));
    const organizationId = "org-rheinland";
    const commission = platform.store.documents.list(organizationId).find(({ id }) => id.startsWith("commission"));
    // The first seven characters keep year and month, as 2025-11 from 2025-11-01, so the export
    // covers the month of this very commission invoice.
    const month = commission?.display?.servicePeriodStart.slice(0, 7);
    const { exportId } = await documents.requestMarketplaceAccountingExport({ organizationId, month });
    // The export is requested first and downloaded only after the platform's clock has moved on by
    // three seconds.
    platform.clock.advance(3_000);
    const part = { organizationId, exportId, partNumber: 1 };
    const { url } = await documents.createMarketplaceAccountingExportDownload(part);
    // The archive is fetched over HTTP, so this has to happen before the platform stops.
    const files = Object.keys(unzipSync(new Uint8Array(await (await fetch(url)).arrayBuffer())));
    expect(files).toContain(`rechnungen/${commission?.display?.documentNumber}.pdf`);
    expect(files).toContainEqual(expect.stringMatching(/^rechnungen\/TR-\d+\.pdf$/));
  } finally {
    await platform.stop();
  }
});
