import { Code } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { rpcFault } from "#platform";
import { openDashboard } from "../support";

it("shows a fleet what the bank sent back", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "sabine.kessler@trovela.example",
    path: "/en/fleet/billing?tab=payouts",
  });
  await page.getByRole("button", { name: "Show more payouts" }).press("Enter");
  await expect.poll(() => page.locator("li", { hasText: "€" }).count()).toBe(31);

  await page.getByRole("button", { name: "Status: all" }).press("Enter");
  await page.getByRole("menuitemradio", { name: "Returned by the bank" }).click();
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
});

it("gives a business its statement with all invoices", async () => {
  const { page } = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  await page.locator('header a[href$="/business/billing"]').press("Enter");
  await page.getByRole("button", { name: "Statements" }).press("Enter");
  await page.getByRole("button", { name: /Due/ }).press("Enter");
  await page.getByText("Still to pay").waitFor();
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
  const balance = () => Number(platform.store.ledgers.get("org-bergmann")?.availableCents);
  const before = balance();
  await page.getByRole("button", { name: "Add funds" }).press("Enter");
  await page.getByLabel("Amount").fill("100");
  await page.getByRole("button", { name: "Continue" }).press("Enter");
  await page.getByLabel("Card number").fill("4242 4242 4242 4242");
  await page.getByRole("button", { name: "Pay now" }).press("Enter");
  await expect.poll(balance).toBe(before + 10_000);
});
