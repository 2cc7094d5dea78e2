/*
 * Tries the charts of the bench with pointer and keyboard: their tooltips, a focus that several
 * charts share, and buttons outside a chart that act on it. Each test opens a page of its own with
 * the parts it needs, and ends by checking that the browser reported no errors. Tooltips and
 * dimming follow an action with some delay, so they are mostly polled.
 */
import { expect, it } from "vitest";
import { accessibilityFaults, sharedBench } from "./bench-browser";

const openBench = sharedBench();

it("tells every value of a chart by pointer and by keyboard", async () => {
  const { page, complaints } = await openBench({ locale: "de", parts: ["charts"] });
  const chart = page.getByRole("img", { name: "Arrivals over time" });
  const tooltip = page.locator(".ts-chart-tooltip:visible");

  // The pointer lands in the middle of the chart, which may be nearer to either of two months.
  await chart.hover();
  await expect.poll(() => tooltip.innerText()).toMatch(/^(Mar|Apr)\nOn time: \d+\nEarly: \d+\nLate: \d+$/);
  await page.mouse.move(0, 0);
  await tooltip.waitFor({ state: "detached" });

  await chart.focus();
  // End goes to the last month and the arrow one back, so May is the last but one.
  await page.keyboard.press("End");
  await page.keyboard.press("ArrowLeft");
  await expect.poll(() => tooltip.innerText()).toBe("May\nOn time: 80\nEarly: 11\nLate: 9");
  expect(await accessibilityFaults(page, ".ts-chart-host", "none")).toEqual([]);

  // Another width lays the chart out again, with the same elements and the same focus.
  const line = await chart.locator("path").first().elementHandle();
  // The handle taken above stands for that very element, where a locator would also find a
  // replacement. It is still connected only if the chart kept it.
  await page.setViewportSize({ width: 700, height: 900 });
  await expect.poll(() => chart.getAttribute("viewBox")).toMatch(/^0 0 [56]\d\d 280$/);
  expect(await line?.evaluate((element) => element.isConnected)).toBe(true);
  expect(await tooltip.innerText()).toContain("May");
  expect(complaints).toEqual([]);
});

it("shares a focus, holds it and lets it go", async () => {
  const { page, complaints } = await openBench({ parts: ["chart-engine"] });
  const chart = (name: string) => page.getByRole("img", { name });
  // Measured from the corner of the chart, a spot that belongs to February.
  const february = { position: { x: 150, y: 100 } };
  const dimmed = (name: string) => chart(name).locator('[data-ts-key="bars"] > [opacity="0.35"]').count();

  // A focus in one chart dims the three other bars in its partner. The chart hovered next does not
  // share its focus, so the dimming ends.
  await chart("Orders, shared").hover(february);
  await expect.poll(() => dimmed("Revenue, shared")).toBe(3);
  await chart("Orders, held").hover(february);
  await expect.poll(() => dimmed("Revenue, shared")).toBe(0);

  const held = page.locator('.ts-chart-tooltip[data-sticky="true"]');
  await chart("Orders, held").click(february);
  await page.getByText("Selected Feb").waitFor();
  // The tooltip has to outlast the pointer, or its button could not be reached.
  await page.mouse.move(0, 0);
  await held.getByRole("button", { name: "Let go" }).click();
  await held.waitFor({ state: "hidden" });

  await page.getByRole("button", { name: "Show March" }).click();
  await expect.poll(() => held.innerText()).toContain("15 orders");
  await chart("Orders, held").press("Escape");
  await held.waitFor({ state: "hidden" });
  expect(complaints).toEqual([]);
});

it("takes marks around a center, tooltips elsewhere on the page and controls", async () => {
  const { page, complaints } = await openBench({ parts: ["chart-parts"] });
  const clock = page.getByRole("img", { name: "Trucks by hour" });
  // This tooltip hangs directly under the body, not inside its chart.
  const tooltip = page.locator("body > .ts-chart-tooltip");
  await clock.focus();
  await page.keyboard.press("End");
  await expect.poll(() => tooltip.innerText()).toBe("21:00\n10 trucks");
  await page.keyboard.press("ArrowLeft");
  await expect.poll(() => tooltip.innerText()).toBe("18:00\n12 trucks");

  const bars = page.getByRole("img", { name: "Trucks by site" }).locator('[data-ts-key="bars"]');
  // Focus alone, without a click, dims the three other sites.
  await page.getByRole("button", { name: "South", exact: true }).focus();
  await tooltip.waitFor({ state: "hidden" });
  await expect.poll(() => bars.locator('[opacity="0.35"]').count()).toBe(3);
  await clock.focus();
  await expect.poll(() => bars.locator('[opacity="0.35"]').count()).toBe(0);
  expect(complaints).toEqual([]);
});
