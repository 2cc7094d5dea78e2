/*
 * Puts the state of the order beside the button that leads to its review. Until the fleet's
 * settings are known the button is off, and the place of the costs shows either that they are
 * loading or a failure with a way to retry.
 */
import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { OrderSubmitButton } from "./order-submit-button";

type InternalReviewBarProps = {
  /** The fleet's settings are known, so that its order can be checked. */
  policyReady: boolean;
  settingsLoading: boolean;
  settingsError: unknown;
  onRetrySettings: () => void;
  onReview: () => void;
  /**
   * Works on top of the settings: either one is enough to turn the button off.
   */
  disabled?: boolean;
  isContinuing?: boolean;
  /** What the order costs. */
  children?: ReactNode;
};

/** The foot of the form for a fleet's own order. */
export function InternalReviewBar({
  policyReady,
  settingsLoading,
  settingsError,
  onRetrySettings,
  onReview,
  disabled = false,
  isContinuing = false,
  children,
}: InternalReviewBarProps) {
  const t = useTranslations("dashboardPlaceOrder");
  const tSettings = useTranslations("settingsPage.fleetSettings");
  // The order of the checks matters. Known settings win, so an error beside them does not hide the
  // costs. Loading comes before the error, so a retry shows the spinner and not the old failure.
  // With neither loading nor an error the spinner shows as well.
  const state = () => {
    if (policyReady) return children;
    if (settingsLoading || !settingsError) {
      return (
        <p role="status" className="flex items-center gap-2 text-sm text-trovela-grey">
          <Spinner className="size-4" />
          {tSettings("loading")}
        </p>
      );
    }
    return <LoadFailure inline message={tSettings("loadError")} onRetry={onRetrySettings} />;
  };
  return (
    <div className="flex items-center gap-x-4 gap-y-2 px-6 py-3 max-sm:flex-col max-sm:items-stretch">
      <div className="min-w-0 flex-1">{state()}</div>
      <div className="w-60 shrink-0 max-sm:w-full">
        <OrderSubmitButton
          label={t("internalCtaReview")}
          onClick={onReview}
          disabled={disabled || !policyReady}
          isContinuing={isContinuing}
        />
      </div>
    </div>
  );
}
