/*
 * Shows one plan as a card and works out its price notes, its button and whether that button can
 * be pressed. The parent supplies the fleet's rights and state and decides in onChoose what a
 * press does. From these the card derives whether the plan is current, scheduled, on trial or
 * emphasised, and the same flags then steer the label, the action and the look, which keeps them
 * in step.
 */
import { ArrowRight, ExternalLink } from "lucide-react";
import { formatTmsMoney } from "#app/plans-payments/contract";
import { buildPublicSiteUrl, DashboardLink } from "#app/runtime";
import type { FleetSubscription, FleetSubscriptionPlan } from "#sdk/gen/payments/v1/fleet_subscription_billing_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { type PlanBilling, PlanCard } from "#ui/logistics";
import { isActiveSubscription } from "./fleet-subscription-hooks";
import { localizedPlanCopy } from "./plan-copy";

type FleetPlanCardProps = {
  plan: FleetSubscriptionPlan;
  interval: PlanBilling;
  subscription: FleetSubscription | null | undefined;
  /** The fleet pays for a plan. */
  isRunning: boolean;
  /** A link has brought the user here for this plan. */
  isSuggested: boolean;
  canStartTrial: boolean;
  canCheckout: boolean;
  canChangePlan: boolean;
  /**
   * The parent sets this for all cards at once while a checkout or an evaluation is being started,
   * so a second plan cannot be chosen meanwhile.
   */
  isBusy: boolean;
  /**
   * The reason shown as the button's title when the user cannot buy.
   */
  notPossible: string;
  onChoose: () => void;
};

/** One of the fixed plans with what can be done about it. */
export function FleetPlanCard({ plan, interval, subscription, ...props }: FleetPlanCardProps) {
  const { isRunning, canStartTrial } = props;
  const t = useTranslations("billingPage.fleetSubscription");
  const locale = useLocale();
  const money = (cents: bigint) => formatTmsMoney(cents, plan.currency, locale);
  const copy = localizedPlanCopy(plan, locale);
  // A subscription that is over marks no plan as the current one.
  const isCurrent = subscription?.planId === plan.id && isActiveSubscription(subscription);
  // A plan that is already scheduled gets a disabled button, so the same change is not requested
  // twice.
  const isScheduled = subscription?.scheduledPlanChange?.targetPlanId === plan.id;
  const isEvaluation = plan.billingModel === "evaluation";
  const isUsageOnly = plan.billingModel === "usage_only";
  // Trial days on the plan are not enough: the fleet must still have its trial, and the plan must
  // not be the current one.
  const showsTrial = plan.trialPeriodDays > 0 && canStartTrial && !isCurrent;
  const isEmphasised = !isCurrent && (plan.popular || props.isSuggested);

  // Usage-only plans have a fixed note. Others need configured billing and an amount above zero,
  // so a plan without an overage price does not advertise one of nothing.
  const overageNote = () => {
    if (isUsageOnly) return t("billing.paygBillableOrderNote");
    if (!plan.billingConfigured || plan.overageAmountCents <= 0n) return undefined;
    return t("billing.overageNotePerOrder", { amount: money(plan.overageAmountCents) });
  };
  // Undefined for plans with a fixed price, whose monthly and annual amounts go to the card
  // separately.
  const customPrice = () => {
    if (isEvaluation) return t("billing.evaluationPrice");
    return isUsageOnly ? t("billing.usagePricePerOrder", { amount: money(plan.usageAmountCents) }) : undefined;
  };
  // The first match wins. A paying fleet therefore reads "switch" even where a trial would be
  // open, while a fleet on the free plan is not running and reads the trial or choose text.
  const label = () => {
    if (isCurrent) return t("actions.currentPlan");
    if (isScheduled) return t("actions.planChangeScheduled");
    if (isRunning) return t("actions.switchPlan");
    return showsTrial
      ? t("actions.startTrialDays", { days: plan.trialPeriodDays })
      : t("actions.choosePlan", { plan: copy.name });
  };
  const action = () => {
    // The free plan has no button unless it is the current one, where the disabled button serves
    // as a mark.
    if (plan.id === "free" && !isCurrent) return undefined;
    // Once the trial is used up, an evaluation can no longer be started from here, so the card
    // links to the contact page instead.
    if (isEvaluation && !canStartTrial && !isCurrent) {
      return (
        <DashboardLink
          href={buildPublicSiteUrl(locale, "/contact")}
          target="_blank"
          className={cn(buttonVariants({ variant: "outline", size: "sm" }), "w-full")}
        >
          {t("enterprise.link")}
          <ExternalLink aria-hidden="true" />
        </DashboardLink>
      );
    }
    // Evaluations start without a checkout and running fleets switch without one, so a missing
    // checkout blocks neither. Switching has its own conditions: the right to change and
    // configured billing on the plan.
    const cannotBuy = !isEvaluation && !isRunning && !props.canCheckout;
    const cannotSwitch = isRunning && (!props.canChangePlan || !plan.billingConfigured);
    return (
      <Button
        size="sm"
        className="w-full"
        variant={isEmphasised ? "default" : "outline"}
        title={cannotBuy ? props.notPossible : undefined}
        disabled={isCurrent || isScheduled || props.isBusy || cannotBuy || cannotSwitch}
        onClick={props.onChoose}
      >
        {label()}
        {!isCurrent && <ArrowRight aria-hidden="true" />}
      </Button>
    );
  };

  return (
    <PlanCard
      plan={{
        id: plan.id,
        name: copy.name,
        tagline: copy.tagline,
        highlights: copy.highlights,
        monthlyAmountCents: Number(plan.monthlyAmountCents),
        annualAmountCents: plan.annualAmountCents,
        currency: plan.currency.toUpperCase(),
        includedOrders: plan.includedOrders,
        popular: plan.popular,
        overageNote: overageNote(),
        customPriceLabel: customPrice(),
      }}
      billing={interval}
      locale={locale}
      labels={{
        mostPopular: t("plansPage.popular"),
        perMonth: t("billing.perMonth"),
        includedOrdersSuffix: t("billing.includedOrdersSuffix"),
        annualSaving: t.raw("billing.annualSavingAmount"),
        annualBilling: t.raw("billing.annualBillingAmount"),
      }}
      action={action()}
      className={cn(isCurrent && "bg-trovela-creme/40", isEmphasised && "border-trovela-navy ring-1 ring-trovela-navy")}
    />
  );
}
