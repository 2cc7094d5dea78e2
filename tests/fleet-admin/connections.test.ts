/*
 * Walks a fleet's page through three links to the outside: an invited partner, a delivery note
 * tied to an order, and the senders who may order by email. Each part opens its own page and takes
 * its subject from the seeded store, so the parts share the session but not their state. Failures
 * and the actions of other people are brought in through the platform, while the page is worked
 * almost entirely by keyboard.
 */
import { createClient } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { transportFor } from "#platform";
import { CrmService } from "#sdk/gen/crm/v1/crm_pb";
import { expectFocus, goTo, openDashboard } from "../support";

it("connects a fleet with partners, delivery notes and customers' emails", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "sabine.kessler@trovela.example" });
  const { store } = platform;

  // A partner is invited; the link cannot be made at first.
  const account = store.crmAccounts.list("org-rheinland").find(({ partnerLink }) => !partnerLink);
  await goTo(page, "/en/fleet/fleet?tab=crm");
  await page.getByRole("row", { name: account?.displayName }).first().press("Enter");
  const partner = page.getByRole("region", { name: "On Trovela" });
  // The fault is used up by one call: the first press on Invite fails, and the second one, without
  // a reload, succeeds.
  platform.faults.add({ path: "/crm.v1.CrmService/CreateAccountPartnerInvite", times: 1, status: 503 });
  await partner.getByRole("button", { name: "Invite" }).press("Enter");
  await page.getByText("Could not create the invitation link. Try again.").waitFor();
  await partner.getByRole("button", { name: "Invite" }).press("Enter");
  await partner.getByText(/^Invited · link valid until/).waitFor();
  await partner.getByRole("button", { name: "Copy link" }).press("Enter");
  await partner.getByRole("button", { name: "Copied" }).waitFor();
  await partner.getByRole("button", { name: "Withdraw" }).press("Enter");
  await page.getByText("Invitation withdrawn").waitFor();
  // Whoever has just taken up his invitation stays connected.
  await partner.getByRole("button", { name: "Invite", disabled: false }).press("Enter");
  // The invitation's token is taken from the email link. Its text is percent-encoded, so it is
  // decoded first: partner-invite%2Fab-1 becomes partner-invite/ab-1, which yields ab-1.
  const mail = await partner.getByRole("link", { name: "Email" }).getAttribute("href");
  const token = /partner-invite\/([\w-]+)/.exec(decodeURIComponent(mail ?? ""))?.[1] ?? "";
  const invited = createClient(CrmService, await transportFor(platform, "holger.lahn@trovela.example"));
  await invited.acceptAccountPartnerInvite({ organizationId: "org-lahn", token });
  // The partner has accepted through the API, and the page still offers Withdraw. That press must
  // not undo the connection; the page shows Disconnect instead and moves the focus there.
  await partner.getByRole("button", { name: "Withdraw" }).press("Enter");
  await expectFocus(partner.getByRole("button", { name: "Disconnect" }));
  await page.keyboard.press("Escape");

  // A delivery note is found and tied to the order.
  const order = store.orders.list("org-rheinland").find(({ stops }) => stops.length === 0);
  await goTo(page, `/en/fleet/orders?orderId=${order?.id}`);
  await page.getByRole("button", { name: "Link delivery note" }).press("Enter");
  const dialog = page.getByRole("dialog", { name: "Link delivery note" });
  await dialog.getByLabel("Sender GLN").fill("4012345000009");
  const number = dialog.getByLabel("Delivery note number");
  await number.fill("77");
  await number.press("Enter");
  // A search without a result leaves the dialog open, so another number can be tried with the same
  // sender.
  await dialog.getByText("No matching delivery notes.").waitFor();
  await number.fill("LS-1001");
  await number.press("Enter");
  await dialog.getByRole("button", { name: /^LS-1001/ }).press("Enter");
  const notes = page.getByRole("region", { name: "Cloud4Log" });
  await notes.getByText("Stops 1 → 2 · Archiving PDF · Production").waitFor();
  // The archive's progress hangs on the platform's clock: 5 seconds later a refresh shows the PDF
  // as ready, without any real waiting.
  platform.clock.advance(5000);
  await notes.getByRole("button", { name: "Refresh list" }).press("Enter");
  await notes.getByText("Stops 1 → 2 · PDF ready · Production").waitFor();

  // Without approved senders nobody could write.
  await goTo(page, "/en/fleet/fleet?tab=email-intake");
  const toggle = page.getByRole("switch", { name: "Take orders by email" });
  // The switch is turned off and the senders are emptied and saved first, so that turning it on
  // again can be refused.
  await toggle.press("Space");
  await page.getByText("Orders by email are off").waitFor();
  await page.getByRole("button", { name: /^Remove @/ }).press("Enter");
  await page.getByRole("button", { name: "Save senders" }).press("Enter");
  await page.getByText("Senders saved").waitFor();
  await toggle.press("Space");
  await page.getByText(/^Add an approved sender first/).waitFor();
  const senders = page.getByRole("textbox", { name: "Approved senders" });
  // Three entries in one go, parted by a semicolon and a space: an address, a whole domain and a
  // word that is neither. The first two are kept, the address in lower case, and the last brings
  // the message.
  await senders.fill("Auftrag@Kunde.DE; @handel.example nobody");
  await senders.press("Enter");
  await page.getByText(/^Some entries are neither/).waitFor();
  await senders.fill("");
  await page.getByRole("button", { name: "Save senders" }).press("Enter");
  await expect
    .poll(() => store.bookingPages.list("org-rheinland")[0]?.orderEmailIntakeSenderAccess?.approvedSenders)
    .toEqual(["auftrag@kunde.de", "@handel.example"]);
  // The switch can be locked for a moment around the save, and a press would then have no effect.
  await expect.poll(() => toggle.isEnabled()).toBe(true);
  await toggle.press("Space");
  await page.getByText("Orders by email are on").waitFor();
});
