/*
 * Offers address predictions for a text field while somebody types. Each trimmed text is its own
 * query, which waits for a short pause, sends the request with the current session token and turns
 * the answer into entries for the list. The token lives in a ref that outlasts the single queries
 * and is handed to the caller with the results.
 */
import { useQuery } from "@tanstack/react-query";
import { useRef } from "react";
import type { MapAutocompleteRequest } from "#sdk/forms";
import { abortReason } from "../network/abort";
import { requestPlaceAutocomplete } from "./maps-client";
import { MIN_PLACE_QUERY_LENGTH } from "./place-search";

const TYPING_PAUSE_MS = 200;

export type PredictionEntry = { placeId: string; description: string; title: string; subtitle: string };

type PredictionSearch = {
  text: string;
  enabled: boolean;
  /** Language and countries. */
  request: Omit<MapAutocompleteRequest, "input" | "sessionToken">;
};

/** Places for what is being typed, asked for once the typing pauses. */
export function usePlacePredictions({ text, enabled, request }: PredictionSearch) {
  const input = text.trim();
  // One search, from its first request to the pick, counts as one at the maps service.
  const sessionToken = useRef<string>(undefined);

  const { data, isFetching } = useQuery({
    queryKey: ["maps", "address-predictions", input, request],
    enabled: enabled && input.length >= MIN_PLACE_QUERY_LENGTH,
    queryFn: async ({ signal }): Promise<PredictionEntry[]> => {
      // More typing changes the query key, and the query for the older text is aborted. If that
      // happens during the pause, its request is never sent.
      await pause(TYPING_PAUSE_MS, signal);
      // Created with the first request and reused for later ones. The hook does not clear it, so a
      // new session starts once the caller empties the ref.
      sessionToken.current ??= crypto.randomUUID();
      const answer = await requestPlaceAutocomplete({ ...request, input, sessionToken: sessionToken.current }, signal);
      // Predictions without a description or an id are dropped, and the description stands in for
      // a missing title.
      return (answer.predictions ?? []).flatMap(({ description, place_id: placeId, structured_formatting: parts }) =>
        description && placeId
          ? { placeId, description, title: parts?.main_text || description, subtitle: parts?.secondary_text ?? "" }
          : [],
      );
    },
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
    meta: { silent: true },
  });

  return { entries: data ?? [], isSearching: isFetching, sessionToken };
}

/**
 * An abort clears the timer and rejects, so the code after the wait does not run.
 */
function pause(durationMs: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(resolve, durationMs);
    signal.addEventListener("abort", () => {
      clearTimeout(timer);
      reject(abortReason(signal));
    });
  });
}
