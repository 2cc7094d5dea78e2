/*
 * Lists the fixed plans and turns a click on one into a plan change, an evaluation or a checkout.
 * Plans and subscription are read together, and the page shows a waiting or failed state until
 * both are there. The subscription then gives the interval, the running flag and the trial, which
 * steer the cards, choose() and the two dialogs. A checkout leaves the page for an address from
 * the service, with the ways back built beforehand.
 */
import { useState } from "react";
import { formatTmsDate, planChangeSearch } from "#app/plans-payments/contract";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { useDashboardPlatform } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { NotRead, readTogether } from "#app/runtime/reading";
import { FleetTabHeader } from "#app/runtime/records";
import { useSearchValues } from "#app/runtime/search";
import type { FleetSubscriptionPlan } from "#sdk/gen/payments/v1/fleet_subscription_billing_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import type { PlanBilling } from "#ui/logistics";
import { toast } from "#ui/toast";
import { CancelSubscriptionDialog } from "./cancel-subscription-dialog";
import { ChangePlanDialog } from "./change-plan-dialog";
import { FleetPlanCard } from "./fleet-plan-card";
import {
  isActiveSubscription,
  useCreateFleetCheckout,
  useFleetSubscription,
  useFleetSubscriptionPlans,
  useStartFleetEvaluation,
} from "./fleet-subscription-hooks";
import { localizedPlanCopy } from "./plan-copy";
import { buildPlansReturnUrl } from "./plans-return-url";
import { useFleetCheckoutReturn } from "./use-fleet-checkout-return";

const INTERVALS: readonly PlanBilling[] = ["monthly", "annual"];

/** The fixed plans, for fleets that cannot conclude a contract yet. */
export function FleetSubscriptionPlans() {
  const t = useTranslations("billingPage.fleetSubscription");
  const tPlan = useTranslations("fleetPlan.plans");
  const locale = useLocale();
  const { billing, upgradePlan } = useSearchValues(planChangeSearch);
  const { capabilities } = useDashboardPlatform();
  const { organizationId, canManageBilling } = useResolvedFleetBillingOrganization();
  // Without a resolved organization the id is blank. Both queries are disabled for a blank id, so
  // no request goes out for an unknown fleet.
  const fleetId = organizationId ?? "";
  // Without knowing the running subscription, a fleet could book a second one.
  const reading = readTogether({
    plans: useFleetSubscriptionPlans(fleetId),
    subscription: useFleetSubscription(fleetId),
  });
  const checkout = useCreateFleetCheckout();
  const evaluation = useStartFleetEvaluation();
  // Holds the interval from the link until the user picks another. It may be undefined, because
  // the subscription that supplies the fallback is not loaded yet at this point.
  const [chosenInterval, setInterval] = useState(billing);
  const [target, setTarget] = useState<FleetSubscriptionPlan | null>(null);
  const [isCancelling, setCancelling] = useState(false);
  // Has to come before the early return below, since React needs the same hooks in the same order
  // at each render.
  useFleetCheckoutReturn({ organizationId });

  if (!reading.data) {
    const waiting = <Skeleton className="min-h-80 w-full rounded-2xl" />;
    return <NotRead of={reading} failed={tPlan("loadFailed")} waiting={waiting} />;
  }
  const { plans, subscription: current } = reading.data;
  // The user's pick or the link goes first, then the interval of the subscription, then monthly. A
  // fleet on an annual plan thus sees annual prices unless something else was asked for.
  const interval = chosenInterval ?? (current?.billingInterval === "annual" ? "annual" : "monthly");
  // The free plan can be active without being paid for. Leaving it out sends such a fleet to a
  // checkout rather than to a plan change.
  const isRunning = isActiveSubscription(current) && current?.planId !== "free";
  // A fleet that never had a subscription counts as able to start a trial.
  const canStartTrial = current?.trialAvailable ?? true;
  const canCheckout = capabilities.hostedBillingSessions && canManageBilling;
  // Permission is looked at first. With it, missing hosted billing sessions are the one obstacle
  // left, and the text says so.
  const notPossible = canManageBilling ? tPlan("onlyOnTheWeb") : tPlan("noPermission");

  const onError = () => toast.error(t("errors.checkoutSetup"));
  // Stops before anything is tracked or sent when no checkout is possible, and gives the same
  // reason as the cards.
  function startCheckout(plan: FleetSubscriptionPlan) {
    if (!canCheckout) {
      toast.error(notPossible);
      return;
    }
    const { id: planId, currency } = plan;
    // Shared by both events below, so that the selection and the start of the checkout can be
    // compared. Trial days count as 0 once the trial is used up.
    const chosen = {
      plan_id: planId,
      billing_interval: interval,
      trial_days: canStartTrial ? plan.trialPeriodDays : 0,
      currency,
    };
    trackEvent("plan_selected", chosen);
    const back = { locale, planId, billingInterval: interval };
    // Only the success address asks for the session id, which finalizing a checkout needs. A
    // cancelled one has nothing to finalize.
    const request = {
      organizationId: fleetId,
      planId,
      billingInterval: interval,
      successUrl: buildPlansReturnUrl({ ...back, state: "success", includeCheckoutSessionId: true }),
      cancelUrl: buildPlansReturnUrl({ ...back, state: "cancel" }),
      locale,
    };
    checkout.mutate(request, {
      onSuccess({ checkoutUrl }) {
        // An address must begin with http: or https:, in upper or lower case. Anything else, such
        // as a relative path, ends in the setup error before the start is tracked or the page is
        // left.
        if (!/^https?:/i.test(checkoutUrl)) {
          onError();
          return;
        }
        // Sent before the address changes and marked as such, because leaving the page could cut
        // off an event still on its way.
        trackEvent("subscription_checkout_started", chosen, { beforeNavigate: true });
        window.location.assign(checkoutUrl);
      },
      onError,
    });
  }
  // Running comes first: a paying fleet gets the confirmation dialog for an evaluation plan as
  // well. Only fleets without a paid plan start an evaluation or a checkout directly.
  const choose = (plan: FleetSubscriptionPlan) => {
    if (isRunning) setTarget(plan);
    else if (plan.billingModel === "evaluation") {
      evaluation.mutate({ organizationId: fleetId, planId: plan.id }, { onError });
    } else startCheckout(plan);
  };

  // Cancelling is offered to a running fleet that may manage billing and has no end date yet. The
  // same end date keeps the cards from offering a plan change, so a subscription about to end is
  // neither cancelled again nor switched.
  return (
    <div className="flex flex-col parts-6">
      <FleetTabHeader
        title={tPlan("title")}
        description={current?.cancelAt && tPlan("endsOn", { date: formatTmsDate(current.cancelAt, locale, "long") })}
        actions={
          isRunning &&
          !current?.cancelAt &&
          canManageBilling && (
            <Button variant="outline" size="chat" onClick={() => setCancelling(true)}>
              {tPlan("cancel")}
            </Button>
          )
        }
      />
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame of its own. */}
      <div role="group" aria-label={tPlan("interval")} className="flex gap-2">
        {INTERVALS.map((one) => (
          <Button
            key={one}
            variant="outline"
            size="chat"
            aria-pressed={interval === one}
            onClick={() => setInterval(one)}
          >
            {tPlan(one)}
          </Button>
        ))}
      </div>
      {!canCheckout && !isRunning && <p className="text-sm text-trovela-grey">{notPossible}</p>}
      <div className="grid gap-4 md:grid-cols-2 xl:grid-cols-3">
        {plans.map((plan) => (
          <FleetPlanCard
            key={plan.id}
            plan={plan}
            interval={interval}
            subscription={current}
            isRunning={isRunning}
            isSuggested={upgradePlan === plan.id}
            canStartTrial={canStartTrial}
            canCheckout={canCheckout}
            canChangePlan={canManageBilling && !current?.cancelAt}
            isBusy={checkout.isPending || evaluation.isPending}
            notPossible={notPossible}
            onChoose={() => choose(plan)}
          />
        ))}
      </div>
      <ChangePlanDialog
        organizationId={fleetId}
        target={target}
        name={target ? localizedPlanCopy(target, locale).name : ""}
        interval={interval}
        onClose={() => setTarget(null)}
      />
      <CancelSubscriptionDialog
        organizationId={fleetId}
        isOpen={isCancelling}
        cancelAt={current?.cancelAt}
        periodEnd={current?.currentPeriodEnd}
        onClose={() => setCancelling(false)}
      />
    </div>
  );
}
