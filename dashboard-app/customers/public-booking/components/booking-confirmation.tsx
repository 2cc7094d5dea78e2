/*
 * Tells the customer that the booking was sent, with its order reference, a tracking link where
 * there is one, and a button to start another booking. Once mounted, it moves the focus to the
 * message; children, if given, stand below the card.
 */
import { CircleCheck } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import { formatOrderReference } from "#app/orders";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants } from "#ui/foundation";
import type { SubmittedBooking } from "../data/use-public-booking-form";

type BookingConfirmationProps = {
  booking: SubmittedBooking;
  onNewBooking: () => void;
  children?: ReactNode;
};

/** The order is on its way to the fleet. */
export function BookingConfirmation({ booking, onNewBooking, children }: BookingConfirmationProps) {
  const t = useTranslations("fleetBookingPage.public.booked");
  // Points at the message block, whose tabIndex of -1 lets code focus it without making it a stop
  // for the Tab key.
  const message = useRef<HTMLDivElement>(null);
  // The form is gone, and the keyboard with it.
  useEffect(() => message.current?.focus(), []);
  const isWebAddress = /^https?:\/\//i.test(booking.trackingUrl);
  return (
    <div className="mx-auto flex w-full max-w-lg flex-col gap-4">
      <section className="flex flex-col items-center gap-4 rounded-2xl bg-white p-6 text-center sm:p-8">
        <CircleCheck aria-hidden="true" className="size-12 text-green-text" />
        <div ref={message} role="status" tabIndex={-1} className="flex flex-col gap-2 outline-none">
          <h1 className="font-semibold text-2xl">{t("title")}</h1>
          <p className="text-trovela-grey">{t("description")}</p>
          <p className="text-sm">
            {t("reference")}: <b className="font-semibold">{formatOrderReference(booking.orderId)}</b>
          </p>
        </div>
        <div className="flex flex-wrap justify-center gap-2">
          {isWebAddress && (
            <a
              href={booking.trackingUrl}
              target="_blank"
              rel="noreferrer"
              className={buttonVariants({ size: "sm", className: "px-4" })}
            >
              {t("track")}
            </a>
          )}
          <Button variant="outline" size="sm" className="px-4" onClick={onNewBooking}>
            {t("again")}
          </Button>
        </div>
      </section>
      {children}
    </div>
  );
}
