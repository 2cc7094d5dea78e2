/*
 * Reads the fixed plans and a fleet's subscription, and holds the calls that change it. Changes
 * share useSubscriptionChange, which refreshes the subscription and the onboarding status once a
 * change has settled; opening a checkout goes without, as it alters neither. Each change also
 * brings a way to deal with a call that got no answer, mostly by reading the subscription again
 * and looking for the wanted result.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { fleetBilling } from "#app/plans-payments/contract";
import { ONBOARDING_STATUS_QUERY_KEY } from "#app/runtime";
import { type Change, shows, useChange } from "#app/runtime/changes";
import { FleetBillingScheduleOutcome } from "#sdk/gen/payments/v1/fleet_billing_pb";
import type { FleetSubscription } from "#sdk/gen/payments/v1/fleet_subscription_billing_pb";

const meta = { silent: true };
/**
 * Used without an organization when invalidating. React Query matches keys by prefix, so this
 * reaches the subscription of whichever fleet is cached.
 */
const SUBSCRIPTION_KEY = ["fleet-subscription"] as const;

/** The reason that is sent when a fleet cancels by itself. */
export const FLEET_CANCEL_REASON_SELF_SERVICE = "fleet_customer_self_service";

/**
 * A trial counts as active. A missing subscription does not.
 */
export const isActiveSubscription = (subscription: Pick<FleetSubscription, "status"> | null | undefined): boolean =>
  ["active", "trialing"].includes(subscription?.status ?? "");

export const useFleetSubscriptionPlans = (organizationId: string) =>
  useQuery({
    queryKey: ["fleet-subscription-plans", organizationId],
    // Passing the signal on lets React Query abort the request when its result is no longer
    // needed.
    queryFn: async ({ signal }) =>
      (await fleetBilling.listFleetSubscriptionPlans({ organizationId }, { signal })).plans,
    enabled: organizationId !== "",
    meta,
  });

/** What a fleet has subscribed to; null when it never has. */
export const useFleetSubscription = (organizationId: string) =>
  useQuery({
    queryKey: [...SUBSCRIPTION_KEY, organizationId],
    // A missing subscription becomes null because React Query does not accept undefined as the
    // data of a query.
    queryFn: async ({ signal }) =>
      (await fleetBilling.getFleetSubscription({ organizationId }, { signal })).subscription ?? null,
    enabled: organizationId !== "",
    meta,
  });

/** A change of the subscription. What the fleet may do follows from it. */
function useSubscriptionChange<Sent, Answer, Found>(change: Change<Sent, Answer, Found> & { keptAs?: string }) {
  const queryClient = useQueryClient();
  return useChange({
    ...change,
    // Stands after the spread, so it takes the place of an onSettled in the change. It covers
    // failures too, since a failed call may still have altered the subscription.
    onSettled: () =>
      Promise.all(
        [SUBSCRIPTION_KEY, ONBOARDING_STATUS_QUERY_KEY].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
      ),
  });
}

/** The answer to a change, if the subscription shows it. */
const ifSubscription =
  <Sent extends { organizationId: string }>(shows: (now: FleetSubscription, sent: Sent) => boolean) =>
  async (sent: Sent) => {
    // Asks the service directly rather than the query cache, which could still hold the state from
    // before the change.
    const { subscription } = await fleetBilling.getFleetSubscription({ organizationId: sent.organizationId });
    // Undefined says that the wanted state was not found, so a subscription that merely exists is
    // not taken for success.
    return subscription && shows(subscription, sent) ? { subscription } : undefined;
  };

type Checkout = Parameters<typeof fleetBilling.createFleetSubscriptionCheckoutSession>[0];
/** Opens the provider's page. Nothing is paid before that. */
export const useCreateFleetCheckout = () =>
  useChange({
    send: (checkout: Checkout) => fleetBilling.createFleetSubscriptionCheckoutSession(checkout),
    ifUnanswered: "again",
  });

type PaidCheckout = { organizationId: string; checkoutSessionId: string };
export const useFinalizeFleetCheckout = () =>
  useSubscriptionChange({
    send: (checkout: PaidCheckout) => fleetBilling.finalizeFleetSubscriptionCheckout(checkout),
    // Whoever has a paid plan changes it without a checkout.
    ifUnanswered: ifSubscription<PaidCheckout>((now) => isActiveSubscription(now) && now.planId !== "free"),
  });

type PlanChange = { organizationId: string; targetPlanId: string; billingInterval: string };
export const useChangeFleetPlan = () =>
  useSubscriptionChange({
    keptAs: "fleet-plan",
    // The key travels with the request so that a repeated send can be told from a second change.
    send: (change: PlanChange, idempotencyKey) =>
      fleetBilling.changeFleetSubscriptionPlan({ ...change, idempotencyKey }),
    // The organization only serves to find the subscription. The other fields, target plan and
    // interval, are what the scheduled change is compared with.
    ifUnanswered: async ({ organizationId, ...change }) => {
      const planChange = (await fleetBilling.getFleetSubscription({ organizationId })).subscription
        ?.scheduledPlanChange;
      return shows(planChange, change) ? { planChange } : undefined;
    },
  });

type Cancellation = { organizationId: string };
export const useCancelFleetSubscription = () =>
  useSubscriptionChange({
    send: ({ organizationId }: Cancellation) =>
      fleetBilling.cancelFleetSubscription({ organizationId, reason: FLEET_CANCEL_REASON_SELF_SERVICE }),
    // A set end date is taken as the sign that the cancellation arrived. The subscription carries
    // no outcome, so one is added here; without it the cancel dialog would report an error.
    ifUnanswered: async (sent) => {
      const found = await ifSubscription<Cancellation>(({ cancelAt }) => cancelAt !== undefined)(sent);
      return found && { ...found, outcome: FleetBillingScheduleOutcome.SCHEDULED };
    },
  });

type Evaluation = { organizationId: string; planId: string };
export const useStartFleetEvaluation = () =>
  useSubscriptionChange({
    send: (evaluation: Evaluation) => fleetBilling.startFleetSubscriptionEvaluation(evaluation),
    ifUnanswered: ifSubscription<Evaluation>((now, { planId }) => now.planId === planId),
  });
