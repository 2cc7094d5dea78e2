/*
 * Turns a list of stops into a driving request, and the service's answer into polylines.
 * buildRouteRequest keeps the known places in their order and splits them into both ends and the
 * places between; computeRouteLines hands such a request to computeDrivingRoutes, which loads the
 * routes library and checks the shape of the answer. The lines come back unattached, so the caller
 * puts them on a map and takes them off again.
 */
import type { DesktopMapPosition } from "#sdk/map-frame";

export type RouteRequest = {
  origin: DesktopMapPosition;
  destination: DesktopMapPosition;
  intermediates?: DesktopMapPosition[];
};

/** Asks for the way through all places that are known; nothing with fewer than two. */
export function buildRouteRequest(
  stops: readonly { latitude?: number; longitude?: number }[],
): RouteRequest | undefined {
  // A missing coordinate becomes NaN through its default, so a stop with just one of the two drops
  // out like an empty one.
  const places = stops.flatMap(({ latitude: lat = Number.NaN, longitude: lng = Number.NaN }) =>
    Number.isFinite(lat) && Number.isFinite(lng) ? { lat, lng } : [],
  );
  const [origin, ...others] = places;
  // Taking the last place off leaves the places between: a, b, c gives origin a, destination c and
  // intermediates [b]. A single place leaves no destination.
  const destination = others.pop();
  if (!origin || !destination) return undefined;
  return { origin, destination, ...(others.length > 0 && { intermediates: others }) };
}

type ComputedRoute = Partial<Pick<google.maps.routes.Route, "createPolylines">>;

/** The maps service's answer to a request for routes. */
export async function computeDrivingRoutes(
  request: google.maps.routes.ComputeRoutesRequest,
): Promise<{ routes: ComputedRoute[] }> {
  const { Route } = (await google.maps.importLibrary("routes")) as google.maps.RoutesLibrary;
  const answer: { routes?: unknown } | null = await Route.computeRoutes(request);
  // No answer at all becomes null and fails the check below, while an answer without routes counts
  // as an empty list.
  const { routes = [] } = answer ?? { routes: null };
  if (!Array.isArray(routes)) throw new Error("Google Maps Route.computeRoutes returned an invalid response");
  return { routes };
}

/** The lines of the best way, not yet on a map. */
export async function computeRouteLines({
  origin,
  destination,
  intermediates,
}: RouteRequest): Promise<google.maps.Polyline[]> {
  const { routes } = await computeDrivingRoutes({
    travelMode: "DRIVING",
    fields: ["path", "legs"],
    origin,
    destination,
    ...(intermediates && { intermediates: intermediates.map((location) => ({ location })) }),
  });
  const [route] = routes;
  if (!route) throw new Error("No route found");
  if (!route.createPolylines) throw new Error("Google Maps route did not support polyline rendering");
  return route.createPolylines();
}
