/*
 * Follows one consignment note through the signatures of sender, carrier and consignee, then
 * checks a delivery note on the verification page. The order of signing matters: each signature
 * brings the note to the state in which the next button or call is used. Sender and consignee sign
 * in the same page through `signByLink`, which reads link and code from the platform's outbox,
 * while the carrier signs by RPC. Two faults are put in on the way, one that refuses a save and
 * one that loses an answer.
 */
import { Code, createClient } from "@connectrpc/connect";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { type Platform, rpcFault, transportFor } from "#platform";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  ConsignmentPartyRole,
  ConsignmentService,
  ConsignmentSignatureDecision,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentService, DocumentType } from "#sdk/gen/documents/v1/documents_pb";
import { OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { goTo, openDashboard, press } from "../support";

const dispatcher = "tobias.arndt@trovela.example";

/**
 * Picks an internal order without stops in the wanted status, and throws when there is none, so
 * that the test ends here and not at some later wait.
 */
const internalOrder = ({ store }: Platform, status: OrderStatus) => {
  const order = store.orders
    .list("org-rheinland")
    .find(
      (entry) => entry.status === status && entry.origin === OrderOrigin.FLEET_INTERNAL && entry.stops.length === 0,
    );
  if (!order) throw new Error("no order");
  return order;
};

/** Opens the link that went to somebody's phone, and signs with the code that follows it, though its answer is lost. */
async function signByLink(page: Page, { outbox, faults }: Platform, name: string): Promise<void> {
  // The newest link counts: when the consignee signs, the sender's older message may still be in
  // the outbox.
  const link = new URL(outbox.findLast(({ text }) => text.includes("/cmr/sign#"))?.text ?? "");
  // Just the part after `#` is taken over; the page stays on its own origin and changes its route.
  await goTo(page, `/en/cmr/sign${link.hash}`);
  await page.getByRole("button", { name: "Send code" }).click();
  const code = page.getByLabel("Code from the text message");
  await code.waitFor();
  // Set before the code is filled in, because filling it in is enough to send it: the alert below
  // comes without a press.
  faults.add({ path: "/documents.v1.ConsignmentLinkService/VerifyConsignmentPhone", times: 1, drop: "after" });
  // The code is the first six characters of the latest message.
  await code.fill(outbox.at(-1)?.text.slice(0, 6) ?? "");
  await page.getByRole("alert").waitFor();
  // Sends the same code again. The first try reached the platform, so a code that is already used
  // up there must still lead on.
  await page.getByRole("button", { name: "Confirm" }).click();
  await page.getByRole("button", { name: "Sign", exact: true }).press("Enter");
  // Signing without a name is refused first, and the form stays open for the name.
  await page.getByText("Required").waitFor();
  await page.getByLabel("Your full name").fill(name);
  await page.getByRole("button", { name: "Sign", exact: true }).click();
  await page.getByText("You have signed the consignment note.").waitFor();
}

it("takes a consignment note from the dispatcher to sender, driver and recipient, and proves papers to anybody", async () => {
  const { page, platform } = await openDashboard({ signedInAs: dispatcher });
  const order = internalOrder(platform, OrderStatus.ACCEPTED);
  const drawer = page.getByRole("region", { name: "Consignment notes" });
  const openOrder = () => goTo(page, `/en/fleet/orders?orderId=${order.id}`);
  // Reads the store at each call, so it gives the revision and state of that moment.
  const note = () => platform.store.consignments.list(order.id)[0];

  await openOrder();
  await press(drawer, "Create consignment note");
  const editor = page.getByRole("dialog", { name: "Edit consignment note" });
  await editor.getByRole("button", { name: "Save" }).press("Enter");
  await editor.waitFor({ state: "hidden" });
  await press(drawer, "Issue");
  // The two entries are the payer of the freight and the checkbox, both filled in next. The
  // refused issue has opened the editor again.
  await editor.getByText("2 entries are missing").waitFor();
  await editor.getByLabel("Freight paid by").fill("Sender");
  await editor.getByRole("checkbox").press("Space");
  const save = "/documents.v1.ConsignmentService/SaveConsignment";
  // One save fails: the alert shows with the editor still open, and the second press saves what
  // was entered.
  platform.faults.add({ ...rpcFault(save, Code.Unavailable), times: 1 });
  await editor.getByRole("button", { name: "Save" }).press("Enter");
  await editor.getByRole("alert").waitFor();
  await editor.getByRole("button", { name: "Save" }).press("Enter");
  await editor.waitFor({ state: "hidden" });
  await press(drawer, "Issue");
  await drawer.getByText("Sender has to sign").waitFor();
  await press(drawer, "Send to sender");
  await page.getByText("Link sent by text message").waitFor();

  await signByLink(page, platform, "Anke Ahlers");
  const driver = createClient(ConsignmentService, await transportFor(platform, dispatcher));
  // The acceptance names the revision by id and hash, both read after the sender has signed.
  await driver.acceptConsignmentAsParticipant({
    consignmentId: note()?.id,
    revisionId: note()?.currentRevision?.id,
    revisionSha256: note()?.currentRevision?.sha256,
    role: ConsignmentPartyRole.CARRIER,
    decision: ConsignmentSignatureDecision.ACCEPT,
    signerName: "Jonas Krüger",
    authorizedToRepresentParty: true,
  });
  // Signing has led the page away from the order, so it is opened again before the drawer is used.
  await openOrder();
  await drawer.getByText("In transit").waitFor();
  await press(drawer, "Send to consignee");
  await page.getByText("Link sent by text message").waitFor();
  await signByLink(page, platform, "Bernd Böttcher");
  expect(note()?.state).toBe(ConsignmentStatus.DELIVERED);

  const documents = createClient(DocumentService, await transportFor(platform, dispatcher));
  const delivered = internalOrder(platform, OrderStatus.COMPLETED);
  // The download has to come first, as the key sought below is read from what the platform has
  // archived.
  await documents.createDocumentDownload({ documentId: `${delivered.id}:${DocumentType.DELIVERY_NOTE}` });
  // The second part of the name is the key: "archived/abc/file" would give "abc".
  const key = [...platform.store.values.keys()].find((name) => name.startsWith("archived/"))?.split("/")[1];
  await goTo(page, `/en/verify#${key}`);
  await page.getByRole("heading", { name: /^Authentic: Delivery note/ }).waitFor();
  await page.locator("#delivery-document-compare").setInputFiles({
    name: "note.pdf",
    mimeType: "application/pdf",
    buffer: Buffer.from("another file"),
  });
  await page.getByText("The file differs from the original.").waitFor();
  // One more character makes a key that belongs to no paper.
  await goTo(page, `/en/verify#${key}x`);
  await page.getByText("Unknown code").waitFor();
}, 240_000);
