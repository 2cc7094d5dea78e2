import { expect, it, onTestFinished } from "vitest";
import { openInBrowser } from "../support/open-in-browser";

it("shows the fleet on the map of a browser that has no key for the maps service", async () => {
  const { page, platform, close } = await openInBrowser("tobias.arndt@trovela.example", "/fleet/dispatch");
  onTestFinished(close);
  const map = page.locator("iframe");
  await map.contentFrame().locator("[data-kind=driver]").first().waitFor();
  // The frame can't reach into the dashboard.
  const { host, port } = new URL((await map.getAttribute("src")) ?? "");
  expect(host).not.toBe(new URL(platform.origin).host);
  expect(port).toBe(new URL(platform.origin).port);
}, 180_000);
