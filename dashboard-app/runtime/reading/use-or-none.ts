import { useState } from "react";
import { classifyClientError } from "../queries/classify-client-error";
import { hasFailedToLoad } from "../queries/has-failed-to-load";
import type { DataOf, Query, Reading } from "./read-together";

/** A query of something that not everybody has: where the platform refuses to tell, there is none. */
export function useOrNone<Part extends Query, None>(query: Part, none: None): Reading<DataOf<Part> | None> {
  const { data, error, refetch } = query;
  // A query forgets why it failed when it tries again.
  const [wasRefused, setRefused] = useState(false);
  const isRefused = error ? classifyClientError(error) === "expected" : wasRefused;
  if (isRefused !== wasRefused) setRefused(isRefused);
  const hasNothing = hasFailedToLoad(query);
  return {
    data: hasNothing && isRefused ? none : (data as DataOf<Part> | undefined),
    hasFailed: hasNothing && !isRefused,
    refetch,
  };
}
