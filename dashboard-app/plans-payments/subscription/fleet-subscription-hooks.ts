import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { fleetBilling } from "#app/plans-payments/contract";
import { ONBOARDING_STATUS_QUERY_KEY } from "#app/runtime";

const meta = { silent: true };
const SUBSCRIPTION_KEY = ["fleet-subscription"] as const;

/** The reason that is sent when a fleet cancels by itself. */
export const FLEET_CANCEL_REASON_SELF_SERVICE = "fleet_customer_self_service";

export const useFleetSubscriptionPlans = (organizationId: string) =>
  useQuery({
    queryKey: ["fleet-subscription-plans", organizationId],
    queryFn: async ({ signal }) =>
      (await fleetBilling.listFleetSubscriptionPlans({ organizationId }, { signal })).plans,
    enabled: organizationId !== "",
    meta,
  });

/** What a fleet has subscribed to; null when it never has. */
export const useFleetSubscription = (organizationId: string) =>
  useQuery({
    queryKey: [...SUBSCRIPTION_KEY, organizationId],
    queryFn: async ({ signal }) =>
      (await fleetBilling.getFleetSubscription({ organizationId }, { signal })).subscription ?? null,
    enabled: organizationId !== "",
    meta,
  });

/** A change of the subscription. What the fleet may do follows from it. */
function useSubscriptionMutation<Variables, Answer>(send: (variables: Variables) => Promise<Answer>) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: send,
    onSettled: () =>
      Promise.all(
        [SUBSCRIPTION_KEY, ONBOARDING_STATUS_QUERY_KEY].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
      ),
    meta,
  });
}

type Checkout = Parameters<typeof fleetBilling.createFleetSubscriptionCheckoutSession>[0];
export const useCreateFleetCheckout = () =>
  useMutation({
    mutationFn: (checkout: Checkout) => fleetBilling.createFleetSubscriptionCheckoutSession(checkout),
    meta,
  });

export const useFinalizeFleetCheckout = () =>
  useSubscriptionMutation((checkout: { organizationId: string; checkoutSessionId: string }) =>
    fleetBilling.finalizeFleetSubscriptionCheckout(checkout),
  );

type PlanChange = { organizationId: string; targetPlanId: string; billingInterval: string; idempotencyKey: string };
export const useChangeFleetPlan = () =>
  useSubscriptionMutation((change: PlanChange) => fleetBilling.changeFleetSubscriptionPlan(change));

export const useCancelFleetSubscription = () =>
  useSubscriptionMutation((organizationId: string) =>
    fleetBilling.cancelFleetSubscription({ organizationId, reason: FLEET_CANCEL_REASON_SELF_SERVICE }),
  );

export const useStartFleetEvaluation = () =>
  useSubscriptionMutation((evaluation: { organizationId: string; planId: string }) =>
    fleetBilling.startFleetSubscriptionEvaluation(evaluation),
  );
