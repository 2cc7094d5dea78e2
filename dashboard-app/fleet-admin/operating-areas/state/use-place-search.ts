/*
 * Runs the autocomplete search behind a place field. Each change of the trimmed query starts a
 * short timer, and the search goes out when typing pauses; a newer query cancels both the timer
 * and the running request. The answer is stored together with its query, which is how the hook
 * knows whether a search is still open.
 */
import { useEffect, useState } from "react";
import { MIN_PLACE_QUERY_LENGTH, type PlaceAutocompleteAnswer } from "#app/runtime";
import type { MapAutocompleteRequest } from "#sdk/forms";
import { buildRegionSearchRequest, type OperatingPlaceOption, toOperatingPlaceOptions } from "../rules/region-search";

const TYPING_MS = 200;
const NO_RESULTS: OperatingPlaceOption[] = [];

type SearchPlaces = (request: MapAutocompleteRequest, signal?: AbortSignal) => Promise<PlaceAutocompleteAnswer>;

const newToken = () =>
  globalThis.crypto?.randomUUID?.() ?? Math.random().toString(36).slice(2) + Math.random().toString(36).slice(2);

/** Finds towns and regions while somebody types. Only the last query counts; a failed one finds nothing. */
export function usePlaceSearch(search: SearchPlaces, language: string) {
  const [query, setQuery] = useState("");
  const [token, setToken] = useState(newToken);
  const [answer, setAnswer] = useState({ query: "", results: NO_RESULTS });
  const text = query.trim();
  const active = text.length >= MIN_PLACE_QUERY_LENGTH;

  // The search function must keep its identity between renders, since a new one cancels the timer
  // and the request and starts over.
  useEffect(() => {
    const request = buildRegionSearchRequest(text, language, token);
    if (!request) return;
    const controller = new AbortController();
    const timer = setTimeout(async () => {
      const results = await search(request, controller.signal).then(toOperatingPlaceOptions, () => NO_RESULTS);
      // An aborted search may still settle, and its rejection counts as no results. Without this
      // check it would overwrite the answer to a newer query.
      if (!controller.signal.aborted) setAnswer({ query: text, results });
    }, TYPING_MS);
    return () => {
      clearTimeout(timer);
      controller.abort();
    };
  }, [text, language, token, search]);

  return {
    query,
    setQuery,
    active,
    results: active ? answer.results : NO_RESULTS,
    searching: active && answer.query !== text,
    // The new token makes the next search begin a session of its own.
    reset() {
      setQuery("");
      setAnswer({ query: "", results: NO_RESULTS });
      setToken(newToken());
    },
  };
}
