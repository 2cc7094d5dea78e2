import { useQuery } from "@tanstack/react-query";
import { useRef } from "react";
import {
  buildPlaceAutocompleteRequest,
  businessPlaceName,
  type Coordinates,
  type PlacePrediction,
  parsePlaceDetails,
  parsePlacePredictions,
  requestPlaceAutocomplete,
  requestPlaceDetails,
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
  const request = buildPlaceAutocompleteRequest({ query, scope, language, ...(near && { near }) });

  const { data, isFetching, error, refetch } = useQuery({
    queryKey: ["maps", "stop-places", request],
    enabled: enabled && request !== undefined,
    queryFn: async ({ signal }) => {
      await pause(TYPING_PAUSE_MS, signal);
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

  const isSearchable = request !== undefined;
  return {
    predictions: isSearchable ? (data ?? []) : [],
    isSearching: isFetching,
    hasFailed: isSearchable && !isFetching && error !== null,
    /** Whether a search has ended without a single place. */
    isEmpty: isSearchable && !isFetching && !error && data?.length === 0,
    retry: refetch,
    resolvePlace,
  };
}

function pause(durationMs: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(resolve, durationMs);
    signal.addEventListener("abort", () => {
      clearTimeout(timer);
      reject(signal.reason);
    });
  });
}
