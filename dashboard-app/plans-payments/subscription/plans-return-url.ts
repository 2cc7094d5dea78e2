import { TMS_BILLING_PLANS_PATH } from "#app/plans-payments/contract";
import type { PlanBilling } from "#ui/logistics";

/** The provider writes the session's id in its place. */
const SESSION_ID_PLACEHOLDER = "{CHECKOUT_SESSION_ID}";

type PlansReturn = {
  locale: string;
  state: "success" | "cancel";
  includeCheckoutSessionId?: boolean;
  planId?: string;
  billingInterval?: PlanBilling;
};

/** Where the payment provider's page leads back to. */
export function buildPlansReturnUrl(
  { locale, state, includeCheckoutSessionId = false, planId, billingInterval }: PlansReturn,
  origin = typeof window === "undefined" ? "" : window.location.origin,
): string {
  const query = new URLSearchParams({ subscription: state });
  if (state === "cancel" && planId) query.set("upgradePlan", planId);
  if (state === "cancel" && billingInterval) query.set("billing", billingInterval);
  const session =
    state === "success" && includeCheckoutSessionId ? `&checkout_session_id=${SESSION_ID_PLACEHOLDER}` : "";
  return `${origin}/${locale}${TMS_BILLING_PLANS_PATH}?${query}${session}`;
}

const SUCCESS_ONLY = ["upgrade", "upgradePlan", "billing"];

/** The search of the page once its return has been dealt with. A cancelled checkout still shows the chosen plan. */
export function searchAfterReturn(search: URLSearchParams): URLSearchParams {
  const rest = new URLSearchParams(search);
  const done = [
    "subscription",
    "checkout_session_id",
    ...(search.get("subscription") === "success" ? SUCCESS_ONLY : []),
  ];
  for (const name of done) rest.delete(name);
  return rest;
}
