/*
 * Shows the fleet's invoices in a table that can be filtered, extended page by page and ticked for
 * bulk actions. Search text, status and customer narrow the query, and changing any of them
 * through the toolbar empties the selection. The selection is null while selecting is off and a
 * set of ids while it is on, and the table, the toolbar and the bulk actions all go by that
 * difference. The customer is also kept in the address, whereas the other two filters live in the
 * page alone.
 */
import { FileText, SearchX } from "lucide-react";
import { useState } from "react";
import { DashboardLink, useDashboardLocation, useDashboardRouter, useDebouncedValue } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Button, buttonVariants, Spinner } from "#ui/foundation";
import {
  EmptyState,
  LoadFailure,
  PlaceholderRows,
  TABLE_HEAD_ROW_CLASS,
  Table,
  TableBody,
  TableHead,
  TableHeader,
  TableRow,
  tableBodyCellVariants,
} from "#ui/tables";
import { FleetInvoiceBulkActions } from "../components/fleet-invoice-bulk-actions";
import { FleetInvoiceRow } from "../components/fleet-invoice-row";
import { FleetInvoicingToggle } from "../components/fleet-invoicing-toggle";
import { type InvoicesFilter, InvoicesToolbar } from "../components/invoices-toolbar";
import { useActiveOrganizationId, useFleetInvoiceList, useWholeFleetInvoiceList } from "../data/use-fleet-invoices";
import { useFleetInvoicing } from "../data/use-fleet-invoicing";
import { mapFleetInvoiceError } from "../rules/invoice-error";
import { isPayable } from "../rules/invoice-status";

/**
 * Milliseconds for which the search text has to rest before the list is queried with it.
 */
const SETTLED_MS = 250;
/**
 * One shared empty selection. It means that selecting is on with nothing ticked, which null does
 * not.
 */
const NOTHING: ReadonlySet<string> = new Set();

/** All invoices of the fleet, newest first. The address may name a customer whose invoices are meant. */
export function FleetInvoicesPage() {
  const t = useTranslations("fleetInvoices");
  const tInvoices = useTranslations("businessBilling.invoices");
  const organizationId = useActiveOrganizationId();
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const [query, setQuery] = useState("");
  const [status, setStatus] = useState("");
  const { customer, setCustomer } = useCustomerFilter(searchParams.get("customer") ?? "");
  const invoicing = useFleetInvoicing();
  const [selectedIds, setSelectedIds] = useState<ReadonlySet<string> | null>(null);
  // Trimmed before the delay, so a space typed at the end does not lead to another query.
  const settledQuery = useDebouncedValue(query.trim(), SETTLED_MS);

  // Both the paged list and the whole list take this object, so ticking all reaches further
  // invoices under the same filters and no others.
  const narrowed = { crmAccountId: customer, status, query: settledQuery };
  const list = useFleetInvoiceList(organizationId, narrowed);
  const invoices = list.data?.pages.flatMap((page) => page.invoices) ?? [];
  // "/fleet/invoices/i7" gives "i7" and marks that row as open; the bare list address gives an
  // empty id.
  const openId = pathname.startsWith("/fleet/invoices/") ? pathname.slice("/fleet/invoices/".length) : "";
  const isFiltered = Boolean(query || status || customer);

  // Undefined leaves a filter alone while an empty string clears it, hence the comparisons with
  // undefined instead of a plain truth test.
  const filter = (change: Partial<InvoicesFilter>) => {
    if (change.query !== undefined) setQuery(change.query);
    if (change.status !== undefined) setStatus(change.status);
    if (change.customer !== undefined) {
      setCustomer(change.customer);
      // An empty customer passes an empty string on, which makes no parameters, so the address
      // becomes "/fleet/invoices" without a question mark. Customer c1 gives
      // "/fleet/invoices?customer=c1". Replacing the address keeps filter changes out of the
      // browser's history.
      const next = new URLSearchParams(change.customer && { customer: change.customer });
      router.replace(`/fleet/invoices${next.size > 0 ? `?${next}` : ""}`, { scroll: false });
    }
    // Ticked invoices may no longer be listed under the new filter, so the ticks go. Null stays
    // null: filtering does not switch selecting on.
    setSelectedIds((selected) => selected && NOTHING);
  };
  // Works on a copy, because React would not notice a change inside the set it already holds.
  // Starting from null is fine too, as a Set made from null is empty.
  const select = (ids: readonly string[], isSelected: boolean) =>
    setSelectedIds((now) => {
      const next = new Set(now);
      for (const id of ids) isSelected ? next.add(id) : next.delete(id);
      return next;
    });

  // Ticking all covers the loaded invoices that are payable. With five loaded and three of them
  // payable, three ticks make hasTickedAll true. Without any payable invoice it stays false,
  // because the count must be above zero.
  const selectable = invoices.filter(isPayable).map(({ id }) => id);
  const selectedCount = selectable.filter((id) => selectedIds?.has(id)).length;
  // Who has ticked all that he sees may mean those further down, too.
  const hasTickedAll = selectedCount > 0 && selectedCount === selectable.length;
  // The whole list is wanted only when everything selectable is ticked and more pages remain.
  // Until it arrives, the bulk actions get the loaded invoices.
  const { data: all } = useWholeFleetInvoiceList(organizationId, narrowed, hasTickedAll && list.hasNextPage);
  // The ids double as translation keys, and the placeholder rows use the same columns, so the
  // table keeps its layout while loading.
  const heads = [
    { id: "invoice", className: "w-[22%] @max-3xl:w-1/4" },
    { id: "customer", className: "w-[22%] @max-3xl:w-1/4" },
    { id: "issuedDate", className: "@max-5xl:hidden" },
    { id: "dueDate", className: "@max-3xl:hidden" },
    { id: "total", className: "text-end" },
    { id: "status", className: "" },
    { id: "delivery", className: "@max-4xl:hidden" },
  ] as const;

  const content = () => {
    // Comes before the test for emptiness: a list that failed to load has no invoices either and
    // would otherwise pass for an empty one.
    if (hasFailedToLoad(list)) {
      const hint = list.error ? mapFleetInvoiceError(list.error, t) : undefined;
      return <LoadFailure message={tInvoices("loadFailed")} hint={hint} onRetry={list.refetch} />;
    }
    // While the first page is pending this is skipped, and the table below shows its head with
    // placeholder rows.
    if (!list.isPending && invoices.length === 0) {
      return isFiltered ? (
        <EmptyState
          icon={SearchX}
          title={t("list.noMatch")}
          description={t("list.noMatchHint")}
          action={
            <Button variant="outline" size="sm" onClick={() => filter({ query: "", status: "", customer: "" })}>
              {t("list.clearFilters")}
            </Button>
          }
        />
      ) : (
        <EmptyState
          icon={FileText}
          title={t("empty")}
          description={t("list.emptyHint")}
          action={
            <DashboardLink href="/fleet/invoices/new" className={buttonVariants({ variant: "outline", size: "sm" })}>
              {t("list.new")}
            </DashboardLink>
          }
        />
      );
    }
    return (
      <Table aria-label={t("title")} aria-busy={list.isPending || undefined}>
        <TableHeader className="max-sm:hidden">
          <TableRow tone="brand" className={TABLE_HEAD_ROW_CLASS}>
            {selectedIds && (
              <TableHead size="compact" className="w-10">
                <Checkbox
                  aria-label={t("list.selectAll")}
                  checked={hasTickedAll}
                  indeterminate={selectedCount > 0 && selectedCount < selectable.length}
                  onCheckedChange={(isSelected) => (isSelected ? select(selectable, true) : setSelectedIds(NOTHING))}
                />
              </TableHead>
            )}
            {heads.map(({ id, className }) => (
              <TableHead key={id} size="compact" className={className}>
                {t(id)}
              </TableHead>
            ))}
            <TableHead size="compact" className="w-10 @max-3xl:hidden" />
          </TableRow>
        </TableHeader>
        <TableBody className={tableBodyCellVariants({ size: "compact" })}>
          {list.isPending && <PlaceholderRows columns={heads} className="h-13" />}
          {invoices.map((invoice) => (
            <FleetInvoiceRow
              key={invoice.id}
              invoice={invoice}
              isOpen={invoice.id === openId}
              selection={
                selectedIds
                  ? {
                      isSelected: selectedIds.has(invoice.id),
                      // A single row goes through the same function as ticking all, with a list of
                      // one id.
                      onSelect: (isSelected) => select([invoice.id], isSelected),
                    }
                  : undefined
              }
            />
          ))}
        </TableBody>
      </Table>
    );
  };

  return (
    <div className="flex min-h-full flex-col gap-3 bg-trovela-creme px-4 py-4 sm:px-6">
      <InvoicesToolbar
        filter={{ query, status, customer }}
        organizationId={organizationId}
        onFilter={filter}
        isSelecting={selectedIds !== null}
        onSelecting={(isSelecting) => setSelectedIds(isSelecting ? NOTHING : null)}
      />
      {!invoicing.isLoading && !invoicing.enabled && (
        <section className="rounded-xl bg-white p-4 shadow-xs">
          <FleetInvoicingToggle />
        </section>
      )}
      <div className="@container overflow-clip rounded-xl bg-white shadow-xs">
        {content()}
        {list.hasNextPage && (
          <div className="flex justify-center border-trovela-creme border-t p-3">
            <Button
              variant="outline"
              size="chat"
              disabled={list.isFetchingNextPage}
              onClick={() => list.fetchNextPage()}
            >
              {list.isFetchingNextPage && <Spinner className="size-4" />}
              {t("loadMore")}
            </Button>
          </div>
        )}
        <FleetInvoiceBulkActions
          organizationId={organizationId}
          invoices={all ?? invoices}
          hasTickedAll={hasTickedAll}
          selectedIds={selectedIds ?? NOTHING}
          onSelect={setSelectedIds}
          onClear={() => setSelectedIds(null)}
        />
      </div>
    </div>
  );
}

/** The customer whose invoices are meant. An invoice that opens over the list has an address of its own; the list stays as it is. */
function useCustomerFilter(named: string) {
  const [customer, setCustomer] = useState(named);
  // Remembers what the address last named, to tell a change of address from a customer picked in
  // the toolbar.
  const [lastNamed, setLastNamed] = useState(named);
  // Setting state while rendering makes React render again at once, before the old customer
  // reaches the screen. The comparison ends this after one round; without it the rendering would
  // loop.
  if (named !== lastNamed) {
    setLastNamed(named);
    // From "?customer=c1" to an open invoice the name turns empty and the customer stays c1.
    // Clearing the filter therefore needs setCustomer, as an empty address alone does not do it.
    if (named) setCustomer(named);
  }
  return { customer, setCustomer };
}
