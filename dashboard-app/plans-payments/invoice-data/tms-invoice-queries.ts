import { type QueryClient, useQuery, useQueryClient } from "@tanstack/react-query";
import { fleetBilling } from "#app/plans-payments/contract";
import { useChange } from "#app/runtime/changes";
import { TmsInvoiceStatus, TmsPaymentAttemptStatus, type TmsPaymentMethod } from "#sdk/gen/payments/v1/tms_contract_pb";

const FOLLOW_INTERVAL_MS = 2_500;
const INVOICES_KEY = ["tms-invoices"] as const;
const PAYMENT_KEY = ["tms-invoice-payment"] as const;
const meta = { silent: true };

const { ACTION_REQUIRED, COLLECTING, PAID } = TmsInvoiceStatus;
const { REQUIRES_ACTION, SCHEDULED, PROCESSING } = TmsPaymentAttemptStatus;

/** While a payment is followed, its state is read every moment. */
const whileFollowing = (following: boolean) => ({ refetchInterval: following ? FOLLOW_INTERVAL_MS : (false as const) });

/** What a fleet was billed for its contract, the newest first. */
export const useTmsInvoices = (organizationId: string, following = false) =>
  useQuery({
    queryKey: [...INVOICES_KEY, organizationId],
    queryFn: ({ signal }) => fleetBilling.listTmsInvoices({ organizationId }, { signal }),
    enabled: organizationId !== "",
    ...whileFollowing(following),
    meta,
  });

/** What is left to pay of an invoice, and whether the payer has to confirm. */
export const useTmsInvoicePayment = (organizationId: string, invoiceId: string, following = false) =>
  useQuery({
    queryKey: [...PAYMENT_KEY, organizationId, invoiceId],
    queryFn: ({ signal }) => fleetBilling.getTmsInvoicePayment({ organizationId, invoiceId }, { signal }),
    staleTime: 0,
    ...whileFollowing(following),
    meta,
  });

export const refreshTmsInvoicesAfterPayment = (queryClient: QueryClient) =>
  Promise.all([INVOICES_KEY, PAYMENT_KEY].map((queryKey) => queryClient.invalidateQueries({ queryKey })));

type Payment = {
  organizationId: string;
  invoiceId: string;
  returnUrl: string;
  /** The account or card from which it is collected: with another one, it is another attempt. */
  paymentMethod: TmsPaymentMethod | undefined;
};

/** Collects an invoice again. Without an answer the invoice tells whether it is collected; else the next press asks for the same attempt. */
export function usePayTmsInvoice() {
  const queryClient = useQueryClient();
  return useChange({
    keptAs: "tms-invoice-payment",
    isStored: true,
    send: ({ paymentMethod: _, ...payment }: Payment, attempt) =>
      fleetBilling.payTmsInvoice(payment, { headers: { "Idempotency-Key": attempt } }),
    ifUnanswered: async ({ organizationId, invoiceId }) => {
      const [{ clientSecret }, { invoices }] = await Promise.all([
        fleetBilling.getTmsInvoicePayment({ organizationId, invoiceId }),
        fleetBilling.listTmsInvoices({ organizationId }),
      ]);
      const { status, collectionAt } = invoices.find(({ id }) => id === invoiceId) ?? {};
      if (status === ACTION_REQUIRED && clientSecret) return { status: REQUIRES_ACTION, clientSecret };
      if (status !== COLLECTING && status !== PAID) return undefined;
      return { status: collectionAt ? SCHEDULED : PROCESSING, clientSecret: "", collectionAt };
    },
    onError: () => refreshTmsInvoicesAfterPayment(queryClient),
  });
}
