/*
 * Computes and draws a list of driving routes and reuses those whose request is unchanged. A cache
 * from id to lines outlives the single runs of the main effect. Each run drops routes that have
 * left the list, restyles the known ones, queues the rest and works through the queue in batches,
 * publishing after each. A newer run ends the older one through isCurrent but keeps what that one
 * has already cached.
 */
import { useEffect, useMemo, useState } from "react";
import { computeRouteLines, type RouteRequest } from "./driving-routes";

/** A route to draw. Its id is unique in the list. */
export type RoutePolylineEntry = { id: string; color: string; request: RouteRequest };

type LineWeight = { strokeWeight?: number; strokeOpacity?: number };
export type DrawnRoute = { id: string; color: string; polylines: google.maps.Polyline[] };
type RouteError = { id: string; message: string };

type CachedRoute = { requestKey: string; color: string; lines: google.maps.Polyline[] };

/** So many routes are asked for at a time. */
const BATCH_SIZE = 4;
const NO_ERRORS: RouteError[] = [];

const removeLines = (route: CachedRoute | undefined) => {
  for (const line of route?.lines ?? []) line.setMap(null);
};

/** Draws many driving routes on a map. What has been computed once stays, whatever order the list comes in. */
export function useRoutePolylines(
  map: google.maps.Map | null | undefined,
  entries: readonly RoutePolylineEntry[],
  { strokeWeight = 4, strokeOpacity = 0.9 }: LineWeight = {},
): { results: DrawnRoute[]; errors: RouteError[]; loading: boolean } {
  const [cache] = useState(() => new Map<string, CachedRoute>());
  const [drawn, setDrawn] = useState({ results: [] as DrawnRoute[], errors: NO_ERRORS, loading: false });
  // Equal lists are one list, whoever builds them.
  const key = JSON.stringify(entries);
  // Parsing the key gives a list that stays the same object while its content is equal, so the
  // effect below doesn't run for a mere copy.
  const wanted = useMemo((): RoutePolylineEntry[] => JSON.parse(key), [key]);

  useEffect(() => {
    // Lines can't stay drawn without a map, so the cache is emptied too and the next map computes
    // its routes anew.
    if (!map) {
      for (const route of cache.values()) removeLines(route);
      cache.clear();
      setDrawn({ results: [], errors: NO_ERRORS, loading: false });
      return;
    }
    let isCurrent = true;
    const errors: RouteError[] = [];
    const ids = new Set(wanted.map(({ id }) => id));
    for (const [id, route] of cache) {
      if (ids.has(id)) continue;
      removeLines(route);
      cache.delete(id);
    }

    const show = (lines: readonly google.maps.Polyline[], color: string) => {
      for (const line of lines) {
        line.setOptions({ strokeColor: color, strokeWeight, strokeOpacity });
        line.setMap(map);
      }
    };
    const queue = wanted.filter(({ id, color, request }) => {
      const known = cache.get(id);
      // A changed request under the same id takes the old lines down and is computed again. If
      // only the color differs, the key still matches and the lines are just repainted.
      if (known?.requestKey !== JSON.stringify(request)) {
        removeLines(known);
        cache.delete(id);
        return true;
      }
      known.color = color;
      show(known.lines, color);
      return false;
    });
    // Results follow the order of the list, not of the cache, and leave out routes without lines.
    // The errors are copied because the run's own array goes on growing.
    const publish = (loading: boolean) => {
      const results = wanted.flatMap(({ id }) => {
        const route = cache.get(id);
        return route ? { id, color: route.color, polylines: route.lines } : [];
      });
      setDrawn({ results, errors: [...errors], loading });
    };
    publish(queue.length > 0);

    // Catches its own failure, so one route that can't be computed doesn't make Promise.all reject
    // and stop the batches after it.
    const draw = async ({ id, color, request }: RoutePolylineEntry) => {
      try {
        const lines = await computeRouteLines(request);
        // An answer for an ended run touches neither map nor cache; if the route is still wanted,
        // the newer run has queued it itself.
        if (!isCurrent) return;
        show(lines, color);
        cache.set(id, { requestKey: JSON.stringify(request), color, lines });
      } catch (error) {
        errors.push({ id, message: (error as Error | undefined)?.message || "Route computation failed" });
      }
    };
    const drawAll = async () => {
      while (queue.length > 0 && isCurrent) {
        // splice takes each batch off the queue: ten routes go as 4, 4 and 2, and loading turns
        // false after the last.
        await Promise.all(queue.splice(0, BATCH_SIZE).map(draw));
        if (isCurrent) publish(queue.length > 0);
      }
    };
    drawAll();
    // Ends the run but leaves its lines on the map, because the next run reuses them.
    return () => {
      isCurrent = false;
    };
  }, [map, wanted, strokeWeight, strokeOpacity, cache]);

  // The cache stays the same object, so this cleanup waits until the component goes; without it
  // the lines would remain on the map.
  useEffect(
    () => () => {
      for (const route of cache.values()) removeLines(route);
      cache.clear();
    },
    [cache],
  );
  return drawn;
}
