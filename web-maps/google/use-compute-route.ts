/*
 * Computes a driving route, draws it on a map and reports its lines, error and loading state. The
 * request is reduced to a text key; when key or map changes, the cleanup takes the old lines down
 * and the effect asks again. Each outcome is stored with the map and key it belongs to, so an
 * outdated one is ignored and reads as loading without being reset. A second effect repaints the
 * lines when the style changes, without a new request.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { STOP_COLOR } from "../map-colors";
import { computeRouteLines, type RouteRequest } from "./driving-routes";

type LineStyle = Pick<google.maps.PolylineOptions, "strokeColor" | "strokeWeight" | "strokeOpacity">;

type Outcome = { map: google.maps.Map; key: string; lines?: google.maps.Polyline[]; error?: string };

/** Draws the driving route of a request on a map, until either changes. */
export function useComputeRoute(
  map: google.maps.Map | null | undefined,
  request: RouteRequest | undefined,
  { strokeColor = STOP_COLOR, strokeWeight = 4, strokeOpacity = 0.8 }: LineStyle = {},
) {
  const [outcome, setOutcome] = useState<Outcome>();
  // Equal requests are one request, whoever builds them.
  const key = request ? JSON.stringify(request) : "";
  const current = outcome?.map === map && outcome?.key === key ? outcome : undefined;

  const setStyle = useEffectEvent((lines: google.maps.Polyline[]) => {
    for (const line of lines) line.setOptions({ strokeColor, strokeWeight, strokeOpacity });
  });

  useEffect(() => {
    if (!map || !key) return;
    // A cleanup before the answer arrives turns this false, so the late answer neither draws nor
    // reports. Nothing has been drawn by then, so there is nothing to take down.
    let isCurrent = true;
    let drawn: google.maps.Polyline[] = [];
    computeRouteLines(JSON.parse(key)).then(
      (lines) => {
        if (!isCurrent) return;
        drawn = lines;
        setStyle(lines);
        for (const line of lines) line.setMap(map);
        setOutcome({ map, key, lines });
      },
      (error) => {
        if (!isCurrent) return;
        console.error("Route.computeRoutes error:", error);
        setOutcome({ map, key, error: (error as Error | undefined)?.message || "Route computation failed" });
      },
    );
    return () => {
      isCurrent = false;
      for (const line of drawn) line.setMap(null);
    };
  }, [map, key]);

  const lines = current?.lines;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the style is read where it is set.
  useEffect(() => {
    if (lines) setStyle(lines);
  }, [lines, strokeColor, strokeWeight, strokeOpacity]);

  // Without a map or a request nothing is being computed, so loading is false and result and error
  // are undefined.
  return { result: lines, error: current?.error, loading: Boolean(map && key && !current) };
}
