import { PDFDocument, StandardFonts } from "pdf-lib";
import type { Page } from "playwright-core";
import { afterEach, expect, it } from "vitest";
import { FacilityBookingStatus } from "#sdk/gen/facilities/v1/facilities_pb";
import { OrderDocumentAttachmentKind } from "#sdk/gen/orders/v1/order_pb";
import { type OpenDashboard, openDashboard } from "../support/open-dashboard";

declare const __TSR_ROUTER__: { history: { push(href: string): void } };

let dashboard: OpenDashboard;
afterEach(() => dashboard?.close());

const goTo = (page: Page, href: string) => page.evaluate((target) => __TSR_ROUTER__.history.push(target), href);
const orderIdOf = (page: Page) => new URL(page.url()).searchParams.get("orderId") ?? "";

async function choose(
  page: Page,
  press: () => Promise<void>,
  name: string,
  mimeType: string,
  content: Uint8Array | string,
) {
  const [chooser] = await Promise.all([page.waitForEvent("filechooser"), press()]);
  await chooser.setFiles({ name, mimeType, buffer: Buffer.from(content) });
}

async function transportOrder(): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  const page = pdf.addPage();
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  const lines = ["Dillenburger Straße 71, 51105 Köln", "Bornheimer Straße 180, 53119 Bonn"];
  for (const [index, line] of lines.entries()) page.drawText(line, { y: 700 - index * 20, size: 11, font });
  return pdf.save();
}

it("books an earlier order again, directly with a fleet, or with a time at the own dock", {
  timeout: 120_000,
}, async () => {
  dashboard = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  const { page, platform } = dashboard;
  await goTo(page, "/en/business/orders?status=completed");
  await page.getByRole("link", { name: "Recreate" }).first().click();
  await page.getByRole("button", { name: "Continue", exact: true }).click();
  await page.getByRole("button", { name: /^Choose driver/ }).click();
  await page.getByRole("button", { name: /^Rheinland Transporte GmbH/ }).click();
  const submit = page.getByRole("button", { name: "Book with Rheinland Transporte GmbH" });
  await page.getByText("Billed by Rheinland Transporte GmbH").waitFor();
  await page.waitForTimeout(400);
  await submit.click();
  await page
    .getByText("Enter pickup address")
    .or(page.getByRole("button", { name: /pickup address/i }))
    .first()
    .waitFor();
  expect(platform.store.fleetCustomerLinks.get("link-bergmann-rheinland")?.orderCount).toBe(1);

  // What was begun is only replaced when the user says so.
  const [site, pool] = ["facility-bergmann-1", "facility-bergmann-1-docks"];
  await goTo(page, `/en/business?facilityId=${site}&capacityPoolId=${pool}&facilityDirection=pickup`);
  await page.getByText("Bergmann Küchen, Zentrallager").first().waitFor();
  await goTo(page, "/en/business/orders?status=completed");
  await page.getByRole("link", { name: "Recreate" }).first().click();
  const question = page.getByRole("dialog", { name: "Replace your unfinished booking?" });
  await question.getByRole("button", { name: "Use this route" }).click();
  await page.getByRole("button", { name: "Continue", exact: true }).waitFor();

  await goTo(page, `/en/business?facilityId=${site}&capacityPoolId=${pool}&facilityDirection=pickup`);
  await page.getByRole("button", { name: "Choose a time" }).click();
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Continue", exact: true }).click();
  const slots = page.getByRole("region", { name: "Time slot" });
  await slots
    .getByRole("button")
    .or(slots.getByText(/^Next free day/))
    .first()
    .waitFor();
  expect(
    platform.store.facilityBookings.list(site).every(({ status }) => status !== FacilityBookingStatus.REJECTED),
  ).toBe(true);
});

it("takes a fleet's order from files, with the papers for its driver", { timeout: 120_000 }, async () => {
  dashboard = await openDashboard({ signedInAs: "tobias.arndt@trovela.example" });
  const { page, platform } = dashboard;
  await goTo(page, "/en/fleet/dispatch?panel=create-order");
  const importing = (item: string) => async () => {
    await page.getByRole("button", { name: "Import addresses" }).click();
    await page.getByRole("menuitem", { name: item }).click();
  };
  await choose(page, importing("Addresses from CSV"), "a.csv", "text/csv", "street\nRing 1\nRing 2");
  await page.getByText("The file could not be read. Use the CSV template.").waitFor();
  const list =
    'address,latitude\n"Dillenburger Straße 71, Köln",x\n"Nowhere 1, 99999 Atlantis",\n"Hauptstraße 100, Leverkusen",';
  await choose(page, importing("Addresses from CSV"), "a.csv", "text/csv", list);
  await page.getByText("Dillenburger Straße 71, 51105 Cologne").waitFor();
  // The row that nobody can find is the one that is asked for.
  await page.getByText("Van, long").click();
  await page.getByRole("button", { name: "Review order" }).click();
  await expect
    .poll(() => page.evaluate(() => document.activeElement?.closest("[data-stop-row]")?.textContent))
    .toMatch(/Atlantis|2/);
  await page
    .locator("[data-stop-row]")
    .nth(1)
    .getByRole("button", { name: /remove/i })
    .click();

  await page.getByRole("button", { name: "Add delivery note" }).click();
  const chooseNote = () => page.getByRole("button", { name: /^PDF, JPG or PNG/ }).click();
  await choose(page, chooseNote, "note.txt", "text/plain", "x");
  await page.getByText("Only PDF, JPG and PNG files can be attached.").waitFor();
  await choose(page, chooseNote, "note.pdf", "application/pdf", await transportOrder());
  await page.getByText("1 file / 60").waitFor();
  await page.getByRole("button", { name: "Done", exact: true }).click();
  await page.getByRole("button", { name: "Review order" }).click();
  await page.waitForTimeout(500);
  await page.getByRole("button", { name: /^Create order/ }).click();
  await expect.poll(() => orderIdOf(page)).not.toBe("");
  expect(platform.store.orderAttachments.list(orderIdOf(page))).toMatchObject([
    { fileName: "note.pdf", kind: OrderDocumentAttachmentKind.DELIVERY_NOTE },
  ]);
  expect(platform.store.proofs.get(orderIdOf(page))?.policy?.dropoffSignedDeliveryNoteRequired).toBe(true);

  await goTo(page, "/en/fleet/dispatch?panel=create-order");
  const before = orderIdOf(page);
  platform.clock.advance(0);
  await choose(page, importing("Transport order from PDF"), "order.pdf", "application/pdf", await transportOrder());
  platform.clock.advance(5_000);
  await page.getByText("Order created from the PDF").waitFor();
  await expect.poll(() => orderIdOf(page)).not.toBe(before);
  expect(platform.store.orders.get(orderIdOf(page))?.dropoff?.address).toContain("Bornheimer Straße 180");
});
