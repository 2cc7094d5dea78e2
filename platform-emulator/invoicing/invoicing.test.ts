/*
 * Tests the invoicing services through real clients against one running platform. The tests share
 * its store, so what one of them bills, issues or credits is still there for the next, and their
 * order matters. Where a case needs special data, a test changes the store directly and then
 * checks what the services make of it.
 */
import { create } from "@bufbuild/protobuf";
import { Code, type ConnectError, createClient } from "@connectrpc/connect";
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import { afterAll, beforeAll, expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import { CarrierEngagementSchema, CarrierEngagementState, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import {
  FleetInvoiceLineSchema,
  FleetInvoiceService,
  FleetInvoiceState,
  FleetInvoiceTaxCheck,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import { computeInvoiceTotals } from "#sdk/invoicing";
import { type Platform, startPlatform, transportFor } from "..";
import { dateText } from "../seed/days";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

/**
 * Signs in as the named user; what the calls may do depends on that user.
 */
const clientOf = async (name: string) =>
  createClient(FleetInvoiceService, await transportFor(platform, `${name}@trovela.example`));

/**
 * Builds a check for toSatisfy that looks at the code of the refusal and not at its message.
 */
const refusedWith = (code: Code) => (error: ConnectError) => error.code === code;

it("numbers invoices without a gap and issues each version once", async () => {
  const invoices = await clientOf("sabine.kessler");
  const { orders } = await invoices.listFleetInvoiceOrders({ pageSize: 1 });
  const orderIds = orders.map(({ orderId }) => orderId);
  const { invoice: draft } = await invoices.createFleetInvoiceFromOrders({ orderIds, requestId: "create" });
  // One order was asked for, so the total of the draft must equal the gross amount of that order.
  expect(draft?.grossTotalCents).toBe(orders[0]?.grossCents);

  const request = { invoiceId: draft?.id, expectedVersion: draft?.version, requestId: "issue" };
  // Both calls carry the same requestId and run at once. Equal answers show that the second did
  // not issue the invoice again under another number.
  const [first, second] = await Promise.all([invoices.issueFleetInvoice(request), invoices.issueFleetInvoice(request)]);
  expect(second).toEqual(first);
  // Takes the first eight characters, such as "RE-2026-", from the number just given, so the test
  // holds in any year.
  const year = first.invoice?.documentNumber.slice(0, "RE-2026-".length) ?? "";
  const numbers = platform.store.fleetInvoices
    .list("org-rheinland")
    .flatMap(({ documentNumber }) =>
      documentNumber.startsWith(year) ? [Number(documentNumber.slice(year.length))] : [],
    );
  // The highest number equals the count when none is left out: 1, 2, 3 gives 3 and 3, but 1, 2, 4
  // gives 4 and 3.
  expect(Math.max(...numbers)).toBe(numbers.length);

  // A new requestId makes this a request of its own. It still names the version from before the
  // issue, hence Aborted.
  const again = { ...request, requestId: "again" };
  await expect(invoices.issueFleetInvoice(again)).rejects.toSatisfy(refusedWith(Code.Aborted));
  await expect(invoices.createFleetInvoiceFromOrders({ orderIds, requestId: "twice" })).rejects.toSatisfy(
    refusedWith(Code.FailedPrecondition),
  );
});

it("bills an order later whose line was taken off a draft, and gives each customer his time to pay", async () => {
  const invoices = await clientOf("sabine.kessler");
  const { orders } = await invoices.listFleetInvoiceOrders({ pageSize: 100 });
  const ordersOf = (id: string) => orders.filter(({ customerId }) => customerId === id);
  // Picks a customer with at least three open orders, so that lines remain on the draft after one
  // is taken off.
  const customerId =
    orders.find((order) => order.customerId && ordersOf(order.customerId).length > 2)?.customerId ?? "";
  // 30 days differ from the usual 14, so the due date shows which of the two terms was used.
  platform.store.values.set(`customer-agreement/org-rheinland/${customerId}`, { agreement: { paymentTermDays: 30 } });
  const orderIds = ordersOf(customerId).map(({ orderId }) => orderId);
  const { invoice } = await invoices.createFleetInvoiceFromOrders({ orderIds, requestId: "all of them" });
  const { draft, id: invoiceId } = invoice ?? {};
  const issueDay = dateText(platform.clock.now(), 0);
  // Date.parse reads a plain date as midnight UTC, so a change to summer time can't shift the
  // difference: 30 days are 2,592,000,000 ms.
  expect(Date.parse(draft?.dueDate ?? "") - Date.parse(issueDay)).toBe(30 * 86_400_000);

  const waiting = create(FleetInvoiceLineSchema, {
    description: "Wartezeit",
    quantity: "1",
    unitNetCents: 2_000n,
    taxRateBps: 1_900,
    vatCategoryCode: "S",
  });
  // Must be read before the push, after which the last line is the one for waiting.
  const removed = draft?.lines.at(-1);
  draft?.lines.push(waiting);
  // A new draft has version 1 and each save raises it by one, so the three saves expect 1, 2 and
  // 3.
  await invoices.saveFleetInvoiceDraft({ invoiceId, expectedVersion: 1n, draft });
  // The line for waiting doesn't stand in for the order whose line goes.
  draft?.lines.splice(-2, 1);
  // Of the lines a, b, c and waiting, the splice has taken c, the one kept in removed.
  await invoices.saveFleetInvoiceDraft({ invoiceId, expectedVersion: 2n, draft });
  // A line with new words and another price still bills its order.
  Object.assign(draft?.lines[0] ?? {}, { description: "Umzug", unitNetCents: 1n });
  await invoices.saveFleetInvoiceDraft({ invoiceId, expectedVersion: 3n, draft });
  const { orders: open } = await invoices.listFleetInvoiceOrders({ pageSize: 100 });
  const { gross: grossCents } = computeInvoiceTotals(removed ? [removed] : []);
  // The expected list has one entry, so this also fails if a second order of the draft is open
  // again, such as the one with new words.
  expect(open.filter(({ orderId }) => orderIds.includes(orderId))).toMatchObject([{ grossCents }]);
});

it("lets a credited order be billed again", async () => {
  const invoices = await clientOf("sabine.kessler");
  const issued = platform.store.fleetInvoices
    .list("org-rheinland")
    .findLast(({ state }) => state === FleetInvoiceState.ISSUED);
  await invoices.creditFleetInvoice({ invoiceId: issued?.id, reason: "wrong price", requestId: "credit" });
  const validated = invoices.createFleetInvoiceFromOrders({ orderIds: issued?.orderIds, validateOnly: true });
  // The credited orders can be billed again, and for the same amount as before.
  expect((await validated).invoice?.grossTotalCents).toBe(issued?.grossTotalCents);
});

it("shows invoices only to those who manage the fleet's billing", async () => {
  const invoices = await clientOf("tobias.arndt");
  await expect(invoices.listFleetInvoices({})).rejects.toSatisfy(refusedWith(Code.PermissionDenied));
});

it("bills another fleet that the directory does not know yet", async () => {
  // Takes an order that belongs to the partner fleet. The engagement set below names the billing
  // fleet as its carrier, which makes the partner the customer.
  const order = platform.store.orders
    .list("org-lahn")
    .find(({ status, origin }) => status === OrderStatus.COMPLETED && origin === OrderOrigin.FLEET_INTERNAL);
  if (!order) throw new Error("the partner has driven nothing");
  order.carrierEngagement = create(CarrierEngagementSchema, {
    carrierOrganizationId: "org-rheinland",
    state: CarrierEngagementState.DRIVER_ASSIGNED,
    agreedPrice: { amountCents: 8_500n, currency: "EUR" },
  });
  const invoices = await clientOf("sabine.kessler");
  const { invoice } = await invoices.createFleetInvoiceFromOrders({ orderIds: [order.id], requestId: "partner" });
  if (!invoice?.draft?.customer) throw new Error("nobody is billed");
  // The agreed price is net: 8,500 cents plus 19 % tax (1,615) make 10,115.
  expect(invoice.grossTotalCents).toBe(10_115n);
  invoice.draft.customer.email = "billing@lahn-kurier.example";
  const change = { invoiceId: invoice.id, expectedVersion: invoice.version, draft: invoice.draft, requestId: "email" };
  const { invoice: saved } = await invoices.saveFleetInvoiceDraft(change);
  // Uses the version that the save returned, since the one from the creation is out of date. A
  // refusal would reject the promise and fail the test.
  await invoices.issueFleetInvoice({ invoiceId: saved?.id, expectedVersion: saved?.version, requestId: "go" });
});

it("writes an invoice with its date and the customer's country", async () => {
  const documents = createClient(DocumentService, await transportFor(platform, "sabine.kessler@trovela.example"));
  const issued = platform.store.fleetInvoices
    .list("org-rheinland")
    .findLast(({ state }) => state === FleetInvoiceState.ISSUED);
  // Changes the stored invoice itself, so the PDF made afterwards must name the new country.
  if (issued?.draft?.customer?.address) issued.draft.customer.address.countryCode = "CH";
  const { url } = await documents.createDocumentDownload({ documentId: `fleet_invoice:${issued?.id}` });
  const pdf = await getDocument({ data: new Uint8Array(await (await fetch(url)).arrayBuffer()) }).promise;
  const { items } = await (await pdf.getPage(1)).getTextContent();
  // The text content of a page can also hold marks without text, which are dropped here.
  const lines = items.flatMap((item) => ("str" in item ? item.str : []));
  expect(lines).toContain("Schweiz");
  expect(lines).toContainEqual(expect.stringMatching(/^Datum \d\d\.\d\d\.\d{4}$/));
});

it("issues no invoice on a VAT ID that the European register has not confirmed", async () => {
  const invoices = await clientOf("sabine.kessler");
  const onboarding = createClient(OnboardingService, await transportFor(platform, "sabine.kessler@trovela.example"));
  const { profile } = platform.store.taxProfileCases.get("org-rheinland") ?? {};
  // Puts a VAT ID into the stored tax profile, has it validated again and returns the resulting
  // tax check. The case version is read anew each time because the retry must name the current
  // one.
  const checksOf = async (vatId: string) => {
    if (profile) profile.vatId = vatId;
    const { version: expectedCaseVersion } = platform.store.verificationCases.get("org-rheinland") ?? {};
    await onboarding.retryFleetVatValidation({ expectedCaseVersion });
    return (await invoices.getFleetInvoiceSettings({})).setup?.taxCheck;
  };
  const draft = platform.store.fleetInvoices
    .list("org-rheinland")
    .find(({ state }) => state === FleetInvoiceState.DRAFT);
  const issue = (requestId: string) =>
    invoices.issueFleetInvoice({ invoiceId: draft?.id, expectedVersion: draft?.version, requestId });
  expect(await checksOf("DE811223000")).toBe(FleetInvoiceTaxCheck.VAT_REJECTED);
  // The register does not always answer.
  expect(await checksOf("DE811223999")).toBe(FleetInvoiceTaxCheck.UNCHECKED);
  await expect(issue("early")).rejects.toThrow("complete the organization tax profile");
  // The same ID passes on the second try, so an unanswered check does not settle the matter.
  expect(await checksOf("DE811223999")).toBe(FleetInvoiceTaxCheck.PASSED);
  // The draft that was refused as "early" can now be issued; the test passes if this call does not
  // reject.
  await issue("checked");
});
