import { useQuery } from "@tanstack/react-query";
import { useRef } from "react";
import {
  buildPlaceAutocompleteRequest,
  businessPlaceName,
  type Coordinates,
  MIN_PLACE_QUERY_LENGTH,
  type PlacePrediction,
  parsePlaceDetails,
  parsePlacePredictions,
  requestPlaceAutocomplete,
  requestPlaceDetails,
  useDebouncedValue,
} from "#app/runtime";
import { useLocale } from "#ui/environment";
import type { StopPlace } from "../rules/stop-place";

const TYPING_PAUSE_MS = 200;

export type AddressSearchScope = "platform" | "worldwide";

type PlaceSearch = { query: string; scope: AddressSearchScope; near?: Coordinates | undefined; enabled: boolean };

/** Places for what somebody types into the address of a stop, and the one that is picked among them. */
export function usePlaceSearch({ query, scope, near, enabled }: PlaceSearch) {
  const language = useLocale();
  // One search, from its first request to the pick, counts as one at the maps service.
  const sessionToken = useRef<string>(undefined);
  const settledQuery = useDebouncedValue(query, TYPING_PAUSE_MS);
  const request = buildPlaceAutocompleteRequest({ query: settledQuery, scope, language, ...(near && { near }) });
  const isTyping = settledQuery !== query;

  const { data, isFetching, error, refetch } = useQuery({
    queryKey: ["maps", "stop-places", request],
    enabled: enabled && request !== undefined,
    queryFn: async ({ signal }) => {
      sessionToken.current ??= crypto.randomUUID();
      if (!request) return [];
      const answer = await requestPlaceAutocomplete({ ...request, sessionToken: sessionToken.current }, signal);
      return parsePlacePredictions(answer);
    },
    // What was found stays in view while the next letters are looked up.
    placeholderData: (previous) => previous,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
    meta: { silent: true },
  });

  async function resolvePlace(prediction: PlacePrediction, signal: AbortSignal): Promise<StopPlace> {
    const { placeId, precision, missingPart, title, subtitle } = prediction;
    const token = sessionToken.current;
    const details = parsePlaceDetails(
      await requestPlaceDetails({ placeId, language, ...(token && { sessionToken: token }) }, signal),
    );
    if (!details) throw new Error("The place has no position");
    sessionToken.current = undefined;
    const placeName = businessPlaceName(prediction, details);
    return {
      address: details.address ?? [title, subtitle].filter(Boolean).join(", "),
      ...details.coordinates,
      googlePlaceId: details.placeId || placeId,
      locationPrecision: precision,
      ...(missingPart && { missingPart }),
      ...(placeName && { placeName }),
    };
  }

  const isSearchable = query.trim().length >= MIN_PLACE_QUERY_LENGTH;
  const isSearching = isSearchable && (isFetching || isTyping);
  const isAnswered = isSearchable && !isSearching;
  return {
    predictions: isSearchable ? (data ?? []) : [],
    isSearching,
    hasFailed: isAnswered && error !== null,
    /** Whether a search has ended without a single place. */
    isEmpty: isAnswered && !error && data?.length === 0,
    retry: refetch,
    resolvePlace,
  };
}
