/*
 * Tries the bench's fields, pop-ups, chips, table and cancellation flow with keys and clicks, in
 * several languages. Each test opens a fresh page with the parts it needs, so none depends on
 * another. Many fields are found by their place within a section, so adding or moving one on the
 * bench can make a test reach for the wrong field. Where nothing is supposed to happen, a test
 * waits a fixed time, since an absence cannot be polled.
 */
import type { Locator, Page } from "playwright-core";
import { expect, it } from "vitest";
import { expectFocus } from "../support";
import { accessibilityFaults, sharedBench } from "./bench-browser";

const openBench = sharedBench();

const section = (page: Page, name: string) => page.getByRole("region", { name, exact: true });

/**
 * The fields are functions because each run has a page of its own, on which they must be looked up
 * anew. The role in popup both finds the opened element and limits the accessibility check to it.
 */
const popups: { name: string; field: (page: Page) => Locator; popup: "dialog" | "listbox"; openKey: string }[] = [
  { name: "select", field: (page) => page.locator("#bench-status"), popup: "listbox", openKey: "Enter" },
  {
    name: "country select",
    // Counted from zero, so the fifth combobox of the section.
    field: (page) => section(page, "Select").getByRole("combobox").nth(4),
    popup: "listbox",
    openKey: "ArrowDown",
  },
  {
    name: "combobox",
    field: (page) => section(page, "Search and collect").getByRole("combobox").first(),
    popup: "listbox",
    openKey: "ArrowDown",
  },
  {
    name: "selection drawer",
    field: (page) => section(page, "Search and collect").locator("[aria-haspopup=dialog]").last(),
    popup: "dialog",
    openKey: "Enter",
  },
  {
    name: "calendar",
    field: (page) => section(page, "Day and time").locator("button[aria-haspopup=dialog]").first(),
    popup: "dialog",
    openKey: "Enter",
  },
  {
    name: "calendar with menus",
    field: (page) => section(page, "Day and time").locator("button[aria-haspopup=dialog]").nth(1),
    popup: "dialog",
    openKey: "Enter",
  },
  {
    name: "time list",
    field: (page) => section(page, "Day and time").getByRole("combobox").last(),
    popup: "listbox",
    openKey: "ArrowDown",
  },
  { name: "vehicle details", field: (page) => page.getByTestId("grid-long-info"), popup: "dialog", openKey: "Enter" },
];

/** The names of a vehicle's facts in its details. */
const fixedColors = ".text-trovela-navy\\/55";

it.each(["en", "de", "ar"])("opens and closes every list by keyboard, accessibly, in %s", async (locale) => {
  const { page, complaints } = await openBench({ locale, parts: ["choices", "values", "orders"] });
  // All pop-ups take their turn on the same page. Each must be gone before the next opens, or the
  // lookup by role could match two.
  for (const { name, field, popup, openKey } of popups) {
    await field(page).focus();
    await page.keyboard.press(openKey);
    const opened = page.getByRole(popup);
    await opened.waitFor();
    // The name is the message of the assertion and tells which pop-up failed.
    expect(await accessibilityFaults(page, `[role=${popup}]`, fixedColors), name).toEqual([]);
    await page.keyboard.press("Escape");
    await opened.waitFor({ state: "detached" });
    await expectFocus(field(page));
  }
  expect(complaints).toEqual([]);
});

it("leads from a refused submission to the date that is out of its limits", async () => {
  const { page } = await openBench({ parts: ["values"] });
  const date = page.locator("#bench-march");
  await section(page, "Day and time").locator("[type=submit]").click();
  const calendar = page.getByRole("dialog");
  await calendar.waitFor();
  // The calendar has opened, but the focus is on the field it belongs to.
  await expectFocus(date);

  await calendar.getByRole("button", { name: "Go to the Previous Month" }).click();
  await calendar.getByRole("button", { name: "March 31" }).click();
  await calendar.waitFor({ state: "detached" });
  expect(await date.textContent()).toBe("Mar 31, 2026");
  await expectFocus(date);

  await section(page, "Day and time").locator("[type=submit]").click();
  // Time for the calendar to open by mistake. Checked at once, the count would be 0 in either
  // case.
  await page.waitForTimeout(200);
  expect(await calendar.count()).toBe(0);
});

it("lists a time off the steps at its place, and opens while a new time is typed", async () => {
  const { page } = await openBench({ parts: ["values"] });
  const time = section(page, "Day and time").getByRole("combobox").last();
  const options = page.getByRole("option");
  await time.click();
  await options.first().waitFor();
  const times = await options.allTextContents();
  // 08:10 lies between the half-hour steps and is sorted in among them. Were 08:00 missing,
  // indexOf would give -1, the slice would hold just the last time, and the comparison would fail.
  expect(times.slice(times.indexOf("08:00")).slice(0, 3)).toEqual(["08:00", "08:10", "08:30"]);
  await expect(options.filter({ hasText: "08:10" }).isVisible()).resolves.toBe(true);
  await page.keyboard.press("Escape");

  // Correcting a complete time does not bring up the list, a new one does.
  await time.press("Backspace");
  await page.waitForTimeout(150);
  expect(await options.count()).toBe(0);
  await time.fill("");
  await time.pressSequentially("13");
  // The list is narrowed to what begins with the typed digits.
  await expect.poll(() => options.allTextContents()).toEqual(["13:00", "13:30"]);
  // The arrow moves to the first option, and Enter takes it.
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  expect(await time.inputValue()).toBe("13:00");

  // Without a list, Escape is for the dialog around the field.
  await page.keyboard.press("Escape");
  // Escape has no list to close here, and must not undo the time either.
  expect(await time.inputValue()).toBe("13:00");
});

it("turns a German number into an international one when the field is left", async () => {
  const { page } = await openBench({ locale: "de", parts: ["values"] });
  const phone = page.locator("#bench-contact");
  await expect.poll(() => phone.inputValue()).toBe("0176 12345678");
  await phone.fill("");
  await phone.pressSequentially("0171 2345678");
  await phone.press("Tab");
  // The field keeps the national form while the text below it shows the international one: the
  // leading 0 gives way to +49.
  await expect.poll(() => page.locator("#bench-contact-helper").textContent()).toBe("+491712345678");
  expect(await phone.inputValue()).toBe("0171 2345678");
  // Without its plus, a mobile number is no landline in Leer.
  await phone.fill("");
  await phone.pressSequentially("49 151 23456789");
  await phone.press("Tab");
  await expect.poll(() => page.locator("#bench-contact-helper").textContent()).toBe("+4915123456789");
  // The leading 49 was read as the country code, so the field now shows the number with a 0 in its
  // place.
  expect(await phone.inputValue()).toBe("01512 3456789");
});

// A comma or a dot may set off the decimals in either language. In "1.034,5" the dot groups the
// thousands and one decimal is filled up to two, while in "85.50" it is the decimal sign. Unless a
// case names another value, the second field has to show the same as the first.
it.each([
  { locale: "de", label: "Vereinbarter Preis", typed: "1.034,5", written: "1034,50" },
  { locale: "de", label: "Vereinbarter Preis", typed: "85.50", written: "85,50" },
  { locale: "en", label: "Agreed price", typed: "85,50", written: "85.50" },
  // What is no amount stays to be mended, and counts for none.
  { locale: "en", label: "Agreed price", typed: "85,50,", written: "85,50,", other: "" },
])("writes the amount $typed as $written in $locale", async ({ locale, label, typed, written, other = written }) => {
  const { page } = await openBench({ locale, parts: ["values"] });
  // Two fields carry this label and show the same amount, so the second tells what the first has
  // passed on.
  const [amount, sameAmount] = await section(page, "Phone, number, money").getByLabel(label).all();
  await amount?.fill(typed);
  await amount?.press("Tab");
  expect(await amount?.inputValue()).toBe(written);
  expect(await sameAmount?.inputValue()).toBe(other);
});

it("holds a form back while something in it could not be read, and leads there", async () => {
  const { page } = await openBench({ parts: ["values"] });
  const values = section(page, "Phone, number, money");
  const times = section(page, "Day and time");
  for (const part of [values, times]) {
    // Puts the section's fields into a form whose submission can be seen in the page title. With
    // noValidate the browser's own checks are off, so they cannot be what holds the form back.
    await part.evaluate((element) => {
      const form = document.createElement("form");
      form.noValidate = true;
      form.addEventListener("submit", (event) => {
        event.preventDefault();
        document.title = "sent";
      });
      // Moves the existing elements instead of copying them, so the fields keep their state and
      // listeners.
      form.append(...element.children);
      element.append(form);
    });
  }
  const payload = values.getByLabel("Payload");
  const amount = values.getByLabel("Agreed price").first();
  const arrival = times.getByRole("combobox").first();
  const opening = times.getByRole("combobox").last();
  // Each field gets a text that must hold the form back, then one that lets it go. The form stays
  // the same, so a field has to be mended before the next one's turn.
  const cases: [field: Locator, typed: string, mended: string][] = [
    [payload, "18 t", "18"],
    [amount, "950 EUR", "950"],
    [opening, "8:0", "8:00"],
    // A day without a time is no moment.
    [arrival, "", "08:00"],
  ];
  for (const [field, typed, mended] of cases) {
    for (const text of [typed, mended]) {
      // Resets the title before each attempt, or a "sent" from the previous field would still
      // stand there.
      await page.evaluate(() => {
        document.title = "held";
      });
      await field.fill(text);
      await field.press("Tab");
      // Unlike submit(), requestSubmit() fires the submit event that the listener above waits for.
      await field.evaluate((input: HTMLInputElement) => input.form?.requestSubmit());
      expect(await page.title(), text).toBe(text === mended ? "sent" : "held");
      // A mended text may be rewritten by its field, so only the refused one is compared.
      if (text === mended) continue;
      // Tab had moved the focus on, so being here again means that the refused submission brought
      // it back.
      await expectFocus(field);
      expect(await field.inputValue()).toBe(text);
    }
  }
});

it("collects addresses as chips", async () => {
  const { page } = await openBench({ parts: ["choices"] });
  const addresses = page.getByRole("textbox", { name: "E-mail addresses" });
  // Matches the chips by the names of their remove buttons. The bench starts with two.
  const chips = page.getByRole("button", { name: /^Remove .*(@|buero)/ });
  await addresses.fill("   ");
  await addresses.press("Enter");
  // Spaces alone make no chip.
  expect(await chips.count()).toBe(2);
  await addresses.fill("lager@kranichfeld.example");
  // A semicolon completes an address just as Enter would, and is not left behind in the field.
  await addresses.press(";");
  expect(await chips.count()).toBe(3);
  expect(await addresses.inputValue()).toBe("");
  // In the empty field, Backspace removes a chip: three become two, and the click leaves one.
  await addresses.press("Backspace");
  await chips.first().click();
  expect(await chips.count()).toBe(1);
});

it("opens a table row by click and key, but not from a control inside it", async () => {
  const { page } = await openBench({ parts: ["orders"] });
  const row = section(page, "Data table").getByRole("row").filter({ hasText: "#7F3A21" }).first();
  // The status collects what was done. The click and the space bar each open the order, while
  // Enter on the button inside the row adds its own entry and must not open the row a third time.
  await row.getByText("13:30").click();
  await row.press(" ");
  await row.getByRole("button").press("Enter");
  await expect
    .poll(() => section(page, "Data table").getByRole("status").textContent())
    .toBe("#7F3A21, #7F3A21, Edit order #7F3A21");

  const total = section(page, "Data table").getByRole("button", { name: "Sort by Total: descending" });
  await total.click();
  // Row 0 is the header, so the highest total has to be in row 1.
  expect(await section(page, "Data table").getByRole("row").nth(1).textContent()).toContain("€171.20");
});

it("keeps the customer on the confirmation when cancelling fails", async () => {
  const { page } = await openBench({ parts: ["orders"] });
  const flow = section(page, "Order cancellation");
  await flow.getByRole("button", { name: "Booked by mistake" }).click();
  // The second click comes while the first may still be at work. Waiting for the alert also fails
  // if there are two of them.
  await flow.getByRole("button", { name: "Cancel order" }).dblclick();
  await flow.getByRole("alert").waitFor();
  await flow.getByRole("button", { name: "Back" }).click();
  await flow.getByRole("button", { name: "Other reason" }).click();
  // Going back and choosing another reason clears the failure of the earlier attempt.
  expect(await flow.getByRole("alert").count()).toBe(0);
});
