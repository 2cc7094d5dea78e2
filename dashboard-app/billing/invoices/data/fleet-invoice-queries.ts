/*
 * Describes for TanStack Query how each read of a fleet's invoicing is keyed, fetched and enabled,
 * without running it. The keys share a prefix of two parts, so invalidating that prefix reaches
 * everything of one organization. Each query passes the abort signal on to its call and stays
 * disabled while the organization id is empty. Lists that grow on the screen are infinite queries
 * that follow page tokens; the others return one result.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { infiniteQueryOptions, queryOptions } from "@tanstack/react-query";
import { pagesByToken, wholeList } from "#app/runtime";
import { DocumentType } from "#sdk/gen/documents/v1/documents_pb";
import type { ListFleetInvoicesRequestSchema } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import type { FleetInvoiceClients } from "./fleet-invoice-clients";

/**
 * The request type also admits a finished message, marked by `$typeName`. Excluding it leaves the
 * plain object form, from which fields can be picked and spread.
 */
type ListRequest = Exclude<MessageInitShape<typeof ListFleetInvoicesRequestSchema>, { $typeName: string }>;
/**
 * Paging is left out, since the queries set it themselves.
 */
export type FleetInvoiceFilter = Pick<ListRequest, "crmAccountId" | "status" | "query">;

const INVOICES_PER_PAGE = 30;
/** Where nobody looks at the pages. */
const INVOICES_READ_AT_ONCE = 100;
const ORDERS_PER_PAGE = 50;
/**
 * For 30 seconds a dry run or reminder preview counts as fresh, so showing it again does not ask
 * the service again.
 */
const PREVIEW_STALE_MS = 30_000;

/**
 * The organization id is in each key because most requests do not carry it. Without it, two fleets
 * would share cached data.
 */
const root = (organizationId: string) => ["fleet-invoices", organizationId] as const;

/** Everything below `all` belongs to one fleet and is read anew together. */
export const fleetInvoiceKeys = {
  all: root,
  // Query keys are compared by content, so equal filters share one entry even when they are
  // different objects.
  list: (organizationId: string, filter: FleetInvoiceFilter) => [...root(organizationId), "list", filter] as const,
  detail: (organizationId: string, id: string) => [...root(organizationId), "detail", id] as const,
  issuer: (organizationId: string) => [...root(organizationId), "issuer"] as const,
  settings: (organizationId: string) => [...root(organizationId), "settings"] as const,
  orders: (organizationId: string) => [...root(organizationId), "orders"] as const,
  // The ids enter the key in the order given, so the same orders picked in another order make a
  // separate entry.
  dryRun: (organizationId: string, orderIds: readonly string[]) =>
    [...root(organizationId), "dry-run", ...orderIds] as const,
  reminders: (organizationId: string, id: string) => [...root(organizationId), "reminders", id] as const,
  // The note is part of the key, as the preview depends on it; each text that is asked for gets
  // its own entry.
  reminderPreview: (organizationId: string, id: string, note: string) =>
    [...root(organizationId), "reminder-preview", id, note] as const,
  document: (organizationId: string, id: string) => [...root(organizationId), "document", id] as const,
};

const paging = {
  initialPageParam: "",
  // The last page comes with an empty token. It must become undefined, which is how TanStack Query
  // learns that there is no next page; an empty string would start over at the first one.
  getNextPageParam: ({ nextPageToken }: { nextPageToken: string }) => nextPageToken || undefined,
};

/** The screens show failures themselves. */
const meta = { silent: true };

/** How each piece of a fleet's invoicing is read. */
export const fleetInvoiceQueries = ({ invoices, payments, documents }: FleetInvoiceClients) => ({
  list: (organizationId: string, filter: FleetInvoiceFilter = {}) =>
    infiniteQueryOptions({
      ...paging,
      queryKey: fleetInvoiceKeys.list(organizationId, filter),
      // The first call gets the empty token from `initialPageParam`, later ones the token of the
      // page before.
      queryFn: ({ pageParam: pageToken, signal }) =>
        invoices.listFleetInvoices({ ...filter, pageSize: INVOICES_PER_PAGE, pageToken }, { signal }),
      enabled: organizationId !== "",
      meta,
    }),
  // Its key extends that of the paged list, because the two keep data of different shapes and must
  // not share an entry. Invalidating the paged list by its key still reaches this one.
  wholeList: (organizationId: string, filter: FleetInvoiceFilter, isActive: boolean) =>
    queryOptions({
      queryKey: [...fleetInvoiceKeys.list(organizationId, filter), "whole"],
      queryFn: async ({ signal }) => {
        // Reads one page with the same filter and signal; the helpers below call it with the token
        // of the page wanted.
        const read = (pageToken: string) =>
          invoices.listFleetInvoices({ ...filter, pageSize: INVOICES_READ_AT_ONCE, pageToken }, { signal });
        return (await wholeList("invoices", pagesByToken(read))).invoices;
      },
      enabled: organizationId !== "" && isActive,
      meta,
    }),
  detail: (organizationId: string, invoiceId: string) =>
    queryOptions({
      queryKey: fleetInvoiceKeys.detail(organizationId, invoiceId),
      // A query function must not resolve to undefined, so a missing invoice becomes null. The id
      // "new" stands for an invoice that is not stored yet and is not asked for.
      queryFn: async ({ signal }) => (await invoices.getFleetInvoice({ invoiceId }, { signal })).invoice ?? null,
      enabled: organizationId !== "" && invoiceId !== "" && invoiceId !== "new",
      meta,
    }),
  issuer: (organizationId: string) =>
    queryOptions({
      queryKey: fleetInvoiceKeys.issuer(organizationId),
      // Here the organization id goes into the request as well as into the key.
      queryFn: async ({ signal }) =>
        (await payments.getOrganizationDocumentIssuerProfile({ organizationId }, { signal })).profile ?? null,
      enabled: organizationId !== "",
      meta,
    }),
  settings: (organizationId: string) =>
    queryOptions({
      queryKey: fleetInvoiceKeys.settings(organizationId),
      // The request is empty, so only the key keeps the settings of two organizations apart.
      queryFn: ({ signal }) => invoices.getFleetInvoiceSettings({}, { signal }),
      enabled: organizationId !== "",
      meta,
    }),
  orders: (organizationId: string) =>
    infiniteQueryOptions({
      ...paging,
      queryKey: fleetInvoiceKeys.orders(organizationId),
      queryFn: ({ pageParam: pageToken, signal }) =>
        invoices.listFleetInvoiceOrders({ pageSize: ORDERS_PER_PAGE, pageToken }, { signal }),
      enabled: organizationId !== "",
      meta,
    }),
  // Runs only with at least one order and while `isActive` holds. A failure is shown at once
  // instead of being retried.
  dryRun: (organizationId: string, orderIds: readonly string[], isActive = true) =>
    queryOptions({
      queryKey: fleetInvoiceKeys.dryRun(organizationId, orderIds),
      // Calls the method that also creates drafts, here with `validateOnly` set and without a
      // request id. The ids are copied because the request wants an array that is not readonly.
      queryFn: ({ signal }) =>
        invoices.createFleetInvoiceFromOrders({ orderIds: [...orderIds], validateOnly: true }, { signal }),
      enabled: organizationId !== "" && orderIds.length > 0 && isActive,
      staleTime: PREVIEW_STALE_MS,
      retry: false,
      meta,
    }),
  reminders: (organizationId: string, invoiceId: string, isActive = true) =>
    queryOptions({
      queryKey: fleetInvoiceKeys.reminders(organizationId, invoiceId),
      queryFn: async ({ signal }) => (await invoices.listFleetInvoiceReminders({ invoiceId }, { signal })).reminders,
      enabled: organizationId !== "" && invoiceId !== "" && isActive,
      meta,
    }),
  // The empty note is allowed: it does not disable the query, as an empty invoice id does.
  reminderPreview: (organizationId: string, invoiceId: string, note: string, isActive = true) =>
    queryOptions({
      queryKey: fleetInvoiceKeys.reminderPreview(organizationId, invoiceId, note),
      queryFn: ({ signal }) => invoices.previewFleetInvoiceReminder({ invoiceId, note }, { signal }),
      enabled: organizationId !== "" && invoiceId !== "" && isActive,
      staleTime: PREVIEW_STALE_MS,
      retry: false,
      meta,
    }),
  document: (organizationId: string, invoiceId: string, isActive = true) =>
    queryOptions({
      queryKey: fleetInvoiceKeys.document(organizationId, invoiceId),
      queryFn: async ({ signal }) => {
        // One document is enough, as only the first is used; an empty list gives null.
        const request = {
          sourceResourceId: invoiceId,
          sourceResourceType: "fleet_invoice",
          kind: DocumentType.CUSTOMER_TAX_INVOICE,
          pageSize: 1,
          pageToken: "",
        };
        return (await documents.listDocuments(request, { signal })).documents[0] ?? null;
      },
      enabled: organizationId !== "" && invoiceId !== "" && isActive,
      meta,
    }),
});
