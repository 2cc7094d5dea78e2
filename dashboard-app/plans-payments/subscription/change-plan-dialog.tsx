/*
 * Confirms a switch to another plan, sends it and names the day it takes effect if the answer has
 * one. The target doubles as the open state: the parent opens the dialog by setting a plan and
 * closes it by going back to null in onClose. A failed change shows an error and leaves the dialog
 * open for another try.
 */
import { formatTmsDate } from "#app/plans-payments/contract";
import type { FleetSubscriptionPlan } from "#sdk/gen/payments/v1/fleet_subscription_billing_pb";
import { useLocale, useTranslations } from "#ui/environment";
import type { PlanBilling } from "#ui/logistics";
import { ConfirmDialog } from "#ui/overlays";
import { toast } from "#ui/toast";
import { useChangeFleetPlan } from "./fleet-subscription-hooks";

type ChangePlanDialogProps = {
  organizationId: string;
  target: FleetSubscriptionPlan | null;
  /**
   * Localized by the parent already, and blank while there is no target.
   */
  name: string;
  /**
   * The interval picked on the plans page, which may differ from the one the subscription runs on.
   */
  interval: PlanBilling;
  onClose: () => void;
};

/** Asks once more before a running subscription gets another plan. */
export function ChangePlanDialog({ organizationId, target, name, interval, onClose }: ChangePlanDialogProps) {
  const t = useTranslations("billingPage.fleetSubscription");
  const tPlan = useTranslations("fleetPlan.plans");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const change = useChangeFleetPlan();
  const confirm = () => {
    // Without a target the dialog is closed, so there is nothing to confirm and no plan id to
    // send.
    if (!target) return;
    change.mutate(
      { organizationId, targetPlanId: target.id, billingInterval: interval },
      {
        onSuccess: ({ planChange }) => {
          // Both the change and its date may be missing from the answer. The toast then says that
          // the change was accepted, without naming a day.
          const date = planChange?.effectiveAt && formatTmsDate(planChange.effectiveAt, locale, "long");
          toast.success(date ? t("toast.planChangeScheduled", { date }) : t("toast.planChangeAccepted"));
          onClose();
        },
        onError: () => toast.error(t("errors.planChange")),
      },
    );
  };
  return (
    <ConfirmDialog
      open={target !== null}
      title={tPlan("changeTitle", { plan: name })}
      description={tPlan("changeText")}
      cancelLabel={tCommon("cancel")}
      confirmLabel={t("actions.switchPlan")}
      isPending={change.isPending}
      onConfirm={confirm}
      onClose={onClose}
    />
  );
}
