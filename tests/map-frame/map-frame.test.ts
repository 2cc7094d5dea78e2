/*
 * Embeds the map frame in a host page and talks to it by messages, as the dashboard does. One
 * platform and one browser serve the whole run, while each test opens a page of its own with
 * openMap and closes it. The host page records what the frame posts; render and tell send messages
 * in, and hears waits for the answer of a given type. openMap returns once the frame has reported
 * that it is ready, so that no message is sent too early.
 */
import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, it } from "vitest";
import { type Platform, startPlatform } from "#platform";
import {
  createDesktopMapRenderMessage,
  type DesktopMapFrameMessage,
  type DesktopMapRenderPayload,
  isDesktopMapFrameMessage,
} from "#sdk/map-frame";
import { startBrowser } from "../support";

let platform: Platform;
let browser: Browser;
beforeAll(async () => {
  platform = await startPlatform();
  browser = await startBrowser();
});
afterAll(async () => {
  // If a start has failed, the variable is still undefined; the optional call lets the other one
  // be stopped all the same.
  await browser?.close();
  await platform?.stop();
});

/**
 * The listener is set up before the iframe is parsed, or the frame's first message could be
 * missed.
 */
const host = `<body style="margin:0"><script>window.heard = []; addEventListener("message", ({ data }) => heard.push(data))
</script><iframe src="/v1" sandbox="allow-scripts allow-same-origin" style="border:0;width:800px;height:600px"></iframe>`;

/** A page that embeds the map frame as the dashboard does. */
async function openMap() {
  const page = await browser.newPage({ viewport: { width: 800, height: 600 } });
  // Answers under the platform's own origin, so that the iframe's "/v1" leads to the platform. It
  // has to be in place before the page is opened.
  await page.route("**/host", (route) => route.fulfill({ contentType: "text/html", body: host }));
  await page.goto(`${platform.origin}/host`);
  const heard = () => page.evaluate<DesktopMapFrameMessage[]>("heard");
  // Counts the messages of one type since the page was opened and waits for exactly that many,
  // then gives the latest. A second selection in the same test therefore needs a count of 2.
  const hears = async (type: DesktopMapFrameMessage["type"], count = 1) => {
    await expect.poll(async () => (await heard()).filter((message) => message.type === type).length).toBe(count);
    return (await heard()).findLast((message) => message.type === type);
  };
  const tell = (message: unknown) => page.evaluate((sent) => window.frames[0]?.postMessage(sent, "*"), message);
  // The frame repeats the id "state-1" in its map.rendered message, which ties the answer to this
  // request.
  const render = (payload: DesktopMapRenderPayload) => tell(createDesktopMapRenderMessage(payload, "state-1"));
  await hears("map.ready");
  return { page, map: page.frameLocator("iframe"), heard, hears, tell, render };
}

const cologne = { lat: 50.938, lng: 6.957 };
const bonn = { lat: 50.736, lng: 7.1 };

it("shows a route's stops and tells which one the user selects, by arrow keys too", async () => {
  const { page, map, heard, hears, render, tell } = await openMap();
  const circle = (label: string) => ({ label, bgColor: "#12233f", size: 24 });
  await render({
    fitToContent: true,
    markers: [
      { id: "first", kind: "pickup", position: cologne, circle: circle("1") },
      { id: "last", kind: "dropoff", position: bonn, circle: circle("2") },
    ],
    routePath: [cologne, bonn],
  });
  expect(await hears("map.rendered")).toMatchObject({ requestId: "state-1" });
  await map.getByRole("button", { name: "pickup 1" }).click();
  expect(await hears("map.marker-selected")).toMatchObject({ payload: { markerId: "first" } });
  // From the stop that was clicked the arrow key leads on to the other one, and Enter selects it.
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  expect(await hears("map.marker-selected", 2)).toMatchObject({ payload: { markerId: "last" } });

  // The type is right but the payload is missing, so the frame has to answer with an error instead
  // of drawing.
  await tell({ type: "map.render" });
  expect(await hears("map.error")).toMatchObject({ payload: { code: "invalid_message" } });
  expect((await heard()).every(isDesktopMapFrameMessage)).toBe(true);
  await page.close();
});

it("shows the whole way once it is known, also where it leads around", async () => {
  const { page, map, render } = await openMap();
  // The way is served as pairs of longitude and latitude, the reverse of the order in the
  // positions. Its middle point lies far to the west.
  const way = [cologne, { lat: 50.8, lng: 5.9 }, bonn].map(({ lat, lng }) => [lng, lat]);
  await page.route("**/way.json?*", (route) => route.fulfill({ json: way }));
  const circle = { label: "1", bgColor: "#12233f", size: 24 };
  const markers = [cologne, bonn].map((position, index) => {
    return { id: `m${index}`, kind: "pickup" as const, position, circle: { ...circle, label: String(index + 1) } };
  });
  await render({ fitToContent: true, markers, routePath: [cologne, bonn] });
  const placeOfFirst = async () => (await map.getByRole("button", { name: "pickup 1" }).boundingBox())?.x;
  // Fitted to the whole way, Cologne lies (6.957 - 5.9) / (7.1 - 5.9), about 88%, of the way from
  // the west end to the east end, so well to the right in a window of 800 px. Fitted to the two
  // stops alone it would be left of the middle.
  await expect.poll(placeOfFirst).toBeGreaterThan(550);
  await page.close();
});

it("shows small markers on one spot as one, until the user comes nearer", async () => {
  const { page, map, hears, render } = await openMap();
  const circle = { label: "1", bgColor: "#192338", size: 16 };
  // A hundredth of a degree is about 1.1 km, which at zoom 9 is less than the 16 px of a marker,
  // so these two overlap. Bonn stands clear of them.
  const beside = { lat: cologne.lat + 0.01, lng: cologne.lng };
  await render({
    center: cologne,
    zoom: 9,
    markers: [cologne, beside, bonn].map((position, index) => ({ id: `m${index}`, kind: "pickup", position, circle })),
  });
  await hears("map.rendered");
  // The three markers share one name, so the count tells how many stand alone: first Bonn's, and
  // all three once the group has been opened.
  expect(await map.getByRole("button", { name: "pickup 1" }).count()).toBe(1);
  await map.getByRole("button", { name: "2 stops" }).press("Enter");
  expect(await map.getByRole("button", { name: "pickup 1" }).count()).toBe(3);
  // Opening the group has passed the focus on to its first marker, m0, which this second Enter
  // selects.
  await page.keyboard.press("Enter");
  expect(await hears("map.marker-selected")).toMatchObject({ payload: { markerId: "m0" } });
  await page.close();
});

it("reports the point under its centre while a pin is placed", async () => {
  const { page, hears, render } = await openMap();
  await render({ pin: { id: "pin", position: cologne } });
  await hears("map.rendered");
  await page.mouse.move(400, 300);
  await page.mouse.down();
  // The pin stays at the centre, 400 by 300, and the map moves beneath it. Dragging it 100 px to
  // the left brings a point further east under the pin: the longitude grows and the latitude
  // stays.
  await page.mouse.move(300, 300, { steps: 4 });
  await page.mouse.up();
  const moved = await hears("map.pin-moved");
  // Narrows the message to the one type whose payload has a pin's position.
  if (moved?.type !== "map.pin-moved") throw new Error("The pin has not moved");
  expect(moved.payload.pinId).toBe("pin");
  expect(moved.payload.position.lat).toBeCloseTo(cologne.lat, 4);
  expect(moved.payload.position.lng).toBeGreaterThan(cologne.lng);
  await page.close();
});
