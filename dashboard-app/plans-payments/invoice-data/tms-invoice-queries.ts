import { type QueryClient, useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { fleetBilling, isOutcomeUnknown } from "#app/plans-payments/contract";

const FOLLOW_INTERVAL_MS = 2_500;
const INVOICES_KEY = ["tms-invoices"] as const;
const PAYMENT_KEY = ["tms-invoice-payment"] as const;
const meta = { silent: true };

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

type Payment = { organizationId: string; invoiceId: string; returnUrl: string };

/** Attempts whose answer never came, by invoice. They outlive the page that made them. */
const openAttempts = new Map<string, string>();

/** Collects an invoice again. Without an answer nobody knows whether it was, so the next press asks for the same attempt. */
export function usePayTmsInvoice() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: async (payment: Payment) => {
      const { invoiceId } = payment;
      const attempt = openAttempts.get(invoiceId) ?? crypto.randomUUID();
      openAttempts.set(invoiceId, attempt);
      try {
        const answer = await fleetBilling.payTmsInvoice(payment, { headers: { "Idempotency-Key": attempt } });
        openAttempts.delete(invoiceId);
        return answer;
      } catch (error) {
        if (!isOutcomeUnknown(error)) openAttempts.delete(invoiceId);
        await refreshTmsInvoicesAfterPayment(queryClient);
        throw error;
      }
    },
    meta,
  });
}
