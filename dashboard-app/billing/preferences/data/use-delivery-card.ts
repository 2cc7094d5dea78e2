import { createClient } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { paymentsTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { hasChanges } from "#app/runtime/records";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { deliveryCardView, type PaymentAgreement } from "../rules/delivery-card";

const payments = createClient(PaymentService, paymentsTransport);

const keyOf = (organizationId: string) => ["organization-delivery-card", organizationId] as const;

/** The card from which the organization's deliveries are paid, and how to change it. */
export function useDeliveryCard(organizationId: string) {
  const queryClient = useQueryClient();
  const read = async (signal?: AbortSignal) =>
    deliveryCardView(
      await payments.getOrganizationDeliveryBillingReadiness({ organizationId }, signal ? { signal } : {}),
    );
  const card = useQuery({
    queryKey: keyOf(organizationId),
    queryFn: ({ signal }) => read(signal),
    staleTime: 0,
    meta: { silent: true },
  });
  const onSuccess = () => queryClient.invalidateQueries({ queryKey: keyOf(organizationId) });
  const setDefault = useChange({
    send: ({ setupIntentId, agreement }: { setupIntentId: string; agreement: PaymentAgreement }) =>
      payments.setOrganizationDefaultDeliveryPaymentMethod({
        organizationId,
        setupIntentId,
        paymentAgreementVersion: agreement.version,
        termsVersion: agreement.termsVersion,
      }),
    // The setup's id does not say which card it is.
    async ifUnanswered() {
      const now = await read();
      // Without the card from before, nobody can say whether this is another one.
      return card.data && now.card && hasChanges(card.data.card ?? {}, now.card) ? now : undefined;
    },
    onSuccess,
  });
  const clear = useChange({
    send: () => payments.clearOrganizationDefaultDeliveryPaymentMethod({ organizationId }),
    async ifUnanswered() {
      const now = await read();
      return now.card ? undefined : now;
    },
    onSuccess,
  });
  return { card, setDefault, clear };
}

/** Begins to save a card; both secrets open the provider's form. */
export const useCreateDeliveryCardSetup = (organizationId: string) =>
  useChange({
    async send(returnUrl: string) {
      const request = { organizationId, returnUrl };
      const { setupIntentClientSecret, customerSessionClientSecret } = await payments.createPaymentMethodSetup(request);
      return { setupIntentClientSecret, customerSessionClientSecret };
    },
    ifUnanswered: "again",
  });

const readPaymentAction = async (organizationId: string, orderId: string, signal?: AbortSignal) => {
  const request = { organizationId, orderId };
  const answer = await payments.getOrganizationDeliveryOrderPaymentAction(request, signal ? { signal } : {});
  return answer.action ?? null;
};

/** What an order's payment still needs from its payer; nothing when it needs nothing. */
export const useDeliveryPaymentAction = (organizationId: string, orderId: string) =>
  useQuery({
    queryKey: ["delivery-payment-action", organizationId, orderId],
    queryFn: ({ signal }) => readPaymentAction(organizationId, orderId, signal),
    enabled: orderId !== "",
    staleTime: 0,
    gcTime: 0,
    refetchOnWindowFocus: false,
    meta: { silent: true },
  });

type ConfirmedPayment = { orderId: string; paymentIntentId: string };

/** Takes over what the provider says about a payment that its payer has confirmed. */
export function useFinalizeDeliveryPayment(organizationId: string) {
  const finalize = (payment: ConfirmedPayment) =>
    payments.finalizeOrganizationDeliveryOrderPaymentAction({ organizationId, ...payment });
  // Only this answer tells a cancelled payment from a paid one, and it can be asked for again.
  return useChange({ send: finalize, ifUnanswered: finalize });
}
