/*
 * Loads a fleet's booking page together with the texts of one language and renders the card in its
 * own locale layout. The path has no locale, so the layout that other pages get from the locale
 * branch is set up here.
 */
import { createFileRoute } from "@tanstack/react-router";
import { EMBED_PRESENTATION_DEFAULT, resolveBookingPresentation } from "#app/customers/booking-pages/presentation";
import { BookingCard } from "#app/customers/public-booking";
import { loadDashboardTexts } from "../application/dashboard-texts";
import { loadBookingPage } from "../application/load-booking-page";
import { RootErrorScreen } from "../screens/error-screen";
import { LocaleRootLayout } from "../screens/locale-root-layout";
import { bookingCardSearch } from "../search";

/** A fleet's booking card, for other web sites. */
export const Route = createFileRoute("/embed")({
  // Turns the parsed search back into text parameters, so a number such as 300 is read as "300".
  // The result keys the loader, which runs again when it changes.
  loaderDeps: ({ search }) => bookingCardSearch(new URLSearchParams(search as Record<string, string>)),
  // The locale falls back to German when the search names none.
  async loader({ context, deps: { locale = "de", ...presentation } }) {
    // Neither load needs the other, so they run together.
    const [page, texts] = await Promise.all([loadBookingPage(context), loadDashboardTexts(locale)]);
    return {
      ...page,
      locale,
      texts,
      presentation: resolveBookingPresentation(presentation, EMBED_PRESENTATION_DEFAULT),
    };
  },
  errorComponent: RootErrorScreen,
  component: EmbeddedCard,
});

function EmbeddedCard() {
  const { slug, bookingPage, locale, texts, presentation } = Route.useLoaderData();
  return (
    <LocaleRootLayout locale={locale} texts={texts}>
      <BookingCard slug={slug} initialBookingPage={bookingPage} locale={locale} presentation={presentation} />
    </LocaleRootLayout>
  );
}
