import { createClient } from "@connectrpc/connect";
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { paymentsTransport } from "#app/runtime";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { deliveryCardView, type PaymentAgreement } from "../rules/delivery-card";

const payments = createClient(PaymentService, paymentsTransport);

const keyOf = (organizationId: string) => ["organization-delivery-card", organizationId] as const;

/** The card from which the organization's deliveries are paid, and how to change it. */
export function useDeliveryCard(organizationId: string) {
  const queryClient = useQueryClient();
  const options = {
    onSuccess: () => queryClient.invalidateQueries({ queryKey: keyOf(organizationId) }),
    meta: { silent: true },
  };
  const card = useQuery({
    queryKey: keyOf(organizationId),
    queryFn: async ({ signal }) =>
      deliveryCardView(await payments.getOrganizationDeliveryBillingReadiness({ organizationId }, { signal })),
    staleTime: 0,
    meta: { silent: true },
  });
  const setDefault = useMutation({
    mutationFn: ({ setupIntentId, agreement }: { setupIntentId: string; agreement: PaymentAgreement }) =>
      payments.setOrganizationDefaultDeliveryPaymentMethod({
        organizationId,
        setupIntentId,
        paymentAgreementVersion: agreement.version,
        termsVersion: agreement.termsVersion,
      }),
    ...options,
  });
  const clear = useMutation({
    mutationFn: () => payments.clearOrganizationDefaultDeliveryPaymentMethod({ organizationId }),
    ...options,
  });
  return { card, setDefault, clear };
}

/** Begins to save a card; both secrets open the provider's form. */
export async function createDeliveryCardSetup(organizationId: string, returnUrl: string) {
  const request = { organizationId, returnUrl };
  const { setupIntentClientSecret, customerSessionClientSecret } = await payments.createPaymentMethodSetup(request);
  return { setupIntentClientSecret, customerSessionClientSecret };
}

/** What an order's payment still needs from its payer; nothing when it needs nothing. */
export const useDeliveryPaymentAction = (organizationId: string, orderId: string) =>
  useQuery({
    queryKey: ["delivery-payment-action", organizationId, orderId],
    queryFn: async ({ signal }) => {
      const request = { organizationId, orderId };
      return (await payments.getOrganizationDeliveryOrderPaymentAction(request, { signal })).action ?? null;
    },
    enabled: orderId !== "",
    staleTime: 0,
    gcTime: 0,
    refetchOnWindowFocus: false,
    meta: { silent: true },
  });

/** Takes over what the provider says about a payment that its payer has confirmed. */
export const finalizeDeliveryPayment = (organizationId: string, orderId: string, paymentIntentId: string) =>
  payments.finalizeOrganizationDeliveryOrderPaymentAction({ organizationId, orderId, paymentIntentId });
