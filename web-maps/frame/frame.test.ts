/*
 * Checks the steps that lead from a page's data to what the map frame receives: its address, the
 * payload, positions, marker ids and the order of sending. No browser is needed, since addresses
 * are parsed from strings and the sender gets a callback that fills an array. Expected ids and
 * counts depend on the order of calls within a test.
 */
import { expect, it } from "vitest";
import { createDesktopMapRenderMessage, type DesktopMapHostMessage, isDesktopMapHostMessage } from "#sdk/map-frame";
import { resolveDesktopMapFrameUrl } from "./frame-address";
import { createDesktopMarkerCollector, createSelectionIdAllocator } from "./marker-collector";
import { buildDesktopMapRenderPayload, toDesktopMapPosition } from "./render-payload";
import { createDesktopRenderStateSender } from "./render-state-sender";

const position = { lat: 50.94, lng: 6.96 };

// Only plain http on a loopback host leads to the development origin, and the page's port plays no
// part. An origin set through setMapFrameOrigin would win over both results.
it.each([
  ["http://localhost:5173/de", "http://localhost:3005/v1"],
  ["http://[::1]:80/", "http://localhost:3005/v1"],
  ["http://nord.trovela.localhost:4310/de", "http://localhost:3005/v1"],
  ["https://localhost/", "https://maps.trovela.example/v1"],
  ["trovela-dashboard://app/de", "https://maps.trovela.example/v1"],
])("a page at %s finds the maps at %s", (page, frame) => {
  expect(resolveDesktopMapFrameUrl(new URL(page)).href).toBe(frame);
});

it("cuts what is too much, and leaves out what is nothing", () => {
  // One marker and one route point more than the payload keeps.
  const payload = buildDesktopMapRenderPayload({
    markers: Array.from({ length: 501 }, (_, index) => ({ id: `m${index}`, position })),
    routePath: Array(10_001).fill(position),
    zoom: 14.5,
  });
  expect([payload.markers?.length, payload.routePath?.length]).toEqual([500, 10_000]);
  expect(payload).toMatchObject({ zoom: 14.5, fitToContent: true });
  expect(isDesktopMapHostMessage(createDesktopMapRenderMessage(payload))).toBe(true);
  // A zoom out of range or missing is dropped, and the rest of the payload stays. With a centre
  // alone there is nothing to fit.
  for (const zoom of [0, 23, Number.POSITIVE_INFINITY, undefined]) {
    expect(buildDesktopMapRenderPayload({ center: position, zoom })).toEqual({ center: position, fitToContent: false });
  }
});

// Zero is a valid latitude or longitude, but both together count as no place.
it.each([
  [0, 0, false],
  [0, 5, true],
  [5, 0, true],
  [90.0001, 5, false],
  [undefined, 5, false],
])("%s, %s is a place: %s", (latitude, longitude, isPlace) => {
  expect(toDesktopMapPosition(latitude, longitude) !== undefined).toBe(isPlace);
});

it("keeps the id of what a marker stands for", () => {
  const idFor = createSelectionIdAllocator();
  const order = { id: "a" };
  // Each call makes a new collector on the same allocator, as when a map is drawn again.
  const collect = () => {
    const collector = createDesktopMarkerCollector<string>(idFor);
    const ids = [
      collector.add({ position, selection: "order a", selectionKey: order }),
      collector.add({ position, selection: "again", selectionKey: order }),
      collector.add({ position, kind: "driver" }),
    ];
    return { ids, ...collector.finish() };
  };
  const first = collect();
  // The repeated key yields a taken id, so that marker is not added and the first selection stays.
  // The driver has no key and is numbered by its place in the list, hence 2.
  expect(first.ids).toEqual(["selection.1", undefined, "marker.2"]);
  expect(first.markers).toHaveLength(2);
  expect([...first.selections]).toEqual([["selection.1", "order a"]]);
  expect(collect().ids).toEqual(first.ids);

  // With the order's entry, these 9,999 keys fill the allocator's memory of 10,000.
  for (let count = 2; count <= 10_000; count++) idFor(count);
  // The next new key empties that memory, so the order is forgotten too. The counter runs on,
  // which keeps selection.1 from being given out twice.
  expect([idFor("one more"), idFor(order)]).toEqual(["selection.10001", "selection.10002"]);
});

it("sends the latest state once the frame is ready, and again after a reload", () => {
  const sent: DesktopMapHostMessage[] = [];
  const sender = createDesktopRenderStateSender((message) => sent.push(message));
  sender.show({ zoom: 3 });
  sender.show({ zoom: 4 });
  expect(sent).toEqual([]);
  sender.frameReady();
  sender.show({ zoom: 5 });
  sender.frameReady();
  // Zoom 3 was replaced before the frame was ready. The second 5 answers the repeated ready
  // signal.
  expect(sent.map((message) => message.type === "map.render" && message.payload.zoom)).toEqual([4, 5, 5]);
  // An invalid payload throws before anything is sent, so the count stays at three.
  expect(() => sender.show({ zoom: 0 })).toThrow("Invalid desktop map render payload");
  expect(sent).toHaveLength(3);
});
