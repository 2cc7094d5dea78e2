/*
 * Combines the progress of an order with text keys and tone classes into what a screen shows.
 * orderStatusPresentation asks orderTrackingProgress for the stage and falls back to texts about
 * awaited tracking if there is none. A tracked order then passes through applyCompletedOutcome,
 * which can replace texts and colours but leaves the bar alone.
 */
import type { ExecutionOutcome } from "./execution-outcome";
import { type OrderProgress, orderStatusTone, orderTrackingProgress, segmentsReached } from "./order-progress";
import type { EnumToken, OrderStatusKey, TrackingStageKey } from "./order-status";
import { lifecycleToneClasses, type ToneClasses, untrackedProgressClass } from "./order-tones";

/** Keys of the `orderSheet` texts. */
type StageText<Part extends string> = `tracking.${TrackingStageKey}.${Part}` | `outcome.${ExecutionOutcome}.${Part}`;

/** How the state of an order shows: texts, colours and progress. */
export type OrderStatusPresentation<
  Label extends string = `status.${OrderStatusKey}` | StageText<"label">,
  Headline extends string = "awaitingTracking.headline" | StageText<"headline">,
  Subtitle extends string = "awaitingTracking.subtitle" | StageText<"subtitle">,
> = ToneClasses &
  OrderProgress & {
    status: OrderStatusKey;
    /**
     * Missing as long as the order is untracked.
     */
    trackingStage?: TrackingStageKey;
    statusLabelKey: Label;
    headlineKey: Headline;
    subtitleKey: Subtitle;
  };

export type StatusPresentationInput = {
  status: OrderStatusKey;
  trackingStage?: EnumToken;
  outcome?: ExecutionOutcome;
};

export function orderStatusPresentation({
  status,
  trackingStage,
  outcome,
}: StatusPresentationInput): OrderStatusPresentation {
  const tracked = orderTrackingProgress({ status, trackingStage });
  // Completed and cancelled orders always count as tracked, so no outcome is lost by returning
  // early here.
  if (!tracked) {
    // The order of the spreads matters: progressClass has to follow the tone's classes to replace
    // theirs. The bar has no segment reached.
    return {
      status,
      statusLabelKey: `status.${status}`,
      headlineKey: "awaitingTracking.headline",
      subtitleKey: "awaitingTracking.subtitle",
      ...lifecycleToneClasses[orderStatusTone(status).tone],
      progressClass: untrackedProgressClass,
      ...segmentsReached(0),
    };
  }
  // Takes tone and stage out, so that segments holds just the three fields of the bar.
  const { tone, trackingStage: stage, ...segments } = tracked;
  return applyCompletedOutcome(
    {
      status,
      trackingStage: stage,
      statusLabelKey: `tracking.${stage}.label`,
      headlineKey: `tracking.${stage}.headline`,
      subtitleKey: `tracking.${stage}.subtitle`,
      ...lifecycleToneClasses[tone],
      ...segments,
    },
    outcome,
  );
}

/** An order that ended otherwise than by a plain delivery says so, and asks for a look. */
export function applyCompletedOutcome<Label extends string, Headline extends string, Subtitle extends string>(
  presentation: OrderStatusPresentation<Label, Headline, Subtitle>,
  outcome: ExecutionOutcome | undefined,
): OrderStatusPresentation<
  Label | `outcome.${ExecutionOutcome}.label`,
  Headline | `outcome.${ExecutionOutcome}.headline`,
  Subtitle | `outcome.${ExecutionOutcome}.subtitle`
> {
  // An outcome given for an order that is still in transit changes nothing.
  if (!outcome || presentation.status !== "completed") return presentation;
  // The later entries win: the tone of finding_driver and the outcome's texts replace those of the
  // delivery, while the count of 4 segments stays from the presentation.
  return {
    ...presentation,
    ...lifecycleToneClasses.finding_driver,
    statusLabelKey: `outcome.${outcome}.label`,
    headlineKey: `outcome.${outcome}.headline`,
    subtitleKey: `outcome.${outcome}.subtitle`,
  };
}
