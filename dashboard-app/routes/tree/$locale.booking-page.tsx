/*
 * Loads the booking page from the router context before rendering, then joins it with the locale
 * of the path and the options of the search. A failed load shows the root error screen.
 */
import { createFileRoute } from "@tanstack/react-router";
import { BOOKING_PRESENTATION_DEFAULT, resolveBookingPresentation } from "#app/customers/booking-pages/presentation";
import { PublicFleetBookingPage } from "#app/customers/public-booking";
import { loadBookingPage } from "../application/load-booking-page";
import { RootErrorScreen } from "../screens/error-screen";
import { bookingPageSearch, useSearchValues } from "../search";

/** What a fleet's own host shows at the path of a language. */
export const Route = createFileRoute("/$locale/booking-page")({
  loader: ({ context }) => loadBookingPage(context),
  errorComponent: RootErrorScreen,
  component: FleetPortalPage,
});

function FleetPortalPage() {
  const { locale } = Route.useParams();
  const { slug, bookingPage } = Route.useLoaderData();
  // Invite and connect are taken out first, so what remains is presentation to be resolved against
  // the defaults. A missing connect counts as false.
  const { invite, connect = false, ...presentation } = useSearchValues(bookingPageSearch);
  return (
    <PublicFleetBookingPage
      locale={locale}
      slug={slug}
      initialBookingPage={bookingPage}
      inviteToken={invite}
      connectRequested={connect}
      presentation={resolveBookingPresentation(presentation, BOOKING_PRESENTATION_DEFAULT)}
      tenantHost
    />
  );
}
