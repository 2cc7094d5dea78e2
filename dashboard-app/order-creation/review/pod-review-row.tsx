/*
 * Shows the required proofs as chips, or a line of text when there are none to show.
 */
import { type PodPolicy, podRequirementKeys } from "#app/transport-documents/proof-policy";
import { useTranslations } from "#ui/environment";
import { ReviewCard } from "../components/frame/review-card";
import { PodRequirementChips } from "../proof/pod-requirement-chips";

/** Which proof of the delivery the driver brings. */
export function PodReviewRow({ policy }: { policy: PodPolicy | undefined }) {
  const t = useTranslations("dashboardOrderConfirm.podReview");
  const tForm = useTranslations("dashboardPlaceOrder");
  // An undefined policy differs from one without requirements: the first shows the summary of the
  // fleet's default, the second says that proof is disabled. Only a policy with at least one
  // requirement gets chips.
  return (
    <ReviewCard className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
      <h3 className="font-medium text-[15px]">{t("heading")}</h3>
      {policy && podRequirementKeys(policy).length > 0 ? (
        <PodRequirementChips value={policy} />
      ) : (
        <span className="text-sm text-trovela-grey">{policy ? t("disabled") : tForm("fleetPodDefaultSummary")}</span>
      )}
    </ReviewCard>
  );
}
