import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";

/** The router that the page itself uses. */
declare const __TSR_ROUTER__: { history: { push(href: string): void } };

/** Opens an address of the dashboard as its own links do, without loading the page anew. */
export const goTo = (page: Page, address: string) =>
  page.evaluate((href) => __TSR_ROUTER__.history.push(href), address);

/** Opens an order beside the list of its workspace, and gives what shows it. */
export async function openOrder(page: Page, address: string): Promise<Locator> {
  await goTo(page, address);
  return page.getByRole("dialog").first();
}

/** Waits until the page stands at this path, whatever follows it in the address. */
export const expectPath = (page: Page, path: string) => expect.poll(() => new URL(page.url()).pathname).toBe(path);

/** Presses a button by keyboard. */
export const press = (within: Pick<Page, "getByRole">, name: string | RegExp) =>
  within.getByRole("button", { name, exact: true }).press("Enter");

/** Chooses in a select. */
export async function choose(select: Locator, option: string, by: "mouse" | "keyboard" = "mouse"): Promise<void> {
  const use = (element: Locator) => (by === "mouse" ? element.click() : element.press("Enter"));
  await use(select);
  await use(select.page().getByRole("option", { name: option }));
}

/** Waits until an element has the focus. */
export const expectFocus = (element: Locator) =>
  expect.poll(() => element.evaluate((it) => it === document.activeElement), { message: String(element) }).toBe(true);

/** The rows of a list that open something. */
export const listRows = (page: Page) => page.locator("tbody tr[tabindex]");
