/*
 * Walks through billing as a fleet and as a business, with the keyboard for the most part:
 * payouts, the bank account, invoices, statements and adding funds. Each test has a page and a
 * platform of its own. Faults on single platform calls stand for lost or failing answers. Where
 * the page alone proves too little, the test reads the platform's store.
 */
import { Code } from "@connectrpc/connect";
import { expect, it, onTestFinished } from "vitest";
import { rpcFault, startPlatform } from "#platform";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { expectFocus, expectPath, openDashboard, openInBrowser } from "../support";

it("shows a fleet what the bank sent back", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "sabine.kessler@trovela.example",
    path: "/en/fleet/billing?tab=payouts",
  });
  // Sections have addresses of their own, and the keyboard stays in their list.
  for (const [name, path] of [
    ["Statements", "/en/fleet/billing/statements"],
    ["Payouts", "/en/fleet/billing"],
  ] as const) {
    // Payouts comes last in the list, so the loop ends in the section that the next steps need.
    const section = page.getByRole("button", { name, exact: true });
    await section.press("Enter");
    await expectPath(page, path);
    await expectFocus(section);
  }
  await page.getByRole("button", { name: "Show more payouts" }).press("Enter");
  // Polled, because the further payouts arrive some time after the key press. Counting the items
  // with a euro sign leaves other list items on the page out.
  await expect.poll(() => page.locator("li", { hasText: "€" }).count()).toBe(31);

  await page.getByRole("button", { name: "Status: all" }).press("Enter");
  await page.getByRole("menuitemradio", { name: "Returned by the bank" }).click();
  // Added once the list is there, so that the failure meets the details of one payout. The drawer
  // has to show an alert first, and Refresh has to bring the details in the same drawer.
  platform.faults.add(rpcFault("/payments.v1.PayoutService/GetPayoutDetails", Code.NotFound));
  await page
    .getByRole("listitem")
    .getByRole("button", { name: /Returned by the bank/ })
    .press("Enter");
  const drawer = page.getByRole("dialog");
  await drawer.getByRole("alert").waitFor();
  await drawer.getByRole("button", { name: "Refresh" }).press("Enter");
  await drawer.getByText("DE •••• 4821").waitFor();
  await drawer.getByText("Money returned by the bank").waitFor();
  await page.keyboard.press("Escape");

  // Nothing that was typed goes with another section.
  await page.getByRole("button", { name: "Payout account" }).press("Enter");
  await page.getByRole("button", { name: "Change bank account" }).press("Enter");
  await page.getByLabel("IBAN").fill("DE89");
  // Leaving the section with a half-typed IBAN must raise a question. Keep editing has to lead
  // back to the field with its text intact.
  await page.getByRole("button", { name: "Overview" }).press("Enter");
  await page.getByRole("button", { name: "Keep editing" }).press("Enter");
  expect(await page.getByLabel("IBAN").inputValue()).toBe("DE89");
  // The error that comes with leaving the field pushes nothing away from under the mouse.
  await page.getByLabel("IBAN").focus();
  const inMyName = page.getByRole("checkbox");
  // The click takes the focus from the IBAN field, so the error appears while the mouse button
  // goes down. If it moved the checkbox, the release would land beside it and the box would stay
  // unchecked.
  await inMyName.click();
  await page.getByText("Check the IBAN. Something in it is not right.").waitFor();
  expect(await inMyName.isChecked()).toBe(true);
});

it("asks for the invoice of a delivered order, and says so though the answer is lost", async () => {
  const platform = await startPlatform();
  onTestFinished(platform.stop);
  const customer = platform.accounts.organization.find(({ id }) => id === "org-bergmann");
  // Without these data the page has to ask for the billing details before it can request an
  // invoice.
  if (customer) customer.metadata = "{}";
  const order = platform.store.orders.list("org-bergmann").find(({ status }) => status === OrderStatus.COMPLETED);
  const invoices = [`tax-document-${order?.id}`, `service-fee-${order?.id}`];
  // Removes both documents of this order from the store, so that the invoice shown at the end can
  // only come from the request made here.
  for (const id of invoices) platform.store.documents.delete(id);
  const { page } = await openInBrowser({
    signedInAs: "karsten.bergmann@trovela.example",
    path: `/en/business/orders?orderId=${order?.id}`,
    platform,
  });
  await page.getByRole("button", { name: /^Complete billing details/ }).press("Enter");
  await page.getByLabel("Street and number").fill("Emdener Straße 9");
  await page.getByLabel("Postcode").fill("50735");
  await page.getByLabel("City").fill("Köln");
  const path = "/payments.v1.InvoicingService/RequestOrderInvoice";
  // A browser repeats a request whose answer was dropped.
  platform.faults.add({ path, times: 1, drop: "after" });
  // Adding a fault returns the function that lifts it, and the timer calls that function after two
  // seconds. Until then, repeated requests are dropped before the platform handles them. The first
  // request was carried out and lost its answer, so the page can report success only by asking
  // again after the lift.
  setTimeout(platform.faults.add({ path, drop: "before" }), 2_000);
  await page.getByRole("button", { name: "Save and request invoice" }).press("Enter");
  await page.getByText("Invoice requested").waitFor();
  await page.getByRole("button", { name: /^Invoice · Transport/ }).waitFor();
});

it("gives a business its statement with all invoices", async () => {
  const { page } = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  await page.locator('header a[href$="/business/billing"]').press("Enter");
  await page.getByRole("button", { name: "Statements" }).press("Enter");
  await page.getByRole("button", { name: /Due/ }).press("Enter");
  await page.getByText("Still to pay").waitFor();
  // The wait begins before the key press, as a download that started earlier than its listener
  // would be missed.
  const archive = page.waitForEvent("download");
  await page.getByRole("button", { name: "Download all documents" }).press("Enter");
  expect((await archive).suggestedFilename()).toMatch(/^TS-.*\.zip$/);

  await page.getByRole("button", { name: "View invoices" }).press("Enter");
  const forPrograms = page.waitForEvent("download");
  await page
    .getByRole("button", { name: /^Download: XRechnung/ })
    .first()
    .press("Enter");
  expect((await forPrograms).suggestedFilename()).toMatch(/\.xml$/);
});

it("fills a business's balance in the desktop window", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "karsten.bergmann@trovela.example",
    path: "/en/business/billing?tab=wallet",
  });
  // Reads the store anew at each call, which lets the poll below see the change. The cents are
  // turned into a plain number for the sum.
  const balance = () => Number(platform.store.ledgers.get("org-bergmann")?.availableCents);
  const before = balance();
  await page.getByRole("button", { name: "Add funds" }).press("Enter");
  await page.getByLabel("Amount").fill("100");
  await page.getByRole("button", { name: "Continue" }).press("Enter");
  await page.getByLabel("Card number").fill("4242 4242 4242 4242");
  await page.getByRole("button", { name: "Pay now" }).press("Enter");
  // The amount is typed in euros and stored in cents: 100 becomes 10,000.
  await expect.poll(balance).toBe(before + 10_000);
});
