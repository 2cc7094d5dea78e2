/*
 * Handles a failed submission from its message to the state of the draft. The returned function
 * logs the error, has submissionFailure decide what it means, shows and passes on the text, and
 * only then replaces the intent, so the user does not wait for the clean-up to learn what
 * happened. With the follow-up "keep" the draft retains its createIntentId, and the next press
 * goes on with the same attempt.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useCompanyRulesBlockToast } from "#app/fleet/company-rules";
import { type CreateOrderIdentity, retireCreateOrderRecovery, useDashboardRouter } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { PRICE_ESTIMATE_KEY } from "../data/use-price-estimate";
import { newCreateOrderIntentId } from "../rules/create-order-intent";
import { draftAttachmentFields } from "../rules/draft-attachments";
import type { OrderDraft } from "../rules/order-draft";
import type { QuoteSnapshot } from "../rules/quote";
import type { OrderInReview } from "./reviewed-order";
import { type SubmissionFailure, submissionFailure } from "./submission-failure";

export type FailureReportOptions = {
  updateDraft: (patch: Partial<OrderDraft>) => void;
  refreshQuote: () => Promise<QuoteSnapshot | undefined>;
  onError: (message: string | undefined) => void;
  onCargoInsuranceRejected: (rejection: "invalid" | "not_offered", valueCents: number) => void;
};

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/** Says why an order was not placed, and readies its draft for the next attempt. */
export function useFailureReport({
  draft,
  isInternal,
  postOrderRedirectPath,
  updateDraft,
  refreshQuote,
  onError,
  onCargoInsuranceRejected,
}: FailureReportOptions & Pick<OrderInReview, "draft" | "isInternal" | "postOrderRedirectPath">) {
  const t = useTranslations("dashboardOrderConfirm");
  const tForm = useTranslations("dashboardPlaceOrder");
  const tShipment = useTranslations("transportChoice.shipment");
  const tSeries = useTranslations("series.order");
  const router = useDashboardRouter();
  const queryClient = useQueryClient();
  const showBlock = useCompanyRulesBlockToast();

  // Picks the catalogue along with the text: blockers, shipment and form texts live in catalogues
  // of their own, and the remaining keys belong to dashboardOrderConfirm. An empty own text falls
  // back to the general submit error.
  function textOf(text: SubmissionFailure["text"]): string {
    if ("seriesBlocker" in text) return tSeries(`blockers.${text.seriesBlocker}`);
    if ("own" in text) return text.own || t("submitError");
    switch (text.key) {
      case "transportChoice.shipment.doesNotFit":
        return tShipment("doesNotFit");
      case "internalPricing.expired":
      case "internalFleetVehicleAssignmentError":
        return tForm(text.key);
      default:
        return t(text.key);
    }
  }

  /** Ends an attempt that the platform has refused, so that the next one counts as new. */
  async function rotateIntent(attempt: CreateOrderIdentity, followUp: SubmissionFailure["followUp"]): Promise<void> {
    const warn = (text: string, error: unknown) => console.warn(`[order-confirm] ${text}`, { error: messageOf(error) });
    const discards = followUp === "discardAttachments";
    try {
      // The new intent and the emptied attachment fields go out in one patch, so the next attempt
      // does not start with the attachment that failed. For other follow-ups the spread of false
      // adds nothing.
      updateDraft({ createIntentId: newCreateOrderIntentId(), ...(discards && draftAttachmentFields([])) });
    } catch (error) {
      warn(
        discards ? "failed to clear unavailable document attachment" : "failed to rotate rejected create intent",
        error,
      );
      // The draft may still carry the old intent here, so its recovery record is left in place and
      // no new price is fetched.
      return;
    }
    // Retires the attempt that was passed in, since the draft has a new intent by now. A failure
    // is only logged, and the new quote is still fetched.
    await retireCreateOrderRecovery(attempt).catch((error) =>
      warn(`failed to retire ${discards ? "document attachment" : "rejected"} create intent`, error),
    );
    if (followUp !== "rotateAndRequote") return;
    // Drops cached estimates that no mounted component is using, so that an old price does not
    // come back from the cache. Those in use stay.
    queryClient.removeQueries({ queryKey: PRICE_ESTIMATE_KEY, type: "inactive" });
    await refreshQuote().catch((error) => warn("failed to refresh quote after rejected create intent", error));
  }

  return async (error: unknown, attempt: CreateOrderIdentity): Promise<void> => {
    console.warn("[order-confirm] failed to submit order", { error: messageOf(error) });
    const { text, followUp, isQuiet, insurance, existingOrderId } = submissionFailure(error, { isInternal });
    // A text from showBlock replaces that of the failure and holds back the toast below, but still
    // reaches onError.
    const blocked = showBlock(error);
    const message = blocked ?? textOf(text);
    if (!isQuiet && !blocked) {
      // The button appears for whichever failure names an existing order, be it an external tour
      // or an order already placed under this intent.
      const open = existingOrderId && {
        children: t("externalTourExistsOpen"),
        onClick: () => void router.push(`${postOrderRedirectPath}?orderId=${encodeURIComponent(existingOrderId)}`),
      };
      toast.error(message, open ? { actionProps: open } : undefined);
    }
    // Called for quiet failures too, which only go without the toast.
    onError(message);
    // A draft without an insured value reports 0 cents.
    if (insurance) onCargoInsuranceRejected(insurance, draft.cargoInsuranceValueCents ?? 0);
    if (followUp !== "keep") await rotateIntent(attempt, followUp);
  };
}
