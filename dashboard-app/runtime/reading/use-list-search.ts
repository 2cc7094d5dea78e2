import { keepPreviousData, type QueryFunctionContext, type QueryKey, useQuery } from "@tanstack/react-query";
import { useDebouncedValue } from "../platform/view-hooks";
import { hasFailedToLoad } from "../queries/has-failed-to-load";
import { QUERY_STALE_TIMES } from "../queries/query-defaults";
import type { Reading } from "./read-together";

const TYPING_MS = 200;
const nothingFurther = () => ({ queryKey: ["nothing-further"], queryFn: async () => [] });

export type ListSearch<Entry> = {
  /** The first page, as the list shows it by itself; nothing until it is read. */
  listed: readonly Entry[] | undefined;
  /** Whether the list goes on behind that page. */
  hasMore: boolean;
  text: string;
  fits: (entry: Entry) => boolean;
  /** Reads what the text may mean, or the whole list where the platform has no search for it. A feed has no further. */
  further?:
    | ((text: string) => { queryKey: QueryKey; queryFn: (query: QueryFunctionContext) => Promise<Entry[]> })
    | undefined;
  /** By default, a list is read on for whoever types. */
  isWanted?: boolean;
};

/**
 * What fits in a list that shows its first page alone. Behind a full one, it is sought further: there is no data as long as nothing
 * fits and more may be found.
 */
export function useListSearch<Entry extends { id: string }>({
  listed,
  hasMore,
  text: typed,
  fits,
  further = nothingFurther,
  isWanted = typed.trim() !== "",
}: ListSearch<Entry>): Reading<Entry[]> {
  const text = typed.trim();
  const settled = useDebouncedValue(text, TYPING_MS);
  const isSought = hasMore && isWanted;
  const query = useQuery({
    ...further(settled),
    enabled: isSought && settled === text,
    placeholderData: keepPreviousData,
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  const { refetch } = query;
  if (!listed) return { data: undefined, hasFailed: false, refetch };
  const known = isSought ? [...listed, ...(query.data ?? [])] : listed;
  const found = [...new Map(known.map((entry) => [entry.id, entry])).values()].filter(fits);
  const isOpen = isSought && (settled !== text || !query.data || query.isPlaceholderData);
  return {
    data: found.length > 0 || !isOpen ? found : undefined,
    hasFailed: found.length === 0 && isSought && settled === text && hasFailedToLoad(query),
    refetch,
  };
}
