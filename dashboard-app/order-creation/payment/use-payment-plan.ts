import { DEFAULT_ORGANIZATION_BILLING_CONFIG, useOrganizationBillingConfig } from "#app/billing";
import { useSession } from "#app/runtime";
import type { OrderDraft } from "../rules/order-draft";
import { draftPaymentPlan } from "./payment-plan";

/** How the current user pays for an order, by his choice and by what his organization has agreed. */
export function usePaymentPlan(draft: OrderDraft | null) {
  const organizationId = useSession().data?.session.activeOrganizationId;
  const { data = DEFAULT_ORGANIZATION_BILLING_CONFIG, isPlaceholderData } =
    useOrganizationBillingConfig(organizationId);
  return { plan: draftPaymentPlan(draft, data), terms: data, isSettled: !isPlaceholderData, organizationId };
}
