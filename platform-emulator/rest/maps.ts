/*
 * Answers searches for places, their details, geocoding in both directions and the ordering of
 * stops by handing validated bodies to the local place functions. A search without a match is
 * reported as a status word in an ordinary answer, while the refresh of an unknown id is refused.
 * The finished list of routes is marked public in one go at the end, so a route added to it
 * becomes public as well.
 */
import { REST_BODY_SCHEMAS } from "#sdk/forms";
import type { Backend } from "../backend";
import { findPlace, toPlaceRecord, toPrediction } from "../maps/place";
import { geocodeMatches, reverseGeocode, searchPlaces } from "../maps/place-search";
import { orderStops } from "../maps/stop-order";
import { notFound, type RestRoute, routeWithBody } from "./rest-route";

const {
  geocode: geocodeBody,
  mapAutocomplete,
  mapPlaceDetails,
  mapPlaceIdRefresh,
  mapRouteOptimization,
} = REST_BODY_SCHEMAS;

/** Places, addresses and the order of stops. The map knows Germany only. */
export function mapRoutes({ clock }: Backend): RestRoute[] {
  const routes = [
    routeWithBody("POST", "/api/maps/autocomplete", mapAutocomplete, ({ body, language }) => {
      // A language in the body goes before the one of the request.
      const { input, country = [], types, locationBias, language: wanted = language } = body;
      // One code and a list of codes both end up as a list: "DE" becomes ["de"].
      const countries = [country].flat().map((code) => code.toLowerCase());
      // No country means no restriction. ["at", "de"] still searches, ["at"] alone finds nothing.
      if (countries.length > 0 && !countries.includes("de")) return { status: "ZERO_RESULTS", predictions: [] };
      const near = locationBias && { latitude: locationBias.lat, longitude: locationBias.lng };
      const places = searchPlaces(input, { kinds: types, near });
      return { status: "OK", predictions: places.map((place) => toPrediction(place, wanted)) };
    }),

    routeWithBody("POST", "/api/maps/place-details", mapPlaceDetails, ({ body, language }) => {
      const place = findPlace(body.placeId);
      return place
        ? { status: "OK", result: toPlaceRecord(place, body.language ?? language) }
        : { status: "NOT_FOUND" };
    }),

    routeWithBody("POST", "/api/maps/geocode", geocodeBody, ({ body, language }) => {
      const isElsewhere = body.kind === "address" && body.country && body.country.toLowerCase() !== "de";
      // A reverse lookup without a result turns into an empty list, so both kinds share the check
      // below.
      const found =
        body.kind === "address"
          ? geocodeMatches(body.address)
          : [reverseGeocode({ latitude: body.lat, longitude: body.lng }) ?? []].flat();
      if (found.length === 0 || isElsewhere) return { status: "ZERO_RESULTS", result: null, results: [] };
      const results = found.map((place) => toPlaceRecord(place, body.language ?? language));
      return { status: "OK", result: results[0], results };
    }),

    routeWithBody("POST", "/api/maps/place-id-refresh", mapPlaceIdRefresh, ({ body: { placeId } }) => {
      // The same id goes back unchanged; the call tells no more than whether it still leads to a
      // place.
      if (!findPlace(placeId)) throw notFound("place");
      return { placeId };
    }),

    routeWithBody("POST", "/api/maps/directions/optimize", mapRouteOptimization, ({ body }) =>
      orderStops(body, clock.now()),
    ),
  ];
  // Customers of a fleet's booking page look for their addresses, too.
  return routes.map((route) => ({ ...route, isPublic: true }));
}
