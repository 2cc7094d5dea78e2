/*
 * Checks the limits of the messages between the dashboard and the map frame, and the wrapping of
 * longitudes. Render payloads go through createDesktopMapRenderMessage and then the host guard, so
 * the builder and the schema are tested together. Frame messages are put together by hand from a
 * shared envelope and given to the frame guard.
 */
import { expect, it } from "vitest";
import {
  createDesktopMapRenderMessage,
  type DesktopMapRenderPayload,
  isDesktopMapFrameMessage,
  isDesktopMapHostMessage,
  normalizeDesktopMapPosition,
} from "./index";

const position = { lat: 50.94, lng: 6.96 };
/**
 * Varies one circle at a time on a marker that is otherwise valid, so a refusal can only come from
 * the label or the colour.
 */
const withCircle = (label: string, bgColor = "#12233f"): DesktopMapRenderPayload => ({
  markers: [{ id: "m1", position, circle: { label, bgColor } }],
});

// The pairs sit on both sides of a limit: 500 markers pass and 501 do not.
it.each<[string, DesktopMapRenderPayload | object, boolean]>([
  ["nothing", {}, true],
  ["500 markers", { markers: Array.from({ length: 500 }, (_, index) => ({ id: `m${index}`, position })) }, true],
  ["501 markers", { markers: Array.from({ length: 501 }, (_, index) => ({ id: `m${index}`, position })) }, false],
  ["a stop of a route", withCircle("R12·3", "hsl(210.5 50% 40%)"), true],
  ["a label that begins with 0", withCircle("01"), false],
  ["a route without a stop", withCircle("R1·"), false],
  ["a colour with commas", withCircle("7", "hsl(210, 50%, 40%)"), false],
  ["a latitude past the pole", { center: { lat: 90.0001, lng: 0 } }, false],
  ["a zoom of 0", { zoom: 0 }, false],
  ["an unknown key", { style: "dark" }, false],
])("render with %s is valid: %s", (_name, payload, isValid) => {
  // The builder does not check its payload, which is why invalid ones can be wrapped here and are
  // refused by the guard.
  expect(isDesktopMapHostMessage(createDesktopMapRenderMessage(payload, "r1"))).toBe(isValid);
});

const frame = { channel: "trovela.desktop-map", version: 1, source: "frame" };

// The order of capabilities counts, and a requestId is refused on messages that answer nothing.
it.each([
  [{ type: "map.ready", payload: { capabilities: ["markers", "route", "viewport", "pin"] } }, true],
  [{ type: "map.ready", payload: { capabilities: ["pin", "markers", "route", "viewport"] } }, false],
  [{ type: "map.ready", payload: { capabilities: ["markers", "route", "viewport"] }, requestId: "r1" }, false],
  [{ type: "map.rendered" }, true],
  [{ type: "map.marker-selected", payload: { markerId: "m1" }, requestId: "r1" }, false],
  [{ type: "map.error", payload: { code: "render_failed", message: "a".repeat(500) } }, true],
  [{ type: "map.error", payload: { code: "render_failed", message: "a".repeat(501) } }, false],
  [{ type: "map.render", payload: {} }, false],
])("%o from the frame is valid: %s", (message, isValid) => {
  expect(isDesktopMapFrameMessage({ ...frame, ...message })).toBe(isValid);
});

// 180 stays as it is, while -540 is wrapped and ends at -180, the same meridian.
it.each([
  [10, 190, { lat: 10, lng: -170 }],
  [10, 180, { lat: 10, lng: 180 }],
  [10, -540, { lat: 10, lng: -180 }],
  [91, 0, undefined],
])("%d, %d lies at %o", (lat, lng, expected) => {
  expect(normalizeDesktopMapPosition(lat, lng)).toEqual(expected);
});
