import { DEFAULT_ORGANIZATION_BILLING_CONFIG, useOrganizationBillingConfig } from "#app/billing";
import { useSession } from "#app/runtime";
import { isLeftUnread } from "#app/runtime/queries";
import type { OrderDraft } from "../rules/order-draft";
import { draftPaymentPlan } from "./payment-plan";

/** How the current user pays for an order, by his choice and by what his organization has agreed. */
export function usePaymentPlan(draft: OrderDraft | null) {
  const organizationId = useSession().data?.session.activeOrganizationId;
  const config = useOrganizationBillingConfig(organizationId);
  // biome-ignore lint/plugin: isSettled says whether they count
  const { data: terms = DEFAULT_ORGANIZATION_BILLING_CONFIG, refetch: retry } = config;
  // Whoever has agreed on a monthly invoice is not asked for a card because that could not be read.
  const hasFailed = isLeftUnread(config);
  const isSettled = !config.isPlaceholderData && !hasFailed;
  return { plan: draftPaymentPlan(draft, terms), terms, isSettled, hasFailed, retry, organizationId };
}
