/*
 * Condenses the current booking into a short list of route, pickup time, vehicle, extras and
 * price. Everything is derived from the props on each render, so the summary follows the form
 * without state of its own. Rows that do not apply are left out, whereas a missing pickup or
 * drop-off address shows as a dash so that the route keeps its shape.
 */
import type { ReactNode } from "react";
import { platformDate } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import type { PublicBooking } from "../data/use-public-booking-form";
import type { BookingQuoteState } from "../data/use-public-booking-quote";
import { fromIsoDate, isImmediateBookingSchedule, shortBookingAddress } from "../rules/public-booking-form";
import { BookingPriceEstimate } from "./booking-price-estimate";

type BookingSummaryProps = {
  booking: PublicBooking;
  vehicleName: string | undefined;
  /** Missing where no extras are offered. */
  extrasCount: number | undefined;
  /**
   * The price row needs both `enabled` and `ready`; until then it is absent altogether.
   */
  quote: BookingQuoteState;
};

/** What is about to be ordered, in a few lines. */
export function BookingSummary({ booking, vehicleName, extrasCount, quote }: BookingSummaryProps) {
  const t = useTranslations("fleetBookingPage.public");
  const tOrder = useTranslations("dashboardPlaceOrder");
  const locale = useLocale();
  const { stops, schedule, bookingPage } = booking;
  // The first stop is the pickup, and the rest pattern copies the others into a new array.
  const [pickup, ...others] = stops;
  // `pop` takes the last stop off that copy, so `booking.stops` stays as it is and `others` keeps
  // only the stops in between. With a single stop the drop-off is undefined and shows as a dash.
  const dropoff = others.pop();
  // Stops still without an address are not counted: for A, B, a blank one and D, `others` is B and
  // the blank, which makes 1.
  const wayCount = others.filter(({ address }) => address.trim()).length;
  // Worked out on every render, though it is shown only for a pickup that is not immediate.
  const day = fromIsoDate(schedule.scheduledDate).toLocaleDateString(locale, {
    weekday: "short",
    day: "numeric",
    month: "short",
  });
  // An `extrasCount` of 0 still gives a row, saying that none were chosen; only undefined removes
  // it. The pickup row depends on the booking page allowing scheduled orders.
  return (
    <section aria-labelledby="booking-summary-title" className="flex flex-col gap-3 text-sm">
      <h2 id="booking-summary-title" className="font-semibold text-lg">
        {t("summary.title")}
      </h2>
      <dl className="flex flex-col gap-2">
        <SummaryRow label={t("summary.route")}>
          <span className="block">{shortBookingAddress(pickup?.address ?? "") || "—"}</span>
          {wayCount > 0 && <span className="block text-trovela-grey">{t("summary.stops", { count: wayCount })}</span>}
          <span className="block">→ {shortBookingAddress(dropoff?.address ?? "") || "—"}</span>
        </SummaryRow>
        {bookingPage?.allowScheduledOrders && (
          <SummaryRow label={t("summary.pickup")}>
            {isImmediateBookingSchedule(schedule, platformDate())
              ? tOrder("scheduleTimeNow")
              : joinFacts([day, schedule.selectedTime])}
          </SummaryRow>
        )}
        {vehicleName && <SummaryRow label={t("transport.title")}>{vehicleName}</SummaryRow>}
        {extrasCount !== undefined && (
          <SummaryRow label={t("extras.title")}>
            {extrasCount > 0 ? t("flow.extrasSelected", { count: extrasCount }) : t("flow.extrasNone")}
          </SummaryRow>
        )}
        {quote.enabled && quote.ready && (
          <SummaryRow label={t("summary.price")}>
            <BookingPriceEstimate locale={locale} state={quote} fallbackHint={t("estimate.unavailable")} compact />
          </SummaryRow>
        )}
      </dl>
      <p className="text-trovela-grey text-xs">{t("summary.dispatch")}</p>
    </section>
  );
}

/**
 * The label column is fixed so that the rows line up. The zero minimum width on the value column
 * lets a long address wrap instead of stretching the grid.
 */
const SummaryRow = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="grid grid-cols-[7rem_minmax(0,1fr)] gap-3">
    <dt className="text-trovela-grey">{label}</dt>
    <dd className="min-w-0 break-words">{children}</dd>
  </div>
);
