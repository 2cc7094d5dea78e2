/*
 * Chooses the status label, colours, headline and subtitle for an order. The cases are tried from
 * top to bottom and the first that applies returns, so their order is their priority: an offer, an
 * outstanding payment, an exception, a specific cancellation, the driver's wording, the handling
 * state, then the general texts. Moving a case changes what viewers read when several apply at
 * once.
 */
import { internalExceptionBanner, type OrderDetailViewerKind, orderCancellationPresentation } from "#app/orders";
import type { InternalOrderDispatchView } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { type OrderState, useOrderStateLabel } from "../use-order-state";

type OrderHeadlineInput = {
  order: Order;
  state: OrderState;
  ops: InternalOrderDispatchView | undefined;
  viewerKind: OrderDetailViewerKind;
  /** A partner asks for an answer first; what the order lacks concerns the fleet that offers it. */
  isOffered: boolean;
  /** Another fleet's order cannot go to one more partner. */
  isForeign: boolean;
};

/** The words and colours at the top of an order's drawer. What matters most comes first. */
export function useOrderHeadline({ order, state, ops, viewerKind, isOffered, isForeign }: OrderHeadlineInput) {
  const t = useTranslations();
  const labelOf = useOrderStateLabel();
  const { presentation, isAwaitingPayment, handling } = state;
  const { toneClass, badgeClass, progressClass } = presentation;
  // The starting point for each case, spread first so that the fields after it override it.
  const look = { statusLabel: labelOf(state), toneClass, badgeClass, progressClass };
  if (isOffered) {
    return {
      ...look,
      statusLabel: t("carrierEngagement.status.offered"),
      headline: t("carrierEngagement.from", { name: order.carrierEngagement?.contractorName ?? "" }),
      subtitle: undefined,
    };
  }
  if (isAwaitingPayment) {
    return {
      ...look,
      headline: t("orderHandling.paymentPending"),
      subtitle: t("orderHandling.paymentPendingDescription"),
    };
  }
  // An exception replaces the colours as well as the texts, but the status label stays. Without a
  // dispatch view there is no banner here.
  const banner = internalExceptionBanner(ops?.exception);
  if (banner) {
    return {
      ...look,
      toneClass: banner.toneClass,
      badgeClass: banner.badgeClass,
      progressClass: banner.progressClass,
      headline: t(`orderSheet.${banner.titleKey}`),
      subtitle: t(`orderSheet.${banner.descriptionKey}`),
    };
  }
  // An order without a cancellation leaves these three undefined, and the presentation is still
  // worked out from its status.
  const { kind: reasonCode, reason, cancelledBy } = order.cancellation ?? {};
  const cancellation = orderCancellationPresentation({
    status: order.status,
    viewer: viewerKind,
    reasonCode,
    reason,
    cancelledBy,
  });
  if (cancellation.hasSpecificLifecycleCopy) {
    return {
      ...look,
      headline: t(`orderLifecycle.${cancellation.reasonLabelKey}`),
      subtitle: t(`orderLifecycle.${cancellation.partyLabelKey}`),
    };
  }
  const { status, trackingStage, statusLabelKey, headlineKey } = presentation;
  // Both kinds of driver get their own wording, except for the internal exception headline, which
  // falls through to the cases below.
  const isDriver = viewerKind === "fleet-driver" || viewerKind === "independent-driver";
  // Whoever drives reads what he does next, not how the search for him goes.
  if (isDriver && /^(tracking|internal)\./.test(headlineKey) && headlineKey !== "internal.headline.exception") {
    // While a driver is still being searched for, the label is replaced too. Headline and subtitle
    // go by the tracking stage if there is one, otherwise by the status.
    const isSearching = statusLabelKey === "tracking.finding_driver.label";
    return {
      ...look,
      ...(isSearching && { statusLabel: t("orderSheetDriver.status.pending") }),
      headline: t(
        `orderSheetDriver.${trackingStage ? (`tracking.${trackingStage}.headline` as const) : (`headline.${status}` as const)}`,
      ),
      subtitle: t(
        `orderSheetDriver.${trackingStage ? (`tracking.${trackingStage}.subtitle` as const) : (`subtitle.${status}` as const)}`,
      ),
    };
  }
  if (handling) return { ...look, headline: t(handling.statusKey), subtitle: t(handling.subtitleKey) };
  // The headline stays, but the subtitle about assigning is dropped, as this viewer can't pass the
  // order on.
  if (isForeign && presentation.subtitleKey === "internal.subtitle.needsAssignment") {
    return { ...look, headline: t(`orderSheet.${presentation.headlineKey}`), subtitle: undefined };
  }
  // A cancelled order shows its raw reason as the subtitle if there is one; an empty reason falls
  // back to the usual text because of the ||.
  return {
    ...look,
    headline: t(`orderSheet.${presentation.headlineKey}`),
    subtitle:
      (cancellation.isCancelled && cancellation.rawReasonFallback) || t(`orderSheet.${presentation.subtitleKey}`),
  };
}
