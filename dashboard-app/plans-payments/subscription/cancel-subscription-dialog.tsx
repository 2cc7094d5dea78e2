/*
 * Asks for confirmation, cancels the subscription and reports the result in a toast. A call can
 * succeed and still carry an outcome that means nothing was cancelled, so the outcome is checked
 * first and the end date second. The dialog closes by itself only when both are there; otherwise
 * it stays open with an error.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { formatTmsDate } from "#app/plans-payments/contract";
import { FleetBillingScheduleOutcome } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { ConfirmDialog } from "#ui/overlays";
import { toast } from "#ui/toast";
import { useCancelFleetSubscription } from "./fleet-subscription-hooks";

type CancelSubscriptionDialogProps = {
  organizationId: string;
  isOpen: boolean;
  /** When the subscription ends, as far as it is known already. */
  cancelAt: Timestamp | undefined;
  /**
   * Serves the question alone. The success toast names the date of the cancellation, not this one.
   */
  periodEnd: Timestamp | undefined;
  onClose: () => void;
};

const { SCHEDULED, ALREADY_SCHEDULED, PROVIDER_MISSING } = FleetBillingScheduleOutcome;

/**
 * The rest is called known to keep the dates from before the call apart from those in the answer.
 */
export function CancelSubscriptionDialog({ organizationId, isOpen, onClose, ...known }: CancelSubscriptionDialogProps) {
  const t = useTranslations("billingPage.fleetSubscription");
  const tPlan = useTranslations("fleetPlan.plans");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const cancel = useCancelFleetSubscription();
  const confirm = () =>
    cancel.mutate(
      { organizationId },
      {
        onSuccess: ({ outcome, subscription }) => {
          // An earlier cancellation counts as success as well, because the subscription ends
          // either way. Only the toast differs.
          if (outcome !== SCHEDULED && outcome !== ALREADY_SCHEDULED) {
            toast.error(
              t(outcome === PROVIDER_MISSING ? "errors.cancelProviderMissing" : "errors.cancelNotApplicable"),
            );
            return;
          }
          // The date in the answer goes first. The one known beforehand steps in when the answer
          // has no subscription or no date.
          const end = subscription?.cancelAt ?? known.cancelAt;
          if (!end) {
            toast.error(t("errors.cancelBoundaryMissing"));
            return;
          }
          const date = formatTmsDate(end, locale, "long");
          const isNews = outcome === SCHEDULED;
          toast.success(t(isNews ? "toast.cancellationScheduled" : "toast.cancellationAlreadyScheduled", { date }));
          onClose();
        },
        onError: () => toast.error(t("errors.cancel")),
      },
    );
  // An unknown period end switches the question to the wording without a date.
  const date = known.periodEnd ? formatTmsDate(known.periodEnd, locale, "long") : "";
  return (
    <ConfirmDialog
      open={isOpen}
      title={tPlan("cancelTitle")}
      description={date ? tPlan("cancelText", { date }) : tPlan("cancelTextOpen")}
      cancelLabel={tCommon("cancel")}
      confirmLabel={tPlan("cancel")}
      isPending={cancel.isPending}
      onConfirm={confirm}
      onClose={onClose}
    />
  );
}
