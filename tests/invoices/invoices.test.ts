/*
 * Drives the fleet's invoice pages in a browser, in German, and compares what the page shows with
 * what the platform's store holds. The tests share one dashboard and one store, so they build on
 * each other: the second starts in the drawer the first leaves open and credits the invoice issued
 * there. Growth is measured against a count taken at the start of a test, never against a fixed
 * number. Faults added to the platform make a single call slow or lose its answer.
 */
import { describe, expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { FleetInvoiceReminderBlock, FleetInvoiceState } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { computeInvoiceTotals } from "#sdk/invoicing";
import { expectFocus, goTo, sharedDashboard } from "../support";

const fleet = "org-rheinland";
const SERVICE = "/payments.v1.FleetInvoiceService";

describe("a fleet's invoices", () => {
  const dashboard = sharedDashboard({
    signedInAs: "sabine.kessler@trovela.example",
    language: "de-DE",
    path: "/de/fleet/invoices",
  });
  // Reads the store anew at each call, so a length kept from an earlier call can be compared with
  // a later one.
  const invoices = () => dashboard().platform.store.fleetInvoices.list(fleet);
  const button = (name: string | RegExp) => dashboard().page.getByRole("button", { name });
  // With one dialog open, drawer() and top() are the same element. They differ once another dialog
  // comes after the drawer in the document.
  const drawer = () => dashboard().page.locator("[role=dialog]").first();
  const top = () => dashboard().page.locator("[role=dialog]").last();

  it("bills last week's orders, to the cent and only once", async () => {
    const { page, platform } = dashboard();
    const count = invoices().length;
    await goTo(page, "/de/fleet/invoices/orders");
    const boxes = drawer().getByRole("checkbox");
    await boxes.first().press("Space");
    await drawer()
      .getByText(/^Rechnungsbetrag/)
      .waitFor();
    await button("Rechnung aus 1 Auftrag anlegen").press("Enter");
    await drawer().getByText("Rechnungsentwurf").waitFor();
    // Relies on the store listing the newest invoice last, as the later uses of at(-1) do.
    const draft = invoices().at(-1);

    await button("Position hinzufügen").press("Enter");
    await page.getByLabel("Beschreibung, Position 2").fill("Wartezeit");
    await page.getByLabel("Menge, Position 2").fill("1,5");
    await page.getByLabel("Einzelpreis, Position 2").fill("48,33");
    // The line just typed, in the units the totals are computed in: "48,33" is 4833 cents and 1900
    // basis points are 19 % tax. 1.5 times 4833 is 7249.5 cents, so the net amount falls on half a
    // cent and the rounding of the page is put to the test as well.
    const waiting = {
      quantity: "1.5",
      unitNetCents: 4833n,
      taxRateBps: 1900,
      vatCategoryCode: "S",
      vatExemptionReason: "",
    };
    const { gross } = computeInvoiceTotals([...(draft?.draft?.lines ?? []), waiting]);
    // The total is a bigint, and dividing that by the number 100 would throw, so it is converted
    // first: 8627n becomes 86.27 and is written as "86,27 €".
    const shown = new Intl.NumberFormat("de", { style: "currency", currency: "EUR" }).format(Number(gross) / 100);
    await drawer().getByText(shown, { exact: true }).waitFor();

    await button("PDF-Vorschau").press("Enter");
    await top().locator("canvas").first().waitFor();
    await page.keyboard.press("Escape");

    // The call is carried out and only its answer is lost, once. The count below must still have
    // grown by exactly one.
    platform.faults.add({ path: `${SERVICE}/IssueFleetInvoice`, times: 1, drop: "after" });
    // The button that asks and the one that confirms have the same name: this press brings up the
    // question, the next one answers it.
    await button("Rechnung stellen").press("Enter");
    await top().getByText(shown).waitFor();
    await button("Rechnung stellen").press("Enter");
    await expect.poll(() => invoices().at(-1)?.state).toBe(FleetInvoiceState.ISSUED);
    await drawer()
      .getByText(/^Rechnung RE-/)
      .waitFor();
    expect(invoices()).toHaveLength(count + 1);
    expect(invoices().at(-1)).toMatchObject({ grossTotalCents: gross, version: 3n });
  });

  it("takes a payment and credits the invoice", async () => {
    const { page } = dashboard();
    // Both values are kept before crediting, because afterwards the last invoice in the list is
    // the credit note.
    const { id = "", grossTotalCents = 0n } = invoices().at(-1) ?? {};
    await button("Zahlung erfassen").press("Enter");
    await top().getByRole("textbox", { name: "Betrag" }).fill("10");
    await top().getByLabel("Referenz").fill("Überweisung 4711");
    await page.keyboard.press("Enter");
    // The "10" typed above is in euros, the store counts cents: 1000n.
    await expect.poll(() => dashboard().platform.store.fleetInvoices.get(id)?.paidCents).toBe(1000n);
    await drawer().getByText("Teilweise bezahlt").waitFor();

    await button("Gutschreiben").press("Enter");
    await top().getByLabel("Grund").fill("Falscher Empfänger");
    await page.keyboard.press("Enter");
    await drawer()
      .getByText(/^Gutschrift RE-/)
      .waitFor();
    // Crediting adds an invoice of its own with the negated total, and the credited one stays in
    // the store under its old id.
    expect(invoices().at(-1)).toMatchObject({ creditedInvoiceId: id, grossTotalCents: -grossTotalCents });
    expect(dashboard().platform.store.fleetInvoices.get(id)?.state).toBe(FleetInvoiceState.CREDITED);
  });

  it("reminds a customer who pays late", async () => {
    await goTo(dashboard().page, "/de/fleet/invoices");
    await dashboard().page.getByRole("button", { name: "Status: alle" }).press("Enter");
    // The invoice that was open before is still closing, and must not take the focus back.
    await drawer().waitFor({ state: "detached" });
    // A menu that is merely open is not enough. The key press that follows needs the focus to be
    // inside it.
    await expect.poll(() => dashboard().page.locator("[role=menu]:focus-within").count()).toBe(1);
    await dashboard().page.getByRole("menuitemradio", { name: "Überfällig" }).press("Enter");
    await expect.poll(() => dashboard().page.locator("tbody").getByText("Überfällig").count()).toBeGreaterThan(0);
    // The object found here is polled again below without another look into the store, so the
    // store has to change it in place.
    const late = invoices().find(({ reminderBlock }) => reminderBlock === FleetInvoiceReminderBlock.NONE);
    // The level is copied now, since the object itself changes. From level 0, for example, the
    // poll waits for 1.
    const level = late?.reminderLevel ?? 0;
    await dashboard()
      .page.getByRole("row", { name: `Rechnung öffnen ${late?.documentNumber}` })
      .press("Enter");
    await button("Mahnen").press("Enter");
    await top()
      .getByText(late?.draft?.customer?.email ?? "")
      .waitFor();
    await top()
      .getByRole("button", { name: /senden$/ })
      .press("Enter");
    await expect.poll(() => late?.reminderLevel).toBe(level + 1);
    await drawer()
      .getByText(/Die letzte Mahnung ist noch frisch/)
      .waitFor();
  });

  it("finds an old order on top and chosen, as its drawer has asked for it", async () => {
    const { page, platform } = dashboard();
    // Orders on any invoice count as billed, drafts included.
    const billed = new Set(invoices().flatMap(({ orderIds }) => orderIds));
    // Oldest change first. The seconds are bigints but a comparator must return a number: 100n
    // against 250n gives -150, which puts the first one ahead.
    const [oldest] = platform.store.orders
      .list(fleet)
      .filter(({ id, status }) => status === OrderStatus.COMPLETED && !billed.has(id))
      .sort((one, other) => Number((one.updatedAt?.seconds ?? 0n) - (other.updatedAt?.seconds ?? 0n)));
    await goTo(page, `/de/fleet/invoices/orders?order=${oldest?.id}`);
    await button("Rechnung aus 1 Auftrag anlegen").waitFor();
    // Row 0 is the header, so this is the topmost order.
    const row = drawer().getByRole("row").nth(1);
    expect(await row.getByRole("checkbox").isChecked()).toBe(true);
    expect(await row.getByRole("link").getAttribute("href")).toContain(oldest?.id);
  });

  it("leads on from an imported file to its drafts, though the answer is lost", async () => {
    const { page, platform } = dashboard();
    const count = invoices().length;
    await goTo(page, "/de/fleet/invoices/import");
    // Two references, A and B, make the two drafts that the button announces.
    const lines = [
      "Referenz;Beschreibung;Einzelpreis;Leistungsdatum",
      "A;Fahrt;100;2026-01-05",
      "B;Fahrt;80;2026-01-06",
    ];
    const file = { name: "januar.csv", mimeType: "text/csv", buffer: Buffer.from(lines.join("\n")) };
    await drawer().locator("input[type=file]").setInputFiles(file);
    await drawer().getByRole("combobox").click();
    await page.getByRole("option").first().click();

    // As with issuing, the import takes place although its answer is lost: two drafts have to come
    // of it, not none and not four.
    platform.faults.add({ path: `${SERVICE}/ImportFleetInvoices`, times: 1, drop: "after" });
    await button("2 Entwürfe anlegen").click();
    await expect.poll(() => new URL(page.url()).pathname).toBe("/de/fleet/invoices");
    expect(invoices()).toHaveLength(count + 2);
  });

  it("takes nobody back to a draft who has gone elsewhere while it was saved", async () => {
    const { page, platform } = dashboard();
    const path = () => new URL(page.url()).pathname;
    const count = invoices().length;
    await goTo(page, "/de/fleet/invoices/new");
    await page.getByLabel("Beschreibung, Position 1").fill("Umzug");
    // The delay leaves a second in which to go elsewhere while the save is still running.
    platform.faults.add({ path: `${SERVICE}/SaveFleetInvoiceDraft`, times: 1, delayMs: 1_000 });
    await button("Entwurf speichern").click();
    // A dispatched event skips the checks of a real click, such as whether something covers the
    // link.
    await page.locator("a[href$='/fleet/orders']").first().dispatchEvent("click");
    expect(path()).toBe("/de/fleet/invoices/new");
    await page.getByText("Entwurf gespeichert").waitFor();
    await page.getByRole("heading", { name: "Aufträge" }).first().waitFor();
    // The end of the save must not replace the page chosen in the meantime, yet the draft is
    // stored all the same.
    expect(path()).toBe("/de/fleet/orders");
    expect(invoices()).toHaveLength(count + 1);
  });

  it("leads to what a new invoice lacks before it asks whether to issue it", async () => {
    const { page } = dashboard();
    await goTo(page, "/de/fleet/invoices/new");
    const customer = drawer().getByRole("combobox", { name: "Kunde" });
    const quantity = page.getByLabel("Menge, Position 1");
    await page.getByLabel("Beschreibung, Position 1").fill("Umzug");
    // The form now has two faults, no customer and a quantity that is no number. Each attempt to
    // issue leads to the first one left.
    await quantity.fill("zwei");
    await button("Rechnung stellen").press("Enter");
    await expectFocus(customer);

    await customer.press("ArrowDown");
    await page.getByRole("option").first().click();
    await button("Rechnung stellen").press("Enter");
    await expectFocus(quantity);
    await drawer().getByText("Gib eine Zahl ein.").waitFor();
    // The question whether to issue never came up, as the quantity is still wrong.
    expect(await page.getByRole("alertdialog").count()).toBe(0);
  });
});
