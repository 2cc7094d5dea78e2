/*
 * Draws a dashed line through a path with one Polyline that is kept for the life of the component.
 * One effect creates it when first needed, updates it and puts it on the map; the other takes it
 * off when the component goes.
 */
import { useEffect, useState } from "react";
import type { DesktopMapPosition } from "#sdk/map-frame";

type DashedLineStyle = {
  strokeColor: string;
  strokeOpacity?: number;
  scale?: number;
  repeat?: string;
  zIndex?: number;
};

/** Draws a dashed line through some places, for a way that is not settled yet. */
export function useDashedPolyline(
  map: google.maps.Map | null | undefined,
  path: readonly DesktopMapPosition[],
  { strokeColor, strokeOpacity = 0.9, scale = 3, repeat = "12px", zIndex = 1 }: DashedLineStyle,
): void {
  // A mutable holder whose setter is not used, so changing the line causes no render.
  const [held] = useState<{ line?: google.maps.Polyline }>({});
  const key = JSON.stringify(path);

  useEffect(() => {
    const places: DesktopMapPosition[] = JSON.parse(key);
    // Fewer than two places make no line; the existing one is hidden and kept for the next path.
    if (!map || places.length < 2) {
      held.line?.setMap(null);
      return;
    }
    // The stroke itself is invisible. The dashes are short symbols repeated along it, which is why
    // color and opacity go to the icon.
    held.line ??= new google.maps.Polyline({ clickable: false, geodesic: true, strokeOpacity: 0 });
    held.line.setOptions({
      path: places,
      zIndex,
      icons: [{ icon: { path: "M 0,-1 0,1", strokeColor, strokeOpacity, scale }, offset: "0", repeat }],
    });
    held.line.setMap(map);
  }, [held, map, key, strokeColor, strokeOpacity, scale, repeat, zIndex]);

  useEffect(() => () => held.line?.setMap(null), [held]);
}
