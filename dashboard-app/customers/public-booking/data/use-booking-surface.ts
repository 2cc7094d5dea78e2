import { useState } from "react";
import {
  type BookingPresentation,
  bookingContentIncludesTransport,
  type FleetBookingPageView,
} from "#app/customers/booking-pages";
import { type BookingStep, bookingSteps, canContinueBookingStep, stepOfBookingError } from "../rules/booking-steps";
import { useBookingTransport } from "./use-booking-transport";
import { usePublicBookingForm } from "./use-public-booking-form";
import { usePublicBookingQuote } from "./use-public-booking-quote";

export type BookingSurfaceInput = {
  slug: string;
  initialBookingPage: FleetBookingPageView;
  locale: string;
  presentation: BookingPresentation;
  autoOpenStopPin?: () => boolean;
};

/** Everything behind a booking form, whether it stands on the fleet's page or inside another web site. */
export function useBookingSurface({ slug, presentation, ...options }: BookingSurfaceInput) {
  const { content, layout } = presentation;
  const booking = usePublicBookingForm(slug, {
    ...options,
    includeTransport: bookingContentIncludesTransport(content),
  });
  const transport = useBookingTransport(slug, booking, content);
  const { quoteMode, allowVehicleSelection } = options.initialBookingPage;
  const quote = usePublicBookingQuote({
    target: { slug },
    quoteMode: bookingContentIncludesTransport(content) ? quoteMode : "off",
    allowVehicleSelection,
    stops: booking.stops,
    selectedVehicleTypeId: booking.selectedVehicleTypeId,
    selectedExtras: booking.selectedExtras,
  });

  const steps = bookingSteps(content);
  const [step, setStep] = useState<BookingStep>("route");
  const index = steps.indexOf(step);
  const previousStep = steps[index - 1];
  const nextStep = steps[index + 1];

  async function submit(): Promise<void> {
    const price = quote.quote;
    const accepted = price && { quoteId: price.quoteId, quotedAmountCents: price.amountCents };
    if (await booking.submit({ quote: accepted })) return;
    const problem = booking.validation.firstErrorKey ?? (booking.shipmentIssue && "vehicle");
    const place = problem && stepOfBookingError(problem);
    if (place) setStep(place);
    if (problem) focusFirstMistake();
  }

  return {
    booking,
    transport,
    quote,
    steps,
    step,
    setStep,
    submit,
    funnel:
      layout === "funnel"
        ? {
            previousStep,
            onBack: () => previousStep && setStep(previousStep),
            isFinalStep: nextStep === undefined,
            canContinue: canContinueBookingStep(step, booking),
            onContinue: () => nextStep && setStep(nextStep),
          }
        : undefined,
    startAnew() {
      booking.resetForNewBooking();
      setStep("route");
    },
  };
}

export type BookingSurface = ReturnType<typeof useBookingSurface>;

/** Once the messages are there. */
const focusFirstMistake = () =>
  requestAnimationFrame(() => document.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus());
