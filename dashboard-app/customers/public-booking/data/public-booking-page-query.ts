import { queryOptions } from "@tanstack/react-query";
import { fetchPublicFleetBookingPage } from "#app/customers/booking-pages";

const FRESH_MS = 30_000;

/** A fleet's booking page as anybody sees it; null where there is none. */
export const publicFleetBookingPageQueryOptions = (slug: string) =>
  queryOptions({
    queryKey: ["fleet-booking", "public-page", slug],
    queryFn: ({ signal }) => fetchPublicFleetBookingPage(slug, signal),
    staleTime: FRESH_MS,
    meta: { silent: true },
  });
