import { create } from "@bufbuild/protobuf";
import { classifyClientError, hasFailedToLoad, refusedFor } from "#app/runtime/queries";
import {
  type FleetInvoice,
  type FleetInvoiceOrder,
  FleetInvoiceOrderSchema,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useFleetInvoiceDryRun, useFleetInvoiceOrders } from "./use-fleet-invoices";

/** An order as it stands in the list, told from the invoice that it would have alone. */
const orderOn = (orderId: string, { draft, grossTotalCents }: FleetInvoice): FleetInvoiceOrder =>
  create(FleetInvoiceOrderSchema, {
    orderId,
    customerId: draft?.customer?.crmAccountId,
    customerName: draft?.customer?.legalName,
    serviceDate: draft?.servicePeriodEnd,
    grossCents: grossTotalCents,
    currency: draft?.currency,
  });

/**
 * The orders that can be billed, newest first, as far as they are read. Whoever comes from an order finds it on top, however old
 * it is: the platform is asked for it alone.
 */
export function useOrdersToBill(organizationId: string, wantedId: string, isBilled: boolean) {
  const list = useFleetInvoiceOrders(organizationId);
  const wanted = useFleetInvoiceDryRun(organizationId, wantedId ? [wantedId] : [], !isBilled);

  const isPending = list.isPending || wanted.isLoading;
  const listed = wanted.isLoading ? [] : (list.data?.pages.flatMap((page) => page.orders) ?? []);
  const invoice = wanted.isError ? undefined : wanted.data?.invoice;
  const first = listed.find(({ orderId }) => orderId === wantedId) ?? (invoice && orderOn(wantedId, invoice));
  const isRefused = !first && classifyClientError(wanted.error) === "expected";
  const isListUnread = list.isError || hasFailedToLoad(list);
  const isWantedUnread = !first && !isRefused && hasFailedToLoad(wanted);
  const hasNoCustomer = first ? !first.customerId : refusedFor(wanted.error, "INVOICE_CUSTOMER_MISSING");
  return {
    list,
    orders: first ? [first, ...listed.filter((order) => order !== first)] : listed,
    isPending,
    hasFailed: isListUnread || isWantedUnread,
    error: isListUnread ? list.error : wanted.error,
    retry: () =>
      list.isFetchNextPageError
        ? list.fetchNextPage()
        : Promise.all([isListUnread && list.refetch(), isWantedUnread && wanted.refetch()]),
    /** Why the wanted order is not to be chosen. */
    problem: hasNoCustomer ? ("noCustomer" as const) : isRefused ? ("notBillable" as const) : undefined,
  };
}
