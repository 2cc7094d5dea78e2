import { ConnectError } from "@connectrpc/connect";
import { externalTmsExistingOrderId, isRefusalForInput, orderOfAttempt, orderRefusalReason } from "#app/orders";
import { CardFormError } from "#app/plans-payments/cards";
import { CreateOrderWorkflowBusyError, classifyClientError, isStorageUnavailable, refusedFor } from "#app/runtime";
import type { SeriesBlocker } from "#app/tours/series/rules";
import { isAttachmentUploadUnavailableError } from "#app/transport-documents";
import { InternalOrderPricingError, isInternalQuoteError } from "../rules/internal-pricing";
import { SeriesBlockedError } from "../rules/order-repetition";
import { cargoInsuranceRejection, quoteErrorKind, requiresRequote } from "../rules/quote-errors";
import { OrderPaymentError, PricingAuthorityError, SubmissionError, type SubmissionTextKey } from "./submission-error";

type FailureTextKey =
  | SubmissionTextKey
  | "submitAlreadyInProgress"
  | "storageUnavailable"
  | "alreadyPlaced"
  | "serviceAreaUnavailable"
  | "externalTourExists"
  | "documentAttachmentUploadUnavailable"
  | "volumeCeilingReached"
  | "commitmentRequired"
  // Texts of the order form.
  | "internalPricing.expired"
  | "internalFleetVehicleAssignmentError"
  | "transportChoice.shipment.doesNotFit";

/** What becomes of the attempt: it goes on with the next press, or another one takes its place. */
type FollowUp = "keep" | "rotate" | "rotateAndRequote" | "discardAttachments";

export type SubmissionFailure = {
  /** A catalogue text, or the words of whoever refused. */
  text: { key: FailureTextKey } | { own: string } | { seriesBlocker: SeriesBlocker };
  followUp: FollowUp;
  /** The screen itself shows what is wrong. */
  isQuiet?: boolean;
  insurance?: "invalid" | "not_offered";
  /** An order that already stands for the same tour. */
  existingOrderId?: string;
};

/** What a failed submission means for the user and for the next attempt. */
export function submissionFailure(error: unknown, { isInternal }: { isInternal: boolean }): SubmissionFailure {
  const failure = (key: FailureTextKey, followUp: FollowUp = "rotate"): SubmissionFailure => ({
    text: { key },
    followUp,
  });
  const requote = isInternal ? "rotate" : "rotateAndRequote";
  if (error instanceof CreateOrderWorkflowBusyError) return failure("submitAlreadyInProgress", "keep");
  if (error instanceof PricingAuthorityError) return failure("quoteUnavailable", requote);
  if (error instanceof SubmissionError) return failure(error.textKey, "keep");
  if (error instanceof SeriesBlockedError) return { text: { seriesBlocker: error.blocker }, followUp: "keep" };
  if (error instanceof OrderPaymentError) return paymentFailure(error, requote);
  if (isStorageUnavailable(error)) return failure("storageUnavailable", "keep");

  const reason = orderRefusalReason(error);
  if (reason === "shipment_vehicle_fit") {
    return { ...failure("transportChoice.shipment.doesNotFit"), isQuiet: true };
  }
  const insurance = isInternal ? undefined : cargoInsuranceRejection(error);
  if (insurance && insurance !== "mismatch") return { ...failure("submitError"), isQuiet: true, insurance };

  if (isInternal && (isInternalQuoteError(error) || error instanceof InternalOrderPricingError)) {
    return failure("internalPricing.expired");
  }
  if (requiresRequote(error)) return failure("quoteUnavailable", requote);
  if (refusedFor(error, "ORDER_OUTSIDE_SERVICE_AREA", "SERVICE_AREA_UNAVAILABLE")) {
    return failure("serviceAreaUnavailable", requote);
  }
  if (reason === "vehicle_booking_conflict") return failure("internalFleetVehicleAssignmentError");
  if (isInternal) {
    const existingOrderId = externalTmsExistingOrderId(error);
    if (reason === "external_tms_tour_exists") {
      return { ...failure("externalTourExists"), ...(existingOrderId && { existingOrderId }) };
    }
    if (isAttachmentUploadUnavailableError(error)) {
      return failure("documentAttachmentUploadUnavailable", "discardAttachments");
    }
    if (reason === "volume_ceiling_reached") return failure("volumeCeilingReached");
    if (reason === "commitment_required") return failure("commitmentRequired");
  }
  // An order that was placed under this intent elsewhere, of which no record is left here, must not get a second one.
  const placedOrderId = orderOfAttempt(error);
  if (placedOrderId) return { ...failure("alreadyPlaced", "keep"), existingOrderId: placedOrderId };
  const isOver = isRefusalForInput(error) || quoteErrorKind(error) === "idempotency_key_reused";
  return { text: ownText(error), followUp: isOver ? "rotate" : "keep" };
}

/** Why nobody knows yet whether a payment has arrived; nothing when the attempt is over. */
export function paymentCheckFailure(error: unknown): SubmissionTextKey | "submitAlreadyInProgress" | undefined {
  if (submissionFailure(error, { isInternal: false }).followUp !== "keep") return undefined;
  if (error instanceof CreateOrderWorkflowBusyError) return "submitAlreadyInProgress";
  const cause = error instanceof OrderPaymentError ? error.cause : error;
  return cause instanceof SubmissionError ? cause.textKey : "paymentStatusUnavailable";
}

/** What a service answers about an order is meant for its user; what a broken connection says is not. */
function ownText(error: unknown): SubmissionFailure["text"] {
  const isAnswer = error instanceof ConnectError && classifyClientError(error) === "expected";
  return isAnswer && error.rawMessage ? { own: error.rawMessage } : { key: "submitError" };
}

function paymentFailure({ cause, fallbackKey, isReleased }: OrderPaymentError, requote: FollowUp): SubmissionFailure {
  const followUp = isReleased ? requote : "keep";
  if (cause instanceof SubmissionError) return { text: { key: cause.textKey }, followUp };
  if (cause instanceof CardFormError) return { text: { own: cause.message }, followUp };
  return { text: { key: fallbackKey }, followUp };
}
