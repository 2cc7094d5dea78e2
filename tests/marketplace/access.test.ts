/*
 * Walks a new fleet through the whole setup, from company details to approval, in a real browser
 * against a test platform. Each step waits for its heading before it fills in anything, so the
 * order of the pages is checked on the way. In between, answers are dropped and the terms are
 * changed, and the setup has to go on all the same. The review is played by writing to the
 * platform's store and moving its clock.
 */
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import type { Platform } from "#platform";
import { openDashboard } from "../support";

async function press(page: Page, name: string | RegExp): Promise<void> {
  // Several buttons may bear the name; the first one counts.
  const button = page.getByRole("button", { name, exact: true }).first();
  // A key press on a disabled button would do nothing, so the press waits until the button is
  // enabled.
  await expect.poll(() => button.isEnabled()).toBe(true);
  await button.press("Enter");
}
const heading = (page: Page, name: string) => page.getByRole("heading", { level: 1, name, exact: true }).waitFor();
const paper = (name: string) => ({ name, mimeType: "application/pdf", buffer: Buffer.from("%PDF-1.7 paper") });
const attach = (page: Page, name: string) => page.locator("input[type=file]").first().setInputFiles(paper(name));

/** Everybody on the list shows his ID to the vendor. */
function confirmIdentities({ store }: Platform, organizationId: string): void {
  // An organization without a list has nobody to confirm, and the loop does nothing.
  for (const { id } of store.verificationPeople.get(organizationId)?.persons ?? []) {
    store.values.set(`identity-approved/${organizationId}/${id}`, true);
  }
}

it("opens the marketplace to a new fleet once it has handed in everything and was reviewed", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "ole.hansen@trovela.example" });

  await page.getByRole("heading", { name: "Access to the marketplace" }).waitFor();
  await page.getByRole("link", { name: "Continue setup" }).press("Enter");
  await heading(page, "What you'll need");
  await press(page, "Get started");

  await heading(page, "Company details");
  // The company is typed in by hand, so its name, register and address all come from this test.
  await press(page, "Company not found? Enter it yourself");
  await page.getByRole("radio", { name: /^Corporation/ }).check();
  await page.getByRole("radio", { name: "GmbH", exact: true }).check();
  await page.getByLabel("Legal name").fill("Hansen Logistik GmbH");
  await page.getByLabel("Register court").fill("Amtsgericht Kiel");
  await page.getByLabel("Register number").fill("HRB 21877");
  await page.getByLabel("Street and number").fill("Werftstraße 110");
  await page.getByLabel("Postcode").fill("24143");
  await page.getByLabel("City").fill("Kiel");
  await page.getByLabel("Contact email").fill("ole.hansen@trovela.example");
  await page.getByRole("radio", { name: /^No, only up to 3.5 t/ }).check();
  // What was saved counts as saved, though nobody has said so.
  const service = "/payments.v1.OnboardingService";
  platform.faults.add({ path: `${service}/SaveBusinessProfile`, times: 1, drop: "after" });
  // This one is set early: it waits for the first document, which is uploaded some pages further
  // on.
  platform.faults.add({ path: `${service}/CompleteFleetVerificationDocumentUpload`, times: 1, drop: "after" });
  await press(page, "Continue");

  await heading(page, "Directors and owners");
  // The first try leaves out the phone and the confirmation and has to be held back with a message
  // on the same page.
  await press(page, "Continue");
  await page.getByText("Confirm that the list is complete.", { exact: true }).waitFor();
  await page.getByLabel("Phone", { exact: true }).fill("+49 431 5550 1010");
  await page.getByRole("checkbox", { name: /^I confirm that every managing director/ }).check();
  await press(page, "Continue");

  // The link went out, though nobody has said so.
  await heading(page, "Business registration");
  // The page of directors is left and opened again, because the links for the identity checks are
  // sent from there.
  await press(page, "Back");
  const start = "/payments.v1.IdentityVerificationService/StartIdentityVerification";
  platform.faults.add({ path: start, times: 1, drop: "after" });
  await press(page, "More options");
  await page.getByRole("menuitem", { name: "Send email" }).press("Enter");
  // The address is shown with its middle hidden.
  await page.getByText("Link sent to o•••@trovela.example").waitFor();
  await press(page, "Continue");

  for (const [title, file] of [
    ["Business registration", "handelsregister.pdf"],
    ["Vehicle registration", "zulassung.pdf"],
  ] as const) {
    // Both documents use the same kind of page, so the heading tells that the second one is up
    // before its file is attached.
    await heading(page, title);
    await attach(page, file);
    await press(page, "Upload document");
  }

  await heading(page, "Tax details");
  await page.getByRole("checkbox", { name: "VAT ID" }).check();
  // The checkbox and the field share their name and are told apart by their role.
  await page.getByRole("textbox", { name: "VAT ID" }).fill("DE 318 845 511");
  await press(page, "Continue");

  await heading(page, "Payout account");
  // The holder is proposed from the legal name typed at the beginning. It is polled, as it may be
  // filled in after the heading shows.
  await expect.poll(() => page.getByLabel("Account holder").inputValue()).toBe("Hansen Logistik GmbH");
  await page.getByLabel("IBAN").fill("DE02 1203 0000 0000 2020 51");
  await attach(page, "konto.pdf");
  await page.getByRole("checkbox", { name: "This account is in my company's name." }).check();
  await press(page, "Continue");

  await heading(page, "Review and submit");
  platform.clock.advance(10_000);
  // Terms that have changed since they were shown are read before they are accepted.
  const submit = page.getByRole("button", { name: "Accept and submit" });
  // The button has to be ready under the old terms first; only then does the change come between
  // showing and accepting.
  await expect.poll(() => submit.isEnabled()).toBe(true);
  platform.store.values.set("platform-terms-version", "2026-02");
  await submit.click();
  await page.getByText("The terms were updated. Review the new version and submit again.").waitFor();
  // The second click accepts the new version, without filling in any page again.
  await submit.click();
  await heading(page, "Details in review");

  // Approval needs the identities from the store, and the page learns of it after the clock has
  // moved and it was loaded again.
  confirmIdentities(platform, "org-hansen");
  platform.clock.advance(60_000);
  await page.reload();
  await heading(page, "Fleet approved");
  await page.getByRole("link", { name: "Done" }).press("Enter");
  // An order in the list proves that the marketplace is really open, not just that the approval is
  // shown.
  await page.getByRole("list", { name: "Marketplace orders" }).getByRole("article").first().waitFor();
});
