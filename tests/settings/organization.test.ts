/*
 * Checks the settings of a business in two separate runs: one edits its details and a member's
 * role and then closes it, the other changes how it pays. Requests are made to fail once each, and
 * the same button is pressed again without filling in the form anew, so a lost entry would show.
 * Results are read from the emulated platform's accounts and store.
 */
import { expect, it } from "vitest";
import type { Platform } from "#platform";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { choose, expectFocus, goTo, openDashboard, openInBrowser } from "../support";

/** Delivers or cancels everything, and leaves nothing to pay: before that, only the platform's staff closes a workspace. */
function settle({ store }: Platform, organizationId: string): void {
  // Completed orders keep their status; whatever else is there, whether waiting or under way,
  // becomes cancelled.
  for (const order of store.orders.list(organizationId)) {
    if (order.status !== OrderStatus.COMPLETED) order.status = OrderStatus.CANCELLED;
  }
  for (const statement of store.billingStatements.list(organizationId)) {
    // With received equal to total, nothing of the statement is outstanding.
    statement.amountReceivedCents = statement.totalAmountCents;
  }
  const ledger = store.ledgers.get(organizationId);
  // Balances are bigint, hence 0n. An organization without a ledger has nothing to clear and is
  // passed over.
  if (ledger) ledger.balanceCents = 0n;
}

it("keeps a business's details and members until it is closed", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "karsten.bergmann@trovela.example",
    path: "/en/business/settings?section=organization-overview",
  });
  // A function rather than a value, so each check sees the organization as it is at that moment.
  const organization = () => platform.accounts.organization.find(({ id }) => id === "org-bergmann");

  await page.getByLabel("City").fill("Bonn");
  platform.faults.add({ path: "/auth/api/organization/update", times: 1, status: 500, body: {} });
  const save = page.getByRole("button", { name: "Save", exact: true });
  await save.press("Enter");
  await page.getByText("The organization could not be saved. Try again.").waitFor();
  await save.press("Enter");
  await page.getByText("Organization saved").waitFor();
  // The metadata is stored as JSON text. The VAT number was not touched here, so finding it beside
  // the new city shows that saving one field keeps the others.
  expect(JSON.parse(String(organization()?.metadata))).toMatchObject({ vat: "DE299999995", address: { city: "Bonn" } });

  await goTo(page, "/en/business/settings?section=organization-members");
  await page.getByRole("button", { name: "Edit: Miriam Vogt" }).press("Enter");
  await choose(page.getByRole("combobox", { name: "Role" }), "Manager", "keyboard");
  await page.getByRole("button", { name: "Save role" }).press("Enter");
  // Name and role have to stand in the same row; another member who is a manager does not satisfy
  // this.
  await page.getByRole("row", { name: /Miriam Vogt .*Manager/ }).waitFor();

  // Has to come before the overview is opened and the closure is asked for, because open orders or
  // debts would stand in its way.
  settle(platform, "org-bergmann");
  await goTo(page, "/en/business/settings?section=organization-overview");
  await page.getByRole("button", { name: "Delete workspace…" }).press("Enter");
  const dialog = page.getByRole("alertdialog");
  await dialog.getByText(/requires us to keep some data: past orders/).waitFor();
  const close = dialog.getByRole("button", { name: "Close workspace" });
  const typed = dialog.getByLabel("Type bergmann-kuechen to confirm");
  // Capitals count: this differs from the expected name in nothing else and is refused. Further
  // down, spaces around the right name are accepted.
  await typed.fill("Bergmann-Kuechen");
  await close.press("Enter");
  await page.getByText("The name does not match. Type it exactly as shown.").waitFor();
  await typed.fill(" bergmann-kuechen ");
  const path = "/api/users/me/organization-retained-closure";
  // The platform first demands a fresh sign-in. The fault is used up by that one request, so the
  // second press closes the workspace with the name still typed in.
  platform.faults.add({ path, times: 1, status: 403, body: { code: "SESSION_STEP_UP_REQUIRED", message: "no" } });
  await close.press("Enter");
  await page.getByText("Sign in again to delete the workspace.").waitFor();
  await close.press("Enter");
  await page.getByText("Bergmann Küchen GmbH is closed").waitFor();
  await expect.poll(() => page.url()).toContain("/account-select");
  // Nobody may remain a member, neither the person who closed it nor the others.
  expect(platform.accounts.member.filter(({ organizationId }) => organizationId === "org-bergmann")).toEqual([]);
});

it("lets a business decide how it pays", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: "karsten.bergmann@trovela.example",
    path: "/en/business/billing",
  });
  // Reads the billing settings anew, since they are compared after each separate change.
  const config = () => platform.store.billingConfigs.get("org-bergmann");

  await page.getByRole("button", { name: "Set up direct debit" }).click();
  await page.getByRole("textbox", { name: "IBAN" }).fill("DE89 3704 0044 0532 0130 00");
  // Only the first attempt fails. The second press relies on the account number still being in its
  // field.
  platform.faults.add({
    path: "/payments.v1.InvoicingService/SetBillingStatementPaymentMethod",
    times: 1,
    status: 503,
  });
  await page.getByRole("button", { name: "Give mandate" }).click();
  await page.getByText("The payment method could not be changed. Try again.").waitFor();
  await page.getByRole("button", { name: "Give mandate" }).click();
  // The last four digits of the number typed above, with its spaces left out: 0130 00 ends in
  // 3000.
  await page.getByText("SEPA direct debit from account ending in 3000").waitFor();
  expect(config()).toMatchObject({ statementSepaEnabled: true });

  await page.getByRole("radio", { name: "One invoice for each order" }).click();
  // Another tab would take the choice away.
  await page.getByRole("button", { name: "Wallet", exact: true }).click();
  // Staying must keep the unsaved choice, because the next step saves it without choosing again.
  await page.getByRole("alertdialog").getByRole("button", { name: "Keep editing" }).click();
  await page.getByRole("button", { name: "Save" }).first().click();
  await page.getByText("Saved", { exact: true }).waitFor();
  expect(config()).toMatchObject({ invoiceCadence: "per_order" });

  await page.getByRole("button", { name: "Replace card" }).click();
  const dialog = page.getByRole("dialog", { name: "Save a card for deliveries" });
  await dialog.getByRole("textbox", { name: "Card number" }).fill("4242 4242 4242 4242");
  const saveCard = dialog.getByRole("button", { name: "Save card" });
  // The card number is already filled in, so the unticked box is what still holds the button back.
  expect(await saveCard.isDisabled()).toBe(true);
  await dialog.getByRole("checkbox").click();
  await saveCard.click();
  await page.getByText("Visa ending in 4242").waitFor();

  // The button that has asked is gone: its neighbour has the focus.
  await page.getByRole("button", { name: "Remove card" }).press("Enter");
  await page.getByRole("alertdialog").getByRole("button", { name: "Remove" }).press("Enter");
  await expectFocus(page.getByRole("button", { name: "Add card" }));
});
