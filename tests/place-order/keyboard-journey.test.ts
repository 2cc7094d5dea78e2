/*
 * Places a whole order by keyboard in two languages and for two kinds of customer, and counts the
 * keys. The Keyboard class moves by pressing a key until the focused element has the wanted name,
 * or waits without pressing where the page should move the focus itself. A journey supplies the
 * labels and the last step before sending, so one test body serves them all. The payment
 * configuration is held back by a promise that the last step or the test releases. A second,
 * shorter test checks that Tab leads out of the fleet's form and back into it.
 */
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { openDashboard } from "../support";
import { newOrders } from "./new-orders";

/** What a screen reader says of the element that has the focus. */
const focusedName = (page: Page) =>
  page.evaluate(() => {
    const element = document.activeElement as HTMLInputElement | null;
    const labelledBy = document.getElementById(element?.getAttribute("aria-labelledby") ?? "");
    const label = (labelledBy ?? element?.labels?.[0])?.textContent;
    // An aria-label wins, then the labelling element, then the element's own text. White space is
    // collapsed so that the anchored patterns match.
    return (element?.ariaLabel || label || element?.textContent || "").replace(/\s+/g, " ").trim();
  });

/** Somebody without a mouse. Counts the keys that it takes. */
class Keyboard {
  keys = 0;
  constructor(private readonly page: Page) {}

  async press(key: string): Promise<void> {
    this.keys += 1;
    await this.page.keyboard.press(key);
  }
  async type(text: string): Promise<void> {
    // Typing counts one key per character, so "4711" adds four.
    this.keys += text.length;
    await this.page.keyboard.type(text);
  }
  tabTo = (name: RegExp) => this.pressUntil("Tab", name);
  /** Goes on with a key until the wanted element has the focus. */
  async pressUntil(key: string, name: RegExp): Promise<void> {
    const passed: string[] = [];
    // The name is checked before the key is pressed, so an element that already has the focus
    // costs nothing. The search gives up at the 61st unwanted name, after 60 presses, and reports
    // what it passed.
    for (;;) {
      const focused = await focusedName(this.page);
      if (name.test(focused)) return;
      passed.push(focused);
      if (passed.length > 60) throw new Error(`No ${name} among ${passed.join(" | ")}`);
      await this.press(key);
    }
  }
  /** Waits until the page itself has moved the focus there. */
  async arriveAt(name: RegExp): Promise<void> {
    // Presses nothing, so it succeeds only if the page moves the focus by itself.
    await expect.poll(() => focusedName(this.page)).toMatch(name);
  }
}

/**
 * "noDay" is a date that does not exist, the 31st of April, written as the language writes dates.
 */
const english = {
  pickup: /^Pickup address/,
  delivery: /^Delivery/,
  time: /^Pickup: Choose a time/,
  date: /^Date/,
  noDay: "4/31",
  vehicle: /^Choose vehicle/,
  go: /^Continue/,
  place: /^Place order for/,
};

/** What is asked before the order can be sent. */
type LastStep = (keyboard: Keyboard, page: Page, bringWaysToPay: () => void) => Promise<void>;
/**
 * Leaves the payment callback unused, which is why the journey calls it once more after the last
 * step.
 */
const costCentre =
  (name: RegExp): LastStep =>
  async (keyboard) => {
    await keyboard.tabTo(name);
    await keyboard.type("4711");
  };
const payCash: LastStep = async (keyboard, page, bringWaysToPay) => {
  await keyboard.tabTo(/^(Pay online|Online|Card)/);
  // The provider's ways to pay come below the focus, and leave it where it is.
  bringWaysToPay();
  await page.getByRole("radio", { name: "PayPal" }).waitFor();
  await keyboard.pressUntil("ArrowDown", /^Cash/);
};

const journeys = [
  {
    who: "a business",
    person: "karsten.bergmann",
    home: "/en/business",
    words: english,
    last: costCentre(/^Cost centre/),
  },
  { who: "a private customer", person: "jana.hoffmann", home: "/en", words: english, last: payCash },
  {
    who: "a business in German",
    person: "karsten.bergmann",
    home: "/de/business",
    words: {
      pickup: /^Abholadresse/,
      delivery: /^(Liefer|Zustell)adresse/,
      time: /^Abholung: Zeit wählen/,
      date: /^Datum/,
      noDay: "31.4.",
      vehicle: /^Fahrzeug wählen/,
      go: /^Weiter/,
      place: /^Für .* beauftragen/,
    },
    last: costCentre(/^Kostenstelle/),
  },
];

it.each(journeys)("takes $who from Köln to Leverkusen by keys alone", async ({ person, home, words, last }) => {
  const { page, platform } = await openDashboard({
    signedInAs: `${person}@trovela.example`,
    language: home.slice(1, 3),
    path: home,
  });
  const placed = newOrders(platform);
  // The promise runs its executor at once, so this placeholder has already been replaced when the
  // fault is added.
  let bringWaysToPay = () => {};
  const until = new Promise<void>((resolve) => {
    bringWaysToPay = resolve;
  });
  platform.faults.add({ path: "/payments.v1.PaymentService/GetOrderCheckoutConfiguration", until });
  await page.getByRole("combobox").first().waitFor();
  const keyboard = new Keyboard(page);
  const price = () => page.locator("[data-amount-cents]").getAttribute("data-amount-cents", { timeout: 15_000 });

  await keyboard.tabTo(words.pickup);
  await keyboard.type("Lindenallee 12, Köln");
  await keyboard.press("Enter");
  await keyboard.arriveAt(words.delivery);
  await keyboard.type("Hauptstraße 5, Leverkusen");
  await keyboard.press("Enter");
  await keyboard.arriveAt(/Hauptstraße 5/);

  await keyboard.tabTo(words.time);
  await keyboard.press("Enter");
  await keyboard.tabTo(words.date);
  await keyboard.type(words.noDay);
  await keyboard.press("Enter");
  // The impossible day must be marked as invalid and not accepted. Escape then closes the choice
  // and has to return the focus to the button that opened it.
  expect(await page.getByLabel(words.date).getAttribute("aria-invalid")).toBe("true");
  await keyboard.press("Escape");
  await keyboard.arriveAt(words.time);

  await keyboard.tabTo(words.vehicle);
  await keyboard.press("Enter");
  await keyboard.arriveAt(/^Kleintransporter|^Small van/);
  await keyboard.press("Enter");
  const smallVan = await price();
  await keyboard.tabTo(/^Transporter lang\d|^Van, long\d/);
  await keyboard.press("Enter");
  // Waits for a price other than the small van's, so that the form does not go on with the old
  // amount.
  await expect.poll(price).not.toBe(smallVan);
  await keyboard.tabTo(words.go);
  await keyboard.press("Enter");

  const place = page.getByRole("button", { name: words.place });
  await place.waitFor();
  const openedAt = Date.now();
  await last(keyboard, page, bringWaysToPay);
  // Releases the configuration for journeys that have not done so; resolving the promise a second
  // time has no effect.
  bringWaysToPay();
  await keyboard.tabTo(words.place);
  // A press this soon after the form's own button counts as its echo, and the ways to pay must be known.
  await expect.poll(() => Date.now() - openedAt > 400).toBe(true);
  await expect.poll(() => place.getAttribute("aria-disabled")).not.toBe("true");
  await keyboard.press("Enter");
  await page.waitForURL(/\/orders\?orderId=/);

  expect(placed()).toHaveLength(1);
  expect(placed()[0]).toMatchObject({
    vehicleTypeId: "long-van",
    pickup: { address: expect.stringContaining("Lindenallee 12") },
    dropoff: { address: expect.stringContaining("Leverkusen") },
  });
  // The two addresses alone take 20 + 25 = 45 keys, so the limit mostly restrains the way between
  // the fields. A few additional stops in the tab order can break it.
  expect(keyboard.keys).toBeLessThan(170);
});

it("leads the keyboard out of a fleet's order form to the page beside it", async () => {
  const { page } = await openDashboard({
    signedInAs: "tobias.arndt@trovela.example",
    path: "/en/fleet/dispatch?panel=create-order",
  });
  await page.getByRole("button", { name: "Review order" }).focus();
  const keyboard = new Keyboard(page);
  // Both searches press nothing but Tab, so a form that kept the focus to itself would fail the
  // first, and a page that did not lead round to the form again the second.
  await keyboard.tabTo(/^Orders/);
  await keyboard.tabTo(/^Pickup address/);
});
