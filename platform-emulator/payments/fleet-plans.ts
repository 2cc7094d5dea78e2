/*
 * Sells fixed plans to fleets through a checkout in three steps. A session is stored with the plan
 * and interval chosen, the page at its address marks it as paid, and finalizing turns a paid
 * session into a subscription. Session and payment mark lie in store.values under the session id,
 * which is how the page and the service methods share them. Each fleet has one subscription, under
 * its own key, and plan changes and cancellations are noted on it for a later date.
 */
import { randomUUID } from "node:crypto";
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { FleetBillingScheduleOutcome, type FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import {
  type FleetSubscription,
  FleetSubscriptionPlanChangeSchema,
  type FleetSubscriptionPlanSchema,
  FleetSubscriptionSchema,
} from "#sdk/gen/payments/v1/fleet_subscription_billing_pb";
import { pageFrame } from "../auth/page-frame";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { addDays, monthStart } from "../tms/tms-months";

type Plan = MessageInitShape<typeof FleetSubscriptionPlanSchema>;

const copy = (name: string, tagline: string, ...highlights: string[]) => ({ name, tagline, highlights });

/** The fixed plans for fleets where contracts are not offered. */
const PLANS: Plan[] = [
  {
    id: "free",
    copy: {
      de: copy("Kostenlos", "Für den Anfang", "Aufträge vom Marktplatz", "Eine Disposition"),
      en: copy("Free", "To begin with", "Orders from the marketplace", "One dispatcher"),
    },
    currency: "eur",
    includedOrders: 20,
    billingModel: "fixed",
  },
  {
    id: "starter",
    copy: {
      de: copy("Starter", "Für kleine Flotten", "Eigene Aufträge", "Touren und Fahrer", "Zustellnachweise"),
      en: copy("Starter", "For small fleets", "Internal orders", "Tours and drivers", "Proof of delivery"),
    },
    monthlyAmountCents: 7_900n,
    annualAmountCents: 79_000n,
    currency: "eur",
    includedOrders: 250,
    overageAmountCents: 40n,
    trialPeriodDays: 14,
    billingModel: "fixed",
    billingConfigured: true,
  },
  {
    id: "professional",
    copy: {
      de: copy(
        "Professional",
        "Für Flotten mit eigener Disposition",
        "Alles aus Starter",
        "Kundenportal",
        "Trovela AI",
      ),
      en: copy("Professional", "For fleets with a dispatch desk", "All of Starter", "Customer portal", "Trovela AI"),
    },
    monthlyAmountCents: 19_900n,
    annualAmountCents: 199_000n,
    currency: "eur",
    includedOrders: 1_000,
    overageAmountCents: 30n,
    trialPeriodDays: 14,
    popular: true,
    billingModel: "fixed",
    billingConfigured: true,
  },
  {
    id: "pay_as_you_go",
    copy: {
      de: copy("Nach Verbrauch", "Nur zahlen, was Sie nutzen", "Keine Grundgebühr", "Alle Funktionen aus Starter"),
      en: copy("Pay as you go", "Pay for what you use", "No monthly fee", "All features of Starter"),
    },
    currency: "eur",
    usageAmountCents: 55n,
    billingModel: "usage_only",
    billingConfigured: true,
  },
];

/**
 * Plan and interval are fixed when the session is made. Finalizing takes them from here, so its
 * request needs just the session id.
 */
type Session = { organizationId: string; planId: string; interval: string; successUrl: string; cancelUrl: string };

const subscriptionKey = (organizationId: string) => `fleet-subscription/${organizationId}`;
const sessionKey = (id: string) => `fleet-checkout/${id}`;
/**
 * Payment is a mark of its own, so the page can record it without rewriting the session.
 */
const paidKey = (id: string) => `fleet-checkout-paid/${id}`;

/** Subscriptions to fixed plans, which are paid for on the provider's own page. */
export function fleetPlanMethods({ store, clock, origin }: Backend): Partial<ServiceImpl<typeof FleetBillingService>> {
  // Checks the caller and answers the organization id to work with. The methods build their store
  // keys from this answer and not from the id in the request.
  const fleetOf = (context: HandlerContext, organizationId: string) =>
    callerWith(context, "fleetBilling", organizationId).organizationId;
  const subscriptionOf = (organizationId: string) => store.fleetSubscriptions.get(subscriptionKey(organizationId));
  // Throws for an unknown plan, so callers can read the plan's fields without a test of their own.
  const planOf = (id: string) => {
    const plan = PLANS.find((one) => one.id === id);
    if (!plan) throw notFound("plan");
    return plan;
  };

  // Starts a period now and replaces the subscription that the fleet had, along with any plan
  // change or cancellation noted on it. The interval "annual" gives 365 days, any other value 30.
  function subscribe(organizationId: string, planId: string, interval: string): FleetSubscription {
    const now = clock.now();
    // A trial is for a fleet without a subscription; one that switches starts as active. A first
    // "starter" begun on 1 March is "trialing" until 15 March, within a period that runs to 31
    // March. This must be read before the put below, after which a subscription exists.
    const trialDays = subscriptionOf(organizationId) ? 0 : (planOf(planId).trialPeriodDays ?? 0);
    const subscription = create(FleetSubscriptionSchema, {
      organizationId,
      planId,
      status: trialDays > 0 ? "trialing" : "active",
      billingInterval: interval,
      currentPeriodStart: timestampFromDate(now),
      currentPeriodEnd: timestampFromDate(addDays(now, interval === "annual" ? 365 : 30)),
      ...(trialDays > 0 && { trialEndsAt: timestampFromDate(addDays(now, trialDays)) }),
    });
    return store.fleetSubscriptions.put(subscriptionKey(organizationId), subscription, organizationId);
  }

  // For methods that need a stored subscription. A fleet that is merely shown the free plan by
  // getFleetSubscription has none, and gets "not found" here.
  function held(context: HandlerContext, organizationId: string): FleetSubscription {
    const subscription = subscriptionOf(fleetOf(context, organizationId));
    if (!subscription) throw notFound("subscription");
    return subscription;
  }

  return {
    listFleetSubscriptionPlans: ({ organizationId }, context) => {
      // Called for its check alone: the plans are the same for every fleet.
      fleetOf(context, organizationId);
      return { plans: PLANS };
    },

    getFleetSubscription: ({ organizationId }, context) => {
      const subscription = subscriptionOf(fleetOf(context, organizationId));
      // The free plan is made up for the answer and not stored. That keeps the trial open, since
      // subscribe grants one as long as nothing is stored.
      return { subscription: subscription ?? { planId: "free", status: "active", trialAvailable: true } };
    },

    startFleetSubscriptionEvaluation: ({ organizationId, planId }, context) => {
      const fleetId = fleetOf(context, organizationId);
      if (planOf(planId).billingModel !== "evaluation") throw invalid("the plan has no evaluation");
      return { subscription: subscribe(fleetId, planId, "monthly") };
    },

    createFleetSubscriptionCheckoutSession: ({ organizationId, ...request }, context) => {
      const fleetId = fleetOf(context, organizationId);
      // "free" has no billingConfigured and is refused here; the other three plans can be bought.
      if (!planOf(request.planId).billingConfigured) throw invalid("the plan cannot be bought");
      // The dashes have to go, because the page's pattern accepts nothing but hexadecimal digits
      // after "cs_".
      const checkoutSessionId = `cs_${randomUUID().replaceAll("-", "")}`;
      // The placeholder in the success address becomes the session id, so that the page the fleet
      // returns to can name the session when it finalizes.
      const session: Session = {
        organizationId: fleetId,
        planId: request.planId,
        interval: request.billingInterval,
        successUrl: request.successUrl.replace("{CHECKOUT_SESSION_ID}", checkoutSessionId),
        cancelUrl: request.cancelUrl,
      };
      store.values.set(sessionKey(checkoutSessionId), session);
      return { checkoutSessionId, checkoutUrl: `${origin}/subscribe/${checkoutSessionId}` };
    },

    finalizeFleetSubscriptionCheckout: ({ organizationId, checkoutSessionId }, context) => {
      const fleetId = fleetOf(context, organizationId);
      const session = store.values.get(sessionKey(checkoutSessionId)) as Session | undefined;
      // An unknown session has no organization and so fails the same test as one of another fleet.
      if (session?.organizationId !== fleetId) throw notFound("checkout session");
      // Not paid yet is no error: the answer is empty, and the same call works once the page has
      // marked the session as paid.
      if (!store.values.get(paidKey(checkoutSessionId))) return {};
      const current = subscriptionOf(fleetId);
      // Coming back twice subscribes once.
      const isDone = current?.planId === session.planId && current.billingInterval === session.interval;
      // Subscribing again would restart the period and drop what is scheduled. The test compares
      // plan and interval, not the session: a fleet on "starter" monthly that finalizes another
      // "starter" monthly session keeps its present subscription.
      return { subscription: isDone ? current : subscribe(fleetId, session.planId, session.interval) };
    },

    // Notes the wish and leaves planId and billingInterval as they are. The change is dated to the
    // end of the current period, and a second call replaces the first.
    changeFleetSubscriptionPlan: ({ organizationId, targetPlanId, billingInterval }, context) => {
      const subscription = held(context, organizationId);
      if (!planOf(targetPlanId).billingConfigured) throw invalid("the plan cannot be bought");
      const { currentPeriodEnd: effectiveAt } = subscription;
      const planChange = create(FleetSubscriptionPlanChangeSchema, {
        targetPlanId,
        billingInterval,
        ...(effectiveAt && { effectiveAt }),
      });
      subscription.scheduledPlanChange = planChange;
      return { planChange };
    },

    // Reads and changes nothing; it shows the date that a cancellation would take from the current
    // period.
    previewFleetSubscriptionCancellation: ({ organizationId }, context) => {
      const { currentPeriodEnd: cancelAt } = held(context, organizationId);
      return { outcome: FleetBillingScheduleOutcome.SCHEDULED, ...(cancelAt && { cancelAt }) };
    },

    cancelFleetSubscription: ({ organizationId }, context) => {
      const subscription = held(context, organizationId);
      // Has to be read before the next statement fills cancelAt, or each cancellation would look
      // like a repeated one. The first date stands: cancelling again answers ALREADY_SCHEDULED
      // with the same cancelAt.
      const isNew = !subscription.cancelAt;
      subscription.cancelAt ??= subscription.currentPeriodEnd ?? timestampFromDate(monthStart(clock.now(), 1));
      const { SCHEDULED, ALREADY_SCHEDULED } = FleetBillingScheduleOutcome;
      return { outcome: isNew ? SCHEDULED : ALREADY_SCHEDULED, subscription };
    },

    createFleetBillingPortalSession: () => {
      throw refusal(Code.FailedPrecondition, "PORTAL_UNAVAILABLE", "there is no portal");
    },
  };
}

/** The provider's page at `/subscribe/<session>`, which leads back when the fleet has paid or given up. */
export async function answerSubscriptionPage({ store }: Backend, request: Request): Promise<Response | null> {
  const [, id = ""] = /^\/subscribe\/(cs_[0-9a-f]+)$/.exec(new URL(request.url).pathname) ?? [];
  const session = store.values.get(sessionKey(id)) as Session | undefined;
  // Null tells the caller that the request is not for this page.
  if (!session) return null;
  if (request.method === "POST") {
    const isPaid = new URLSearchParams(await request.text()).get("action") === "pay";
    // The mark is set before the redirect, since the page it leads to may finalize at once. Any
    // action other than "pay" counts as giving up; the session stays, so its page can be opened
    // again.
    if (isPaid) store.values.set(paidKey(id), true);
    // Status 303 makes the browser fetch the next address with GET instead of posting the form
    // again.
    return new Response(null, { status: 303, headers: { location: isPaid ? session.successUrl : session.cancelUrl } });
  }
  // A form without an action posts to its own address, which brings the answer back here with the
  // same session id.
  const body = `<form method="post"><button name="action" value="pay">Subscribe</button><button name="action" value="cancel">Cancel</button></form>`;
  const html = pageFrame({ title: `Subscribe to ${session.planId}`, body });
  return new Response(html, { headers: { "content-type": "text/html; charset=utf-8" } });
}
