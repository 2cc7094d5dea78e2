import { useQuery, useQueryClient } from "@tanstack/react-query";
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
const RETRY_DELAY_MS = 300;

export type AddressSearchScope = "platform" | "worldwide";

const isLongEnough = (query: string) => query.trim().length >= MIN_PLACE_QUERY_LENGTH;

type PlaceSearch = { query: string; scope: AddressSearchScope; near?: Coordinates | undefined; enabled: boolean };

/** Places for what somebody types into the address of a stop, and the one that is picked among them. */
export function usePlaceSearch({ query, scope, near, enabled }: PlaceSearch) {
  const language = useLocale();
  // One search, from its first request to the pick, counts as one at the maps service.
  const sessionToken = useRef<string>(undefined);
  const queryClient = useQueryClient();
  const settledQuery = useDebouncedValue(query, TYPING_PAUSE_MS);
  const isTyping = settledQuery !== query;

  function searchFor(text: string) {
    const request = buildPlaceAutocompleteRequest({ query: text, scope, language, ...(near && { near }) });
    return {
      queryKey: ["maps", "stop-places", request],
      queryFn: async ({ signal }: { signal: AbortSignal }) => {
        sessionToken.current ??= crypto.randomUUID();
        if (!request) return [];
        const answer = await requestPlaceAutocomplete({ ...request, sessionToken: sessionToken.current }, signal);
        return parsePlacePredictions(answer);
      },
      staleTime: Number.POSITIVE_INFINITY,
      retry: 1,
      retryDelay: RETRY_DELAY_MS,
      meta: { silent: true },
    };
  }
  const { data, isFetching, error, refetch } = useQuery({
    ...searchFor(settledQuery),
    enabled: enabled && isLongEnough(settledQuery),
    // What was found stays in view while the next letters are looked up.
    placeholderData: (previous) => previous,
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

  const isSearchable = isLongEnough(query);
  const isSearching = isSearchable && (isFetching || isTyping);
  const isAnswered = isSearchable && !isSearching;
  return {
    predictions: isSearchable ? (data ?? []) : [],
    isSearching,
    hasFailed: isAnswered && error !== null,
    /** Whether a search has ended without a single place. */
    isEmpty: isAnswered && !error && data?.length === 0,
    retry: refetch,
    /** The best place for a text, for users who type faster than places are found. */
    findFirst: async (text: string) => (await queryClient.fetchQuery(searchFor(text)))[0],
    resolvePlace,
  };
}
