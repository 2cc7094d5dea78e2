/*
 * Walks the zones once, collecting pins and at most one outline, and packs both with the
 * configured viewport into the payload for the map frame.
 */
import type { ServiceAreaConfig } from "#sdk/forms";
import type { DesktopMapPosition, DesktopMapRenderPayload } from "#sdk/map-frame";
import { buildDesktopMapRenderPayload, createDesktopMarkerCollector, toDesktopMapPosition } from "#web-maps/frame";

/** The zones as the desktop's map shows them: a pin for each, and the outline of the first that has one. */
export function serviceAreaMap({ zones, viewportFallback }: ServiceAreaConfig): DesktopMapRenderPayload {
  const collector = createDesktopMarkerCollector();
  let outline: DesktopMapPosition[] = [];
  for (const { isActive, geometry } of zones) {
    if (!isActive) continue;
    const ring = "rings" in geometry ? (geometry.rings[0] ?? []) : [geometry.center];
    // Positions that cannot be converted vanish here, so a ring may shrink or end up empty, and an
    // empty one gets no pin.
    const points = ring.flatMap(({ lat, lng }) => toDesktopMapPosition(lat, lng) ?? []);
    const [first] = points;
    if (!first) continue;
    collector.add({ position: first, kind: "stop" });
    // Closes the ring by repeating its start: a, b, c becomes a, b, c, a. Two points stay an open
    // line.
    if ("rings" in geometry && outline.length === 0) outline = points.length > 2 ? [...points, first] : points;
  }
  const center = viewportFallback && toDesktopMapPosition(viewportFallback.center.lat, viewportFallback.center.lng);
  return buildDesktopMapRenderPayload({
    ...(center && { center }),
    ...(viewportFallback && { zoom: viewportFallback.zoom }),
    markers: collector.finish().markers,
    routePath: outline,
  });
}
