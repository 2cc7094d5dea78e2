/*
 * Draws the booking form as a compact card for embedding in another web site. All state comes from
 * the booking surface; the card merely switches between the form with its price and footer, and
 * the confirmation once a booking is submitted. Starting anew from the confirmation empties the
 * booking and so brings the form back.
 */
import type { BookingPresentation, FleetBookingPageView } from "#app/customers/booking-pages";
import { useTranslations } from "#ui/environment";
import { Logo } from "#ui/media";
import { BookingConfirmation } from "../components/booking-confirmation";
import { BookingFlowFooter } from "../components/booking-flow-footer";
import { BookingPriceEstimate } from "../components/booking-price-estimate";
import { BookingSections } from "../components/booking-sections";
import { StopPinDialog } from "../components/stop-pin-dialog";
import { useCardHeight } from "../data/host-page";
import { useBookingSurface } from "../data/use-booking-surface";

type BookingCardProps = {
  slug: string;
  initialBookingPage: FleetBookingPageView;
  locale: string;
  presentation: BookingPresentation;
};

/** The booking form that a fleet puts into its own web site. */
export function BookingCard({ slug, initialBookingPage: page, locale, presentation }: BookingCardProps) {
  const t = useTranslations("fleetBookingPage.public.estimate");
  // No autoOpenStopPin goes in, so the form takes it as false when the stops change. The card has
  // no map beside it, and exact spots are set in the StopPinDialog.
  const surface = useBookingSurface({ slug, initialBookingPage: page, locale, presentation });
  // The funnel is undefined in other layouts, and the footer gets it as it is. The price area
  // depends on quote.enabled: a price that is merely missing still shows a hint there.
  const { booking, quote, funnel } = surface;
  useCardHeight();
  return (
    <main className="flex flex-col gap-4 bg-trovela-creme p-3 text-trovela-navy sm:p-4">
      {booking.submittedBooking ? (
        <BookingConfirmation booking={booking.submittedBooking} onNewBooking={surface.startAnew} />
      ) : (
        <>
          <h1 className="sr-only">{page.title}</h1>
          <BookingSections surface={surface} presentation={presentation} />
          <div className="flex flex-wrap items-center justify-end gap-x-6 gap-y-3">
            {quote.enabled && (
              <div className="min-w-0 flex-1 basis-48">
                <BookingPriceEstimate
                  locale={locale}
                  state={quote}
                  fallbackHint={quote.ready ? t("unavailable") : t("hint")}
                  compact
                />
              </div>
            )}
            <BookingFlowFooter isSubmitting={booking.isSubmitting} accentColor={page.accentColor} funnel={funnel} />
          </div>
          <StopPinDialog booking={booking} />
        </>
      )}
      <Logo className="h-5 self-end opacity-70" />
    </main>
  );
}
