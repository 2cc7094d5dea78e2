/*
 * Joins two queries into one feed: the list of an order's documents and the billing readiness of
 * the buyer's organization. The state and refetch of the list query are passed through as they
 * are, while those of the readiness query get names of their own. An empty organizationId keeps
 * both from running.
 */
import { useQuery } from "@connectrpc/connect-query";
import { documentTransport, paymentsTransport } from "#app/runtime";
import { type Document, DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import { InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";
import { BillingReadinessStatus } from "#sdk/gen/payments/v1/payments_common_pb";
import type { TaxInvoiceReadiness } from "./customer-tax-documents";

const PAGE_SIZE = 50;
const meta = { silent: true };
/**
 * One shared array, so the documents keep the same identity between renders while there is no
 * data.
 */
const NONE: Document[] = [];

const readinessWords = new Map<BillingReadinessStatus | undefined, TaxInvoiceReadiness>([
  [BillingReadinessStatus.READY, "ready"],
  [BillingReadinessStatus.INCOMPLETE, "incomplete"],
  [BillingReadinessStatus.TEMPORARILY_UNAVAILABLE, "temporarily_unavailable"],
]);

type Options = {
  organizationId: string;
  /** The viewer gets invoices for the order. */
  isBuyer: boolean;
  isDelivered: boolean;
};

/** What the platform has written about an order, and whether it can write an invoice. */
export function useOrderDocumentsWithReadiness(orderId: string, { organizationId, isBuyer, isDelivered }: Options) {
  // Taking data out leaves the loading state, error and refetch for the spread below. With
  // "always", opening the section fetches the list again even if the cached one is still fresh.
  const { data, ...documents } = useQuery(
    DocumentService.method.listDocuments,
    { organizationId, sourceResourceId: orderId, pageSize: PAGE_SIZE },
    { transport: documentTransport, refetchOnMount: "always", enabled: organizationId !== "", meta },
  );
  const billing = useQuery(
    InvoicingService.method.getBuyerBillingReadiness,
    { organizationId },
    { transport: paymentsTransport, enabled: isBuyer && organizationId !== "", retry: 1, meta },
  );
  // No answer yet, a disabled query and an unlisted state all end up as "not_applicable". Before
  // delivery "ready" is hidden the same way, while "incomplete" still gets through.
  const readiness = readinessWords.get(billing.data?.state) ?? "not_applicable";
  return {
    ...documents,
    billingReadinessError: billing.error,
    billingReadinessRefetch: billing.refetch,
    documents: data?.documents ?? NONE,
    hasAnswered: data !== undefined,
    // Missing details can be added at any time; the invoice itself comes with the delivery.
    taxInvoiceReadiness: isDelivered || readiness === "incomplete" ? readiness : "not_applicable",
  };
}
