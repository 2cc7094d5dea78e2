/*
 * Gives components a hook for each invoicing query and one function that invalidates them all. The
 * hooks only pick the query options and run them, so keys, conditions and page sizes are decided
 * in the queries. Lists and orders load page by page, the others as one result. The organization
 * id usually comes from the session and is empty at first, which keeps the queries disabled.
 */
import { useInfiniteQuery, useQuery, useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { useSession } from "#app/runtime";
import { fleetInvoiceClients } from "./fleet-invoice-clients";
import { type FleetInvoiceFilter, fleetInvoiceKeys, fleetInvoiceQueries } from "./fleet-invoice-queries";

/**
 * New clients and options on each call do no harm, as the cache goes by the query keys and not by
 * these objects.
 */
const queries = () => fleetInvoiceQueries(fleetInvoiceClients());

export const useFleetInvoiceList = (organizationId: string, filter?: FleetInvoiceFilter) =>
  useInfiniteQuery(queries().list(organizationId, filter));

/** All invoices that fit the filter, for what is done with all of them. */
export const useWholeFleetInvoiceList = (organizationId: string, filter: FleetInvoiceFilter, isActive: boolean) =>
  useQuery(queries().wholeList(organizationId, filter, isActive));

/**
 * With an empty id or "new" it stays without data and sends nothing, so it can be called before an
 * invoice exists.
 */
export const useFleetInvoice = (organizationId: string, invoiceId: string) =>
  useQuery(queries().detail(organizationId, invoiceId));

export const useFleetInvoiceIssuer = (organizationId: string) => useQuery(queries().issuer(organizationId));

export const useFleetInvoiceSettings = (organizationId: string) => useQuery(queries().settings(organizationId));

export const useFleetInvoiceOrders = (organizationId: string) => useInfiniteQuery(queries().orders(organizationId));

/**
 * An omitted `isActive` takes the default of the query, which is true; this holds for the hooks
 * below as well.
 */
export const useFleetInvoiceDryRun = (organizationId: string, orderIds: readonly string[], isActive?: boolean) =>
  useQuery(queries().dryRun(organizationId, orderIds, isActive));

export const useFleetInvoiceReminders = (organizationId: string, invoiceId: string, isActive?: boolean) =>
  useQuery(queries().reminders(organizationId, invoiceId, isActive));

export const useFleetInvoiceReminderPreview = (
  organizationId: string,
  invoiceId: string,
  note: string,
  isActive?: boolean,
) => useQuery(queries().reminderPreview(organizationId, invoiceId, note, isActive));

export const useFleetInvoiceDocument = (organizationId: string, invoiceId: string, isActive?: boolean) =>
  useQuery(queries().document(organizationId, invoiceId, isActive));

/** Returns the function that reads everything about a fleet's invoices anew. Call it after each write. */
export function useInvalidateFleetInvoices(organizationId: string): () => Promise<void> {
  const queryClient = useQueryClient();
  // The function keeps its identity while client and organization stay the same, so it can stand
  // in dependency lists. Its promise settles once the queries in use have been fetched again.
  return useCallback(
    () => queryClient.invalidateQueries({ queryKey: fleetInvoiceKeys.all(organizationId) }),
    [queryClient, organizationId],
  );
}

/** The fleet that is open; empty while it is not known. */
export const useActiveOrganizationId = (): string => useSession().data?.session.activeOrganizationId ?? "";
