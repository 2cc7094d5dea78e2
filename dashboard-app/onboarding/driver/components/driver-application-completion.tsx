/*
 * Shows a driver whose application is waiting how far it has come, as a title, a text and a list
 * of three steps. The review state chooses the texts and one of two step lists; the marks depend
 * only on the position in the list. Refreshing is left to the parent through onRefresh, and a link
 * leads to the account selection.
 */
import { Check, Circle, CircleDot } from "lucide-react";
import { ACCOUNT_SELECT_MANUAL_MODE, buildAccountSelectPath, DashboardLink, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn, Spinner } from "#ui/foundation";

export type DriverReviewState = "submitted" | "under_review" | "activation_verification";

type DriverApplicationCompletionProps = {
  reviewState: DriverReviewState;
  isRefreshing: boolean;
  onRefresh: () => void;
};

/**
 * Each state maps to its title key and description key, in that order, because the component
 * destructures them by position.
 */
const TEXTS = {
  submitted: ["pendingTitle", "pendingDescription"],
  under_review: ["underReviewTitle", "underReviewDescription"],
  activation_verification: ["activationPendingTitle", "activationPendingDescription"],
} as const;

const REVIEW_STEPS = ["progressDocsLabel", "progressReviewLabel", "progressApprovedLabel"] as const;
/**
 * Has three labels, like REVIEW_STEPS, since the marks are assigned by index: done, current, still
 * to come.
 */
const ACTIVATION_STEPS = [
  "activationProgressPayoutLabel",
  "activationProgressTaxLabel",
  "activationProgressReadyLabel",
] as const;

/** The first is done, the second is going on, the third is still to come. */
const MARKS = [Check, CircleDot, Circle];

/** What somebody sees who has handed in everything and waits for the platform. */
export function DriverApplicationCompletion({
  reviewState,
  isRefreshing,
  onRefresh,
}: DriverApplicationCompletionProps) {
  const t = useTranslations("driverOnboarding.completion");
  const { locale } = useDashboardLocation();
  const [title, description] = TEXTS[reviewState];
  // "submitted" and "under_review" share one list and differ only in title and description. The
  // highlighted step is the second one in both.
  const steps = reviewState === "activation_verification" ? ACTIVATION_STEPS : REVIEW_STEPS;
  return (
    <section className="flex flex-col gap-6 rounded-2xl bg-white p-6 shadow-xs">
      <div role="status" className="flex flex-col gap-1">
        <h2 className="font-semibold text-xl">{t(title)}</h2>
        <p className="text-trovela-grey">{t(description)}</p>
      </div>
      <ol className="flex flex-col gap-3">
        {steps.map((step, index) => {
          // Index 0 gives Check, 1 gives CircleDot and 2 gives Circle. The fallback keeps a longer
          // list rendering, with further steps marked as still to come.
          const Mark = MARKS[index] ?? Circle;
          return (
            <li
              key={step}
              aria-current={index === 1 ? "step" : undefined}
              className={cn("flex items-center gap-3", index === 1 ? "font-semibold" : "text-trovela-grey")}
            >
              <Mark aria-hidden="true" className={cn("size-5", index === 0 && "text-green-text")} />
              {t(step)}
            </li>
          );
        })}
      </ol>
      <div className="flex flex-wrap gap-2">
        <Button size="sm" disabled={isRefreshing} onClick={onRefresh}>
          {isRefreshing && <Spinner />}
          {t("refreshCta")}
        </Button>
        <DashboardLink
          href={buildAccountSelectPath({ locale, mode: ACCOUNT_SELECT_MANUAL_MODE })}
          className={buttonVariants({ variant: "outline", size: "sm" })}
        >
          {t("primaryCta")}
        </DashboardLink>
      </div>
    </section>
  );
}
