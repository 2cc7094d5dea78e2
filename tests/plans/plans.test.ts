/*
 * Takes fleets through their contract pages in a browser: concluding a contract, changing modules,
 * paying an invoice and setting an order limit. The pages are worked largely by keyboard. Lost
 * answers and changes made straight in the platform's store put page and platform out of step, and
 * the store then shows whether the result is still right.
 */
import { expect, it } from "vitest";
import { TmsCommitmentState, TmsOverageChoice } from "#sdk/gen/payments/v1/tms_contract_pb";
import { openInBrowser } from "../support";

/**
 * Describes a fault for one call of the billing service: the platform carries it out, but the
 * answer never reaches the page.
 */
const loseAnswer = (method: string) => ({
  path: `/payments.v1.FleetBillingService/${method}`,
  times: 1,
  drop: "after" as const,
});

it("concludes a contract with a card, though the platform's answer is lost", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: "holger.lahn@trovela.example",
    path: "/en/fleet/billing/plans",
  });
  await page.getByRole("link", { name: "Conclude contract" }).press("Enter");
  await page.getByRole("button", { name: /^Up to 2,000 orders/ }).press("Enter");
  await page.getByRole("checkbox", { name: /Customer portal/ }).press("Space");
  await page.getByRole("button", { name: "Monthly" }).press("Enter");
  // 727.50 for the orders, 210.00 for six modules.
  const selection = page.getByRole("complementary", { name: "Your selection" });
  await selection.getByText("€937.50", { exact: true }).waitFor();

  await page.getByRole("button", { name: "Card", exact: true }).press("Enter");
  const card = page.getByLabel("Card number");
  await card.fill("4000 0000 0000 0002");
  await selection.getByRole("button", { name: "Conclude contract" }).press("Enter");
  await page.getByText("Your card was declined.").waitFor();

  await card.fill("4242 4242 4242 4242");
  // Added only after the refused card, because it works once and would otherwise be used up by
  // that attempt.
  platform.faults.add(loseAnswer("CommitTmsContract"));
  await selection.getByRole("button", { name: "Conclude contract" }).press("Enter");
  // The page gets no answer to its call, so it has to find out in another way that the contract
  // stands.
  await page.getByRole("heading", { name: "Contract concluded" }).waitFor();
  await page.getByText("Visa ending in 4242").waitFor();
  expect(platform.store.tmsContracts.get("org-lahn")).toMatchObject({
    state: TmsCommitmentState.COMMITTED,
    volumeCeilingUnits: 2_000n,
  });
});

it("changes a plan after a look at its price, and collects an invoice once", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: "sabine.kessler@trovela.example",
    path: "/en/fleet/billing/plans",
  });
  const portal = page.getByRole("listitem").filter({ hasText: "Customer portal" });
  await portal.getByRole("button", { name: "Remove" }).press("Enter");
  const preview = page.getByRole("dialog");
  // The module makes a difference of €24.16, and the dialog must name both totals before anything
  // is changed.
  await preview.getByText(/€289\.58 → €265\.42/).waitFor();
  await preview.getByRole("button", { name: "Remove" }).press("Enter");
  await portal.getByText(/ends on/).waitFor();
  // The removal is only planned until the module ends, so it can still be taken back.
  await page.getByRole("button", { name: "Undo" }).press("Enter");
  await portal.getByRole("button", { name: "Remove" }).waitFor();

  await page.getByRole("button", { name: "Invoices and payment" }).press("Enter");
  await page.getByRole("link", { name: "Pay" }).press("Enter");
  platform.faults.add(loseAnswer("PayTmsInvoice"));
  await page.getByRole("button", { name: /^Pay €/ }).press("Enter");
  await page.getByText(/^We collect €/).waitFor();
  // Four days pass on the platform's clock, after which the collection has gone through and the
  // reload shows the invoice as paid.
  platform.clock.advance(4 * 86_400_000);
  await page.reload();
  await page.getByText("This invoice is paid.").waitFor();
  // The store counts the charges for each invoice. A payment repeated after the lost answer would
  // make this 2.
  expect(platform.store.values.get("tms-charges/tms-invoice-2")).toBe(1);
});

it("keeps a colleague's limit of orders when somebody only changes what happens beyond it", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: "sabine.kessler@trovela.example",
    path: "/en/fleet/billing/plans",
  });
  await page.getByRole("button", { name: "Change order limit" }).press("Enter");
  const drawer = page.getByRole("dialog", { name: "Monthly order limit" });
  await drawer.getByRole("button", { name: "Change" }).press("Enter");
  await drawer.getByText("Take no more orders").click();
  await page.keyboard.press("Escape");
  // Escape with an unsaved choice asks first, and the choice is still there after going back.
  await page.getByRole("button", { name: "Keep editing" }).press("Enter");

  const contract = platform.store.tmsContracts.get("org-rheinland");
  if (!contract) throw new Error("The fleet has no contract");
  // Stands for a colleague who saves while the drawer is open, so the drawer still holds the older
  // limit. Saving must change the choice for what lies beyond the limit and leave the 2,000 alone.
  contract.volumeCeilingUnits = 2_000n;
  await drawer.getByRole("button", { name: "Save limit" }).press("Enter");
  await page.getByText("Limit saved. After 2,000 orders, no new ones are taken.").waitFor();
  expect(platform.store.tmsContracts.get("org-rheinland")).toMatchObject({
    volumeCeilingUnits: 2_000n,
    volumeCeilingOverage: TmsOverageChoice.STOP,
  });
});
