/*
 * Drives a bench page of interface parts in a real browser and checks focus, stacking, toasts,
 * phone numbers, accessibility and layout. A test opens the bench with the parts, locale or width
 * it needs and works on the page it gets back; some also collect complaints and expect none at the
 * end. The popups table feeds both the keyboard test and the accessibility test, with trigger
 * turning an entry's name into its button. Popups sharing a role are found by that role alone, so
 * one has to be gone before the next opens.
 */
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { expectFocus } from "../support";
import { accessibilityFaults, sharedBench } from "./bench-browser";

const openBench = sharedBench();

/**
 * The name has to match exactly: a loose match for "Dialog" would also find "Alert dialog", and
 * "Popover" would find "Info popover".
 */
const trigger = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

/**
 * The name is the label of the button that opens the popup, the role is what the open popup
 * carries.
 */
const popups = [
  { name: "Dialog", role: "dialog" },
  { name: "Alert dialog", role: "alertdialog" },
  { name: "Drawer", role: "dialog" },
  { name: "Details, ready", role: "dialog" },
  { name: "Details, error", role: "dialog" },
  { name: "Bottom sheet", role: "dialog" },
  { name: "Menu", role: "menu" },
  { name: "Popover", role: "dialog" },
  { name: "Info popover", role: "dialog" },
  { name: "Price breakdown", role: "dialog" },
] as const;

it("opens, closes and gives back the focus by keyboard alone", async () => {
  const { page, complaints } = await openBench({ parts: ["overlays"] });
  for (const { name, role } of popups) {
    const button = trigger(page, name);
    await button.focus();
    await page.keyboard.press("Enter");
    const popup = page.getByRole(role);
    await popup.waitFor();
    // The focus may arrive after the popup is visible, hence the poll. An element contains itself,
    // so focus on the popup's own box counts too.
    await expect
      .poll(() => popup.evaluate((element) => element.contains(document.activeElement)), { message: name })
      .toBe(true);
    await page.keyboard.press("Escape");
    // A popup that is still closing would be matched together with the next one of the same role.
    await popup.waitFor({ state: "detached" });
    await expectFocus(button);
  }
  expect(complaints).toEqual([]);
});

it("gives a field the focus back that it lost while it was switched off", async () => {
  const { page } = await openBench({ parts: ["text-fields"] });
  const field = page.getByRole("textbox").first();
  const switchField = (isOff: boolean) =>
    field.evaluate((input, disabled) => {
      (input as HTMLInputElement).disabled = disabled;
    }, isOff);
  await field.focus();
  await switchField(true);
  // The browser drops the focus to the body some time after the field is disabled. Enabling it
  // before that would let the test pass although nothing had been given back.
  await expect.poll(() => page.evaluate(() => document.activeElement === document.body)).toBe(true);
  await switchField(false);
  await expectFocus(field);
});

it("closes a dialog above a drawer first", async () => {
  const { page } = await openBench({ parts: ["overlays"] });
  await trigger(page, "Drawer").press("Enter");
  // Looked up inside the drawer, because the page behind it has a button of the same name. The
  // role "dialog" doesn't match an alertdialog, so this still means the drawer once the question
  // is open.
  const question = page.getByRole("dialog").getByRole("button", { name: "Alert dialog" });
  await question.press("Enter");
  await page.getByRole("alertdialog").waitFor();

  await page.keyboard.press("Escape");
  await page.getByRole("alertdialog").waitFor({ state: "detached" });
  // One Escape may close the upper popup alone, so the drawer is checked as soon as the alert
  // dialog is gone.
  expect(await page.getByRole("dialog").isVisible()).toBe(true);
  await expectFocus(question);

  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
});

it("keeps the page closed while an update is required", async () => {
  const { page } = await openBench({ parts: ["overlays"] });
  await trigger(page, "Update, required").press("Enter");
  const dialog = page.getByRole("alertdialog", { name: "Update required" });
  await dialog.waitFor();
  await page.keyboard.press("Escape");
  await page.mouse.click(5, 5);
  // There is no event to wait for when nothing is to happen, so a fixed pause gives an unwanted
  // closing the time to show.
  await page.waitForTimeout(300);
  expect(await dialog.isVisible()).toBe(true);
});

it("stacks four toasts above an open dialog and spreads them under the pointer", async () => {
  const { page } = await openBench({ parts: ["overlays"] });
  await trigger(page, "Dialog").press("Enter");
  const raise = page.getByRole("dialog").getByRole("button", { name: "Toast" });
  for (let count = 0; count < 4; count++) await raise.press("Enter");

  // Of the four toasts three stay in view; the one over the limit is marked data-limited and is
  // left out here.
  const visible = page.locator(".toast:not([data-limited])");
  await expect.poll(() => visible.count()).toBe(3);
  const boxes = () =>
    visible.evaluateAll((toasts) =>
      toasts.map((toast) => toast.getBoundingClientRect()).map(({ top, width, height }) => ({ top, width, height })),
    );
  const [front, second, third] = await boxes();
  if (!front || !second || !third) throw new Error("Three toasts should be visible");
  // Each step back makes a toast 5% narrower and sets it 8 px higher: widths of 1, 0.95 and 0.9,
  // and tops 0, 8 and 16 px above the front one's.
  expect(second.width / front.width).toBeCloseTo(0.95);
  expect(third.width / front.width).toBeCloseTo(0.9);
  expect(front.top - second.top).toBeCloseTo(8);
  expect(front.top - third.top).toBeCloseTo(16);

  expect(
    await visible
      .nth(1)
      .locator(".toast-content")
      .evaluate((edge) => getComputedStyle(edge).opacity),
  ).toBe("1");

  const frontToast = visible.first();
  await frontToast.hover();
  // Measured against the front toast as it was before the hover. Spread out, the toasts lie one
  // height plus 8 px apart: a front toast 60 px high gives 0, 68 and 136.
  await expect
    .poll(async () => (await boxes()).map(({ top }) => Math.round(front.top - top)))
    .toEqual([0, Math.round(front.height + 8), Math.round(2 * (front.height + 8))]);

  // Reaching for a toast is no click beside the dialog.
  await frontToast.getByRole("button", { name: "Close" }).click();
  await page.waitForTimeout(300);
  expect(await page.getByRole("dialog", { name: "Company" }).isVisible()).toBe(true);
});

it("forms an international number from what is typed and the chosen country", async () => {
  const { page } = await openBench({ locale: "de", parts: ["text-fields"] });
  const field = page.getByLabel("Mobilnummer").first();
  const international = page.getByRole("status").filter({ hasText: /^\+/ }).first();
  await field.click();
  // The country picker has to be there before the first key is typed.
  await page.locator(".phone-field .iti__selected-country").first().waitFor();
  await field.pressSequentially("01712345678");
  // The leading 0 gives way to the country's code: 01712345678 becomes +49 1712345678, and with
  // Austria chosen below +43 1712345678.
  await expect.poll(() => international.textContent()).toBe("+491712345678");

  // Shift+Tab goes back from the field to the country button, and Enter opens its list.
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Enter");
  await page.getByPlaceholder("Suchen").first().pressSequentially("Österreich");
  // Enter takes the highlighted entry, so the search must have reached Österreich first.
  await page.locator(".iti__highlight", { hasText: "Österreich" }).waitFor();
  await page.keyboard.press("Enter");
  await expect.poll(() => international.textContent()).toBe("+431712345678");
});

/**
 * Colors that are fixed for the labelled fields although they miss a contrast of 4.5:1:
 * helper and error texts, label hints, resting and invalid floating labels, placeholders. So do a menu's shortcuts.
 */
const fixedColors = [
  ".standard-input-helper",
  ".standard-input-hint",
  ".floating-input-description",
  ".floating-input > label",
  ".phone-field > label",
  ".phone-input-message",
  "[data-slot=dropdown-menu-shortcut]",
].join(",");

it.each(["en", "de", "ar"])("has no accessibility faults in %s, each popup open once", async (locale) => {
  const { page, complaints } = await openBench({ locale });
  // The page is scanned once with its popups closed; the scans in the loop are confined to the
  // popup that is open.
  expect(await accessibilityFaults(page, "html", fixedColors)).toEqual([]);
  for (const { name, role } of popups) {
    await trigger(page, name).press("Enter");
    await page.getByRole(role).waitFor();
    expect(await accessibilityFaults(page, `[role=${role}]`, fixedColors), name).toEqual([]);
    await page.keyboard.press("Escape");
    await page.getByRole(role).waitFor({ state: "detached" });
  }
  for (const variant of ["success", "error", "warning", "info"])
    await trigger(page, `Toast, ${variant}`).press("Enter");
  // The hover spreads the stack, so that the toasts are scanned side by side and not on top of
  // each other.
  await page.locator(".toast").first().hover();
  expect(await accessibilityFaults(page, ".toast-viewport", fixedColors), "toasts").toEqual([]);
  expect(complaints).toEqual([]);
});

it.each([
  { locale: "en", width: 1440 },
  { locale: "en", width: 390 },
  { locale: "de", width: 1440 },
  { locale: "de", width: 390 },
])("cuts nothing off in $locale at $width px", async (view) => {
  const { page } = await openBench(view);
  // Reports what ends more than 1 px beyond the right edge, which leaves room for fractions: at
  // 390 px an end at 390.6 passes and one at 392 doesn't. What lies in a scrolling box is exempt,
  // as it can be reached. The first 160 characters of markup tell which element it was.
  const cutOff = await page.evaluate(() =>
    [...document.querySelectorAll("main *")]
      .filter(
        (element) =>
          element.getBoundingClientRect().right > innerWidth + 1 &&
          !element.closest(".overflow-auto, .overflow-x-auto"),
      )
      .map((element) => element.outerHTML.slice(0, 160)),
  );
  expect(cutOff).toEqual([]);
});

it("shows records as cards in a small window, each value with its column's name and each button in sight", async () => {
  const { page } = await openBench({ width: 390, parts: ["orders"] });
  const table = page.locator(".record-table").first();
  const card = table.getByRole("row", { name: "#E20B77" });
  await expect.poll(() => card.getByRole("cell").allInnerTexts()).toContain("12:05");
  // The cell's text above is the bare value; the column's name comes in with the accessible name.
  expect(await card.getByRole("cell", { name: "Pickup 12:05" }).count()).toBe(1);
  const button = await card.getByRole("button").boundingBox();
  // A button without a box yields null, which fails here too, since toBeLessThan takes numbers
  // only.
  expect(button && button.x + button.width).toBeLessThan(390);
  expect(await accessibilityFaults(page, ".record-table", fixedColors)).toEqual([]);
});
