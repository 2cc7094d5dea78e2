/*
 * Chooses the texts, colours and progress segments that head the drawer of an order. A pending
 * order seen from the marketplace is described by its pickup timing, an internal one by its
 * lifecycle phase, and the rest by the general status presentation. The outcome is applied last,
 * on top of whichever was chosen. The order of the checks matters, since a marketplace context
 * wins over isInternalOrder.
 */
import type { ExecutionOutcome } from "./execution-outcome";
import { type OrderLifecyclePhase, type OrderPhaseInput, resolveOrderLifecyclePhase } from "./order-phase";
import { segmentsReached } from "./order-progress";
import { type OrderStatusKey, trackingStageKey } from "./order-status";
import {
  applyCompletedOutcome,
  type OrderStatusPresentation,
  orderStatusPresentation,
} from "./order-status-presentation";
import { phaseToneClasses, pickupToneClasses, type ToneClasses } from "./order-tones";
import { type PickupTiming, pickupTimingPresentation } from "./pickup-timing";

type TimingToken = PickupTiming["labelToken"];
type CustomerPresentation = OrderStatusPresentation;

/** How the state of an order shows in its drawer; the keys are those of the `orderSheet` texts. */
export type OrderDetailPresentation = OrderStatusPresentation<
  | CustomerPresentation["statusLabelKey"]
  | `internal.status.${OrderLifecyclePhase}`
  | `marketplaceOffer.status.${TimingToken}`,
  CustomerPresentation["headlineKey"] | `internal.headline.${OrderLifecyclePhase}` | "marketplaceOffer.headline",
  | CustomerPresentation["subtitleKey"]
  | `internal.subtitle.${OrderLifecyclePhase}`
  | `marketplaceOffer.subtitle.${TimingToken}`
>;

export type OrderDetailPresentationInput = OrderPhaseInput & {
  status: OrderStatusKey;
  /** Set where carriers look at what the marketplace offers them: "capturedClaim" once the fleet has taken it. */
  lifecycleContext?: string;
  pickupTimingBucket?: string;
  isInternalOrder?: boolean;
  outcome?: ExecutionOutcome;
};

export function orderDetailPresentation(input: OrderDetailPresentationInput): OrderDetailPresentation {
  return applyCompletedOutcome(presentationBeforeOutcome(input), input.outcome);
}

function presentationBeforeOutcome(input: OrderDetailPresentationInput): OrderDetailPresentation {
  const { status, trackingStage, lifecycleContext } = input;
  // The marketplace wording lasts only while the order is pending; once it is accepted, the
  // branches below take over even if the context is still set.
  if (lifecycleContext && status === "pending") {
    const { state, labelToken } = pickupTimingPresentation(input.pickupTimingBucket);
    const statusLabelKey = `marketplaceOffer.status.${labelToken}` as const;
    if (lifecycleContext === "capturedClaim") {
      // The label has to follow the spread, or the general one would replace it. Headline,
      // subtitle and colours stay those of the tracking stage.
      return { ...orderStatusPresentation({ status, trackingStage }), statusLabelKey };
    }
    return {
      status,
      trackingStage: trackingStageKey(trackingStage),
      statusLabelKey,
      headlineKey: "marketplaceOffer.headline",
      subtitleKey: `marketplaceOffer.subtitle.${labelToken}`,
      ...pickupToneClasses[state],
      ...segmentsReached(1),
    };
  }
  if (!input.isInternalOrder) return orderStatusPresentation({ status, trackingStage });
  // key and statusKey are taken out here so that the rest holds only what may be spread into the
  // result. The status returned is the caller's, not the phase's.
  const { key, statusKey, trackingStageKey: stage, ...segments } = resolveOrderLifecyclePhase(input);
  return { status, trackingStage: stage, ...internalOrderStatusPresentation(key), ...segments };
}

/** Texts and colours of one phase, also for the chips of series and tours. */
export function internalOrderStatusPresentation(phase: OrderLifecyclePhase): ToneClasses & {
  statusLabelKey: `internal.status.${OrderLifecyclePhase}`;
  headlineKey: `internal.headline.${OrderLifecyclePhase}`;
  subtitleKey: `internal.subtitle.${OrderLifecyclePhase}`;
} {
  // The phase becomes part of each key, so a new phase needs its three texts as well as an entry
  // in phaseToneClasses.
  return {
    statusLabelKey: `internal.status.${phase}`,
    headlineKey: `internal.headline.${phase}`,
    subtitleKey: `internal.subtitle.${phase}`,
    ...phaseToneClasses[phase],
  };
}
