/*
 * Drives the built dashboard in one long run through analytics, punctuality and referrals, against
 * an emulated platform of its own. Faults are planted just before the request they should hit, so
 * each failure message and the retry after it are both seen. Saved tables are read back from disk,
 * while the referral codes are checked in the platform's store.
 */
import { readFile } from "node:fs/promises";
import { Code } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { rpcFault } from "#platform";
import { goTo, openDashboard, press } from "../support";

it("tells a fleet its numbers, saves them as tables, and lets it invite others", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "renate.fuchs@trovela.example" });
  const fail = (method: string) =>
    platform.faults.add(rpcFault(`/orders.v1.OrderService/${method}`, Code.InvalidArgument));
  /** Waits until the numbers are there to be saved. */
  const click = (name: string) => page.getByRole("button", { name }).click();
  // Listens for the download before clicking, since a quick one would otherwise be over before
  // anybody waits for it. A file that ends in a line break yields an empty last entry in `lines`.
  async function saved(button: string) {
    const [download] = await Promise.all([page.waitForEvent("download"), click(button)]);
    return { name: download.suggestedFilename(), lines: (await readFile(await download.path(), "utf8")).split("\r\n") };
  }

  fail("GetOrderAnalytics");
  await goTo(page, "/en/fleet/fleet?tab=analytics&analyticsStatus=COMPLETED");
  await page.getByText("Analytics could not be loaded.").waitFor();
  await press(page, "Try again");
  const orders = page.getByRole("table", { name: "Orders" });
  await orders.waitFor();
  await page.getByRole("button", { name: "Period: Last 30 days" }).click();
  await page.getByRole("menuitemradio", { name: "Last 7 days" }).click();
  await page.waitForURL(/period=7/);
  const summary = await saved("Export summary");
  expect(summary.name).toMatch(/^analytics-\d{4}-\d\d-\d\d-\d{4}-\d\d-\d\d\.csv$/);
  // Lines without a leading date add nothing, and the set counts a date once however many rows
  // carry it, so this counts days, not rows.
  expect(new Set(summary.lines.slice(2, -2).flatMap((line) => /^\d{4}-\d\d-\d\d/.exec(line) ?? []))).toHaveLength(7);

  await page.getByRole("tab", { name: "On-time performance" }).click();
  await page.getByText("Time windows met").waitFor();
  await page
    .getByRole("row", { name: /Olena Bondar/ })
    .first()
    .press("Enter");
  await page.getByRole("button", { name: "Remove filter Olena Bondar" }).waitFor();
  fail("ListWaypointArrivals");
  await press(page, "Export CSV");
  await page.getByText("The export failed. Try again.").waitFor();
  const arrivals = await saved("Export CSV");
  const rows = arrivals.lines.slice(1, -1);
  // Needed because `every` is true for an empty list: an export without rows would pass the next
  // check.
  expect(rows.length).toBeGreaterThan(0);
  expect(rows.every((row) => row.endsWith(";Olena Bondar"))).toBe(true);

  await goTo(page, "/en/fleet/fleet?tab=referral");
  await page
    .getByRole("listitem")
    .filter({ hasText: "Holzwerk Grauenstein" })
    .getByText("€150 reward received")
    .waitFor();
  // There is no code for drivers yet.
  await press(page, /Independent drivers/);
  await page.getByText("Nobody has registered yet").waitFor();
  await press(page, "Copy link");
  await page.getByText("Link copied").waitFor();
  const codes = platform.store.referralCodes.list("org-rheinland").map(({ programKey }) => programKey);
  expect(codes).toEqual(["referral-org-first-payment", "referral-default"]);
});
