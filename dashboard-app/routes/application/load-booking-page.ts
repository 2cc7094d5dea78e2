import { notFound } from "@tanstack/react-router";
import type { RouterContext } from "../guards/router-context";

/** The booking page of the fleet on whose host one is. It ends the navigation where there is none. */
export async function loadBookingPage({ hostContext, queryClient }: RouterContext) {
  if (hostContext.kind !== "fleetPortal") throw notFound();
  const { slug } = hostContext;
  const { publicFleetBookingPageQueryOptions } = await import("#app/customers/public-booking");
  const bookingPage = await queryClient.fetchQuery(publicFleetBookingPageQueryOptions(slug));
  if (!bookingPage?.enabled) throw notFound();
  return { slug, bookingPage };
}
