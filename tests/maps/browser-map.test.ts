/*
 * Signs in, opens the dispatch page in a browser and checks that the map appears with a driver on
 * it, in a frame of another origin.
 */
import { expect, it } from "vitest";
import { openInBrowser } from "../support";

it("shows the fleet on the map of a browser that has no key for the maps service", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: "tobias.arndt@trovela.example",
    path: "/en/fleet/dispatch",
  });
  const map = page.locator("iframe");
  await map.contentFrame().locator("[data-kind=driver]").first().waitFor();
  // The frame can't reach into the dashboard.
  const { host, port } = new URL((await map.getAttribute("src")) ?? "");
  // The host includes the port, and the ports are equal, so it is the hostname that differs.
  expect(host).not.toBe(new URL(platform.origin).host);
  expect(port).toBe(new URL(platform.origin).port);
});
