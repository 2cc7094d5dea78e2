/*
 * Puts together the review cards that a fleet's own order has and others do not. They read from
 * one draft, and changes to the goods or the series go back to the parent as patches through
 * updateDraft. The card for repeating appears only if the draft already has a series.
 */
import { useLocale } from "#ui/environment";
import { ReviewCard } from "../components/frame/review-card";
import { LateOrderRepeatSection } from "../components/order-repeat";
import { internalOrderRequest } from "../payment/internal-order-request";
import { draftPodPolicy } from "../rules/draft-attachments";
import type { OrderDraft } from "../rules/order-draft";
import { suggestedSeriesLabel } from "../rules/order-repetition";
import { DriverReviewRow } from "./driver-review-row";
import { PodReviewRow } from "./pod-review-row";
import { ReviewGoodsAllocations } from "./review-goods-allocations";
import { VolumeCeilingNotice } from "./volume-ceiling-notice";

type InternalReviewCardsProps = {
  draft: OrderDraft;
  organizationId: string;
  /**
   * Takes a patch, so a card hands over just the fields that it changes.
   */
  updateDraft: (patch: Partial<OrderDraft>) => void;
  /** Says which goods are not shared out among the stops. */
  showsSplitIssues: boolean;
  /**
   * Called whenever the shares of the goods change; the parent then takes back showsSplitIssues.
   */
  onSplit: () => void;
  disabled: boolean;
};

/** What only a fleet decides for an order of its own: who drives, what is unloaded where, whether it repeats. */
export function InternalReviewCards(props: InternalReviewCardsProps) {
  const { draft, organizationId, updateDraft, showsSplitIssues, onSplit, disabled } = props;
  // Goes into the order request from which the label of a series is suggested.
  const locale = useLocale();
  return (
    <>
      <VolumeCeilingNotice organizationId={organizationId} />
      <ReviewGoodsAllocations
        draft={draft}
        onChange={(change) => {
          // The marks go away with the first correction and come back if the next press on the
          // button still finds goods that are not shared out.
          onSplit();
          updateDraft(change);
        }}
        showsIssues={showsSplitIssues}
        disabled={disabled}
      />
      <DriverReviewRow draft={draft} />
      {draft.series && (
        <ReviewCard>
          <LateOrderRepeatSection
            series={draft.series}
            scheduledAt={draft.scheduledAt}
            suggestedLabel={suggestedSeriesLabel(internalOrderRequest(draft, { organizationId, locale }))}
            disabled={disabled}
            onChange={(series) => updateDraft({ series })}
          />
        </ReviewCard>
      )}
      <PodReviewRow policy={draftPodPolicy(draft)} />
    </>
  );
}
