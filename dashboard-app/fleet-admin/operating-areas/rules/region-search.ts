/*
 * Turns what somebody types into places that an operating area can hold. One path builds
 * autocomplete requests and shapes the predictions into options to choose from, the other geocodes
 * whole names at once. Geocoded places pass through addOperatingPlace, so the same checks for
 * blanks, doubles and the limit apply as for places added by hand.
 */
import {
  buildPlaceAutocompleteRequest,
  type GeocodeAnswer,
  type PlaceAutocompleteAnswer,
  parsePlacePredictions,
} from "#app/runtime";
import type { GeocodeRequest } from "#sdk/forms";
import { addOperatingPlace, type OperatingArea, type OperatingPlace } from "./operating-areas";

export type OperatingPlaceOption = OperatingPlace & { title: string; subtitle?: string };

/** Towns, postcodes and regions of the whole world; those of Germany come first. */
export const buildRegionSearchRequest = (query: string, language: string, sessionToken: string) =>
  buildPlaceAutocompleteRequest({ query, language, sessionToken, scope: "worldwide", region: "de", types: "regions" });

/**
 * The label joins title and subtitle, as in "Köln, Deutschland", and is the title alone when there
 * is no subtitle, without a trailing comma.
 */
export const toOperatingPlaceOptions = (answer: PlaceAutocompleteAnswer): OperatingPlaceOption[] =>
  parsePlacePredictions(answer).map(({ placeId, title, subtitle }) => ({
    placeId,
    label: [title, subtitle].filter(Boolean).join(", "),
    title,
    ...(subtitle && { subtitle }),
  }));

type Geocoder = (request: GeocodeRequest, signal?: AbortSignal) => Promise<GeocodeAnswer>;

/** Finds places by names that somebody has typed. A name that leads nowhere is left out. */
export async function geocodeOperatingPlaces(
  names: readonly string[],
  geocode: Geocoder,
  signal?: AbortSignal,
): Promise<OperatingPlace[]> {
  const found = await Promise.all(
    names.map(async (name): Promise<OperatingPlace | null> => {
      const address = name.trim().replace(/\s+/g, " ");
      if (address.length < 2) return null;
      // The catch belongs to the single lookup. Without it one failed name would reject
      // Promise.all and lose the others.
      const answer = await geocode({ kind: "address", address, region: "de" }, signal).catch(() => null);
      const place = answer?.results?.[0];
      // A missing result gives empty texts, which addOperatingPlace refuses below.
      return { placeId: place?.place_id?.trim() ?? "", label: place?.formatted_address?.trim() ?? "" };
    }),
  );
  const nowhere: OperatingArea = { scope: "", places: [] };
  // Places keep the order of the typed names, whichever lookup answers first.
  return found.reduce((area, place) => (place ? addOperatingPlace(area, place) : area), nowhere).places;
}
