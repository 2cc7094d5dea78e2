/*
 * Joins the booking form, the transport offer and the price quote into one object for a page or
 * card to draw from, and adds the steps that the customer walks through. The form is set up first,
 * because its stops, vehicle and extras feed both the transport offer and the quote. Submitting
 * hands the current price to the form and, if the booking does not go through, leads the customer
 * to the step and field with the problem. The controls for going back and on exist only in the
 * funnel layout.
 */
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
  // At the first step the index is 0, so this reads steps[-1], which is undefined; nextStep is
  // undefined in the same way at the last step. goTo ignores such a target, and isFinalStep is
  // derived from it.
  const previousStep = steps[index - 1];
  const nextStep = steps[index + 1];

  function goTo(target: BookingStep | undefined): void {
    if (!target) return;
    setStep(target);
    // The button that was pressed may be gone; the keyboard goes on where the customer does.
    focusLater('[aria-current="step"]');
  }

  async function submit(): Promise<void> {
    const price = quote.quote;
    const accepted = price && { quoteId: price.quoteId, quotedAmountCents: price.amountCents };
    if (await booking.submit({ quote: accepted })) return;
    // After a refusal by the server both may be empty; then neither step nor focus moves. Both
    // belong to the render in which submit was called, the same one that booking.submit has
    // checked.
    const problem = booking.validation.firstErrorKey ?? (booking.shipmentIssue && "vehicle");
    const place = problem && stepOfBookingError(problem);
    if (place) setStep(place);
    if (problem) focusLater('[aria-invalid="true"]', '[aria-current="step"]');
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
            onBack: () => goTo(previousStep),
            isFinalStep: nextStep === undefined,
            canContinue: canContinueBookingStep(step, booking),
            onContinue: () => goTo(nextStep),
          }
        : undefined,
    startAnew() {
      booking.resetForNewBooking();
      setStep("route");
    },
  };
}

export type BookingSurface = ReturnType<typeof useBookingSurface>;

/** Leads the keyboard to the first of these that is there once the change is drawn. */
const focusLater = (...selectors: string[]) =>
  requestAnimationFrame(async () => {
    const found = selectors.map((selector) => document.querySelector<HTMLElement>(selector));
    // The order of the selectors decides, not the order in the document: an invalid field wins
    // over the current step.
    const element = found.find((candidate) => candidate !== null);
    element?.focus();
    // The step above is still closing, which would draw this one out of sight.
    const closing = document.getAnimations().filter((animation) => animation instanceof CSSTransition);
    // A cancelled transition rejects its promise. With Promise.all, that would skip the scrolling
    // below.
    await Promise.allSettled(closing.map(({ finished }) => finished));
    element?.scrollIntoView({ block: "nearest" });
  });
