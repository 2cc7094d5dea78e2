export const SERIES_LIST_VIEW = "series";

/** The list of all series, with one of them open. */
export function seriesListHref(seriesId?: string): string {
  const query = new URLSearchParams({ view: SERIES_LIST_VIEW });
  if (seriesId) query.set("series", seriesId);
  return `/fleet/orders?${query}`;
}
