/*
 * Renders the booking questions, either as a stepper where one step is open at a time or as plain
 * sections under each other. The surface supplies both the data and the order: `steps` decides
 * which questions appear, and each id picks its label, summary and fields from lookups built on
 * every render. In the funnel layout the stepper reports a chosen step back through `setStep`,
 * while the other layout ignores `step` and the summaries. The contact fields sit in the form
 * element, whose submit event runs the surface's `submit`. Afterwards `submitErrorKey` decides
 * whether an alert appears below the questions.
 */
import type { FormEvent, ReactNode } from "react";
import type { BookingPresentation } from "#app/customers/booking-pages";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import type { BookingSurface } from "../data/use-booking-surface";
import type { BookingErrorKey } from "../data/use-public-booking-form";
import { type BookingStep, stepOfBookingError } from "../rules/booking-steps";
import { type BookingValidation, type BookingValidationKey, shortBookingAddress } from "../rules/public-booking-form";
import { BookingContactFields } from "./booking-contact-fields";
import { BOOKING_FORM_ID } from "./booking-flow-footer";
import { BookingRouteFields } from "./booking-route-fields";
import { BookingStepper } from "./booking-stepper";
import { BookingTransportFields } from "./booking-transport-fields";

/**
 * Keys in this list take their text from `errors.*` and always raise the alert under the
 * questions. Any other key is read from `validation.*`, so "monthFull" becomes `errors.monthFull`.
 * Adding a key here needs a matching `errors` text.
 */
const FAILURES = [
  "submit",
  "rateLimited",
  "monthFull",
  "invalid",
  "vehicleRequired",
  "shipmentRequired",
  "goodsInvalid",
] as const;
type Failure = (typeof FAILURES)[number];
/**
 * The list is widened to strings because `includes` on the literal tuple would accept only its own
 * members, not every `BookingErrorKey`.
 */
const isFailure = (key: BookingErrorKey): key is Failure => (FAILURES as readonly string[]).includes(key);

/** The text for whatever keeps a booking from being sent. */
export const bookingErrorMessageKey = (key: BookingErrorKey) =>
  isFailure(key) ? (`errors.${key}` as const) : (`validation.${key}` as const);

/** Fields say themselves what is wrong with them; the route does not. */
const isRouteMistake = (key: BookingValidationKey, { errors }: BookingValidation) =>
  stepOfBookingError(key) === "route" && errors.has(key);

type BookingSectionsProps = { surface: BookingSurface; presentation: BookingPresentation; twoColumns?: boolean };

/** The questions of a booking: one after another, or all on one form. */
export function BookingSections({ surface, presentation, twoColumns = false }: BookingSectionsProps) {
  const t = useTranslations("fleetBookingPage.public");
  const { booking, transport, steps, step, setStep, submit } = surface;
  const { bookingPage, validation, hasAttemptedSubmit, submitErrorKey, pickupAddress, dropoffAddress } = booking;
  // Both ends must be filled in before the route gets a summary; one address alone gives none.
  const isRouteKnown = pickupAddress !== "" && dropoffAddress !== "";
  const extrasCount = Object.keys(booking.extrasState.selected).length;
  // Stays undefined until a submit was attempted, so nobody is told about empty fields before
  // having had a chance to fill them in.
  const fieldError = (key: BookingValidationKey) =>
    hasAttemptedSubmit && validation.errors.has(key) ? t(`validation.${key}`) : undefined;

  // Elements for all three steps are created here, but only those whose id is in `steps` get
  // rendered.
  const content: Record<BookingStep, ReactNode> = {
    route: <BookingRouteFields booking={booking} />,
    vehicle: <BookingTransportFields booking={booking} transport={transport} content={presentation.content} />,
    contact: (
      <form
        id={BOOKING_FORM_ID}
        noValidate
        className="flex flex-col gap-4"
        onSubmit={(event: FormEvent) => {
          // Without this the browser would send the form itself and load a new page, losing what
          // was entered.
          event.preventDefault();
          submit();
        }}
      >
        <BookingContactFields
          idPrefix="fleet-booking"
          twoColumns={twoColumns}
          form={booking.form}
          updateForm={booking.updateForm}
          requireCustomerEmail={bookingPage?.requireCustomerEmail ?? false}
          collectReference={bookingPage?.collectReference ?? false}
          fieldError={fieldError}
        />
      </form>
    ),
  };
  // `labelOf` and `summaryOf` may be called above their place because function declarations are
  // hoisted; as arrow constants they would fail here.
  const sections = steps.map((id) => ({ id, label: labelOf(id), summary: summaryOf(id), content: content[id] }));

  // The vehicle step also covers the goods, so it is titled after the goods when no vehicle has to
  // be chosen.
  function labelOf(id: BookingStep): string {
    if (id !== "vehicle") return t(`steps.${id}`);
    return booking.transportRequirement.vehicleRequired ? t("transport.title") : t("steps.goods");
  }

  function summaryOf(id: BookingStep): string | undefined {
    if (id === "route" && isRouteKnown) {
      return `${shortBookingAddress(pickupAddress)} → ${shortBookingAddress(dropoffAddress)}`;
    }
    // The contact step never has a summary, and chosen extras are mentioned only together with a
    // vehicle.
    if (id !== "vehicle" || !transport.selectedVehicle) return undefined;
    // With no extras this is `false` instead of a text that counts zero.
    const extras = extrasCount > 0 && t("flow.extrasSelected", { count: extrasCount });
    return joinFacts([transport.selectedVehicle.name, extras]);
  }

  // The alert shows a listed failure in any case, but a validation key only if it belongs to the
  // route step and `validation.errors` still holds it. Mistakes in the contact fields are left to
  // `fieldError`.
  return (
    <div className="flex flex-col gap-3">
      {presentation.layout === "funnel" ? (
        <BookingStepper steps={sections} activeStep={step} onStepSelect={setStep} />
      ) : (
        sections.map(({ id, label, content: fields }) => (
          <section
            key={id}
            aria-labelledby={`booking-section-${id}`}
            className="rounded-2xl border border-trovela-creme-dark/70 bg-white p-4 sm:p-5"
          >
            <h2 id={`booking-section-${id}`} className="mb-3 font-semibold text-lg">
              {label}
            </h2>
            {fields}
          </section>
        ))
      )}
      {submitErrorKey && (isFailure(submitErrorKey) || isRouteMistake(submitErrorKey, validation)) && (
        <p
          role="alert"
          className="rounded-lg border border-red-border bg-red-surface px-4 py-3 text-red-strong text-sm"
        >
          {t(bookingErrorMessageKey(submitErrorKey))}
        </p>
      )}
    </div>
  );
}
