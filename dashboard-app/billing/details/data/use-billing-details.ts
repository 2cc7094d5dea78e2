import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { authClient, documentTransport, invalidateDashboardAuthSession, paymentsTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { hasChanges, laidOver } from "#app/runtime/records";
import { DocumentService, DocumentType } from "#sdk/gen/documents/v1/documents_pb";
import { InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";
import {
  type BillingDetails,
  initialBillingDetails,
  readBillingDetails,
  withBillingDetails,
} from "../rules/billing-details";
import { invoiceRefusalKey } from "../rules/invoice-refusal";

const ADDRESS = ["street", "postalCode", "city", "country"] as const;

const INVOICES = [DocumentType.CUSTOMER_TAX_INVOICE, DocumentType.CUSTOMER_SERVICE_FEE_INVOICE];

const invoicing = createClient(InvoicingService, paymentsTransport);
const documents = createClient(DocumentService, documentTransport);

async function readOrganization(organizationId: string, signal?: AbortSignal) {
  const { data, error } = await authClient.organization.getFullOrganization({
    query: { organizationId, membersLimit: 1 },
    fetchOptions: { signal },
  });
  if (!data) throw error ?? new Error("The organization could not be read");
  return data;
}

/** The organization's record as it is now, read each time that the dialog opens. */
export const useBillingOrganization = (organizationId: string, isOpen: boolean) =>
  useQuery({
    queryKey: ["billing-details", organizationId],
    queryFn: ({ signal }) => readOrganization(organizationId, signal),
    enabled: isOpen && organizationId !== "",
    staleTime: 0,
    gcTime: 0,
    retry: 1,
    // Another answer would build the form anew and lose what was typed.
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    meta: { silent: true },
  });

/** The details as the form found them, and as they are to be. */
type BillingDetailsChange = { found: BillingDetails; details: BillingDetails | null };

type SavedDetails = { refusal: ReturnType<typeof invoiceRefusalKey> | null };

/** Saves the details, or removes them with null, and then asks for the invoice of an order when one is named. */
export function useSaveBillingDetails(organizationId: string, orderId: string | undefined) {
  const details = useChange({
    async send({ found, details: wanted }: BillingDetailsChange) {
      // The free data are written as a whole, so what others have changed meanwhile must be in them.
      const { metadata, name } = await readOrganization(organizationId);
      const merged = wanted && laidOver(found, wanted, initialBillingDetails(metadata, name), [ADDRESS]);
      const data = { metadata: withBillingDetails(metadata, merged) };
      const { error } = await authClient.organization.update({ data, organizationId });
      if (error) throw error;
    },
    async ifUnanswered({ found, details: wanted }) {
      const now = await readOrganization(organizationId);
      const stored = readBillingDetails(now.metadata, now.name);
      if (!stored || !wanted) return stored || wanted ? undefined : now;
      return hasChanges(stored, laidOver(found, wanted, stored, [ADDRESS])) ? undefined : now;
    },
    onSuccess: () => invalidateDashboardAuthSession("activeOrganization"),
  });
  const invoice = useChange({
    keptAs: "order-invoice",
    send: (wanted: { organizationId: string; orderId: string }) => invoicing.requestOrderInvoice(wanted),
    // An order is invoiced once.
    async ifUnanswered({ organizationId: owner, orderId: sourceResourceId }) {
      const { documents: issued } = await documents.listDocuments({
        organizationId: owner,
        sourceResourceId,
        kinds: INVOICES,
      });
      return issued.length > 0 ? {} : undefined;
    },
  });
  return {
    isPending: details.isPending || invoice.isPending,
    async save(change: BillingDetailsChange): Promise<SavedDetails> {
      await details.mutateAsync(change);
      if (!orderId || !change.details) return { refusal: null };
      return invoice.mutateAsync({ organizationId, orderId }).then(
        () => ({ refusal: null }),
        (reason) => ({ refusal: invoiceRefusalKey(reason) }),
      );
    },
  };
}
