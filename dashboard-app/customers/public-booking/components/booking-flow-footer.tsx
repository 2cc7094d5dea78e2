/*
 * Shows the buttons that lead through the booking. Inside a funnel, continue stands there until
 * the final step; on that step, or without a funnel, submit takes its place.
 */
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { accentStyle } from "../rules/accent-color";

/**
 * The submit button names its form by this id and so works outside the form element, which must
 * carry the same id.
 */
export const BOOKING_FORM_ID = "fleet-public-booking-form";

/** Where a customer stands among the steps. */
export type BookingFunnel = {
  previousStep?: string | undefined;
  onBack: () => void;
  isFinalStep: boolean;
  canContinue: boolean;
  onContinue: () => void;
};

type BookingFlowFooterProps = {
  isSubmitting: boolean;
  accentColor: string;
  /** Missing where everything stands on one form. */
  funnel?: BookingFunnel | undefined;
};

/** The way on, and back. */
export function BookingFlowFooter({ isSubmitting, accentColor, funnel }: BookingFlowFooterProps) {
  const t = useTranslations("fleetBookingPage.public");
  // Shared by continue and submit, whose different keys make React mount a new button. A reused
  // element could turn into a submit button during the click on continue and send the form.
  const look = { className: "h-12 min-w-40 max-sm:flex-1", style: accentStyle(accentColor) };
  return (
    <div className="flex gap-2 max-sm:w-full">
      {funnel?.previousStep && (
        <Button variant="outline" className="h-12" disabled={isSubmitting} onClick={funnel.onBack}>
          {t("flow.back")}
        </Button>
      )}
      {funnel && !funnel.isFinalStep ? (
        <Button {...look} key="continue" disabled={!funnel.canContinue} onClick={funnel.onContinue}>
          {t("flow.continue")}
        </Button>
      ) : (
        <Button
          {...look}
          key="submit"
          type="submit"
          form={BOOKING_FORM_ID}
          disabled={isSubmitting}
          // Whoever sends with the keyboard may have to press again.
        >
          {isSubmitting && <Spinner className="size-4" />}
          {isSubmitting ? t("form.submitting") : t("form.submit")}
        </Button>
      )}
    </div>
  );
}
