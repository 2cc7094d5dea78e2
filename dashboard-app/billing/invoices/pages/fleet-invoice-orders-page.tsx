import { useEffect, useRef, useState } from "react";
import { formatOrderReference } from "#app/orders";
import { DashboardLink, useDashboardRouter, useSearchParams } from "#app/runtime";
import { useFurtherPages } from "#app/runtime/queries";
import { useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { TABLE_HEAD_ROW_CLASS, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from "#ui/tables";
import { InvoiceErrorAlert } from "../components/invoice-error-alert";
import { fleetInvoiceActions, useFleetInvoiceChange } from "../data/use-fleet-invoice-actions";
import { useActiveOrganizationId, useFleetInvoiceDryRun, useFleetInvoiceOrders } from "../data/use-fleet-invoices";
import { useInvoiceFormats } from "../data/use-invoice-formats";
import { issueProblemKey } from "../rules/issue-problems";

/** Puts completed orders of one customer on an invoice. */
export function FleetInvoiceOrdersPage() {
  const organizationId = useActiveOrganizationId();
  return <OrdersToBill key={organizationId} organizationId={organizationId} />;
}

function OrdersToBill({ organizationId }: { organizationId: string }) {
  const t = useTranslations("fleetInvoices");
  const tCommon = useTranslations("common");
  const router = useDashboardRouter();
  const { money, day } = useInvoiceFormats();
  const wantedId = useSearchParams().get("order") ?? "";
  const [chosenIds, setChosenIds] = useState(wantedId ? [wantedId] : []);

  const query = useFleetInvoiceOrders(organizationId);
  const orders = query.data?.pages.flatMap((page) => page.orders) ?? [];
  const isWantedLoaded = !wantedId || orders.some(({ orderId }) => orderId === wantedId);
  // Whoever comes from an order finds it chosen, however far down it stands.
  useFurtherPages(query, !isWantedLoaded);
  const wantedRow = useRef<HTMLTableRowElement>(null);
  useEffect(() => {
    if (isWantedLoaded) wantedRow.current?.scrollIntoView({ block: "center" });
  }, [isWantedLoaded]);
  const selection = chosenIds.filter((id) => orders.some((order) => order.orderId === id && order.customerId));
  const lacksCustomer = orders.some(({ orderId, customerId }) => orderId === wantedId && !customerId);
  const customerId = orders.find(({ orderId }) => selection.includes(orderId))?.customerId;

  const create = useFleetInvoiceChange(organizationId, {
    ...fleetInvoiceActions.createFromOrders,
    onSuccess: ({ id }) => router.push(`/fleet/invoices/${id}`),
  });
  useUnsavedChanges(false, create.isPending);
  // Orders that are billed can't be tried any more.
  const dryRun = useFleetInvoiceDryRun(organizationId, selection, !create.isPending && !create.isSuccess).data;

  const isMissing = !isWantedLoaded && query.isSuccess && !query.hasNextPage;

  return (
    <>
      <DrawerPanelHeader title={t("billOrders")} closeLabel={tCommon("close")} closeDisabled={create.isPending} />
      <DrawerPanelBody className="flex flex-col gap-4">
        {orders.length > 0 && <p className="text-sm text-trovela-grey">{t("ordersSelectionRule")}</p>}
        <InvoiceErrorAlert error={create.error ?? query.error} />
        {isMissing && (
          <p role="status" className="rounded-lg bg-amber-bg px-3 py-2 text-amber-text text-sm">
            {t("orderNotBillable")}
          </p>
        )}
        {lacksCustomer && (
          <p role="status" className="rounded-lg bg-amber-bg px-3 py-2 text-amber-text text-sm">
            {t.rich("orderWithoutCustomer", {
              link: (text) => (
                <DashboardLink href={`/fleet/orders?orderId=${encodeURIComponent(wantedId)}`} className="underline">
                  {text}
                </DashboardLink>
              ),
            })}
          </p>
        )}
        {orders.length > 0 && (
          <Table aria-label={t("billOrders")}>
            <TableHeader className="max-sm:hidden">
              <TableRow tone="brand" className={TABLE_HEAD_ROW_CLASS}>
                <TableHead size="compact" className="w-10">
                  <span className="sr-only">{t("select")}</span>
                </TableHead>
                <TableHead size="compact">{t("order")}</TableHead>
                <TableHead size="compact">{t("customer")}</TableHead>
                <TableHead size="compact">{t("serviceDate")}</TableHead>
                <TableHead size="compact" className="text-end">
                  {t("total")}
                </TableHead>
              </TableRow>
            </TableHeader>
            <TableBody>
              {orders.map((order) => {
                const isChosen = selection.includes(order.orderId);
                const isOfAnother = selection.length > 0 && order.customerId !== customerId;
                return (
                  <TableRow
                    key={order.orderId}
                    ref={order.orderId === wantedId ? wantedRow : undefined}
                    tone="brand"
                    className="text-sm max-sm:flex max-sm:flex-wrap"
                  >
                    <TableCell size="compact" className="h-12">
                      <Checkbox
                        aria-label={`${t("select")} ${formatOrderReference(order.orderId)}`}
                        checked={isChosen}
                        disabled={create.isPending || !order.customerId || isOfAnother}
                        onCheckedChange={(isTicked) =>
                          setChosenIds((ids) =>
                            isTicked ? [...ids, order.orderId] : ids.filter((id) => id !== order.orderId),
                          )
                        }
                      />
                    </TableCell>
                    <Captioned caption={t("order")}>
                      <DashboardLink
                        href={`/fleet/orders?orderId=${encodeURIComponent(order.orderId)}`}
                        className="font-medium hover:underline"
                      >
                        {formatOrderReference(order.orderId)}
                      </DashboardLink>
                    </Captioned>
                    <Captioned caption={t("customer")}>{order.customerName || t("customerMissing")}</Captioned>
                    <Captioned caption={t("serviceDate")}>{day(order.serviceDate)}</Captioned>
                    <Captioned caption={t("total")} className="text-end tabular-nums max-sm:text-start">
                      {money(order.grossCents, order.currency)}
                    </Captioned>
                  </TableRow>
                );
              })}
            </TableBody>
          </Table>
        )}
        {orders.length === 0 && !query.error && (
          <p role="status" className="py-8 text-center text-sm text-trovela-grey">
            {query.isPending ? t("loading") : t("noOrders")}
          </p>
        )}
        {query.hasNextPage && (
          <Button
            variant="outline"
            size="chat"
            className="self-center"
            disabled={query.isFetching}
            onClick={() => query.fetchNextPage()}
          >
            {t("loadMore")}
          </Button>
        )}
      </DrawerPanelBody>
      <DrawerPanelFooter className="sm:items-center">
        <Button
          size="sm"
          disabled={selection.length === 0 || create.isPending}
          onClick={() => create.mutate([...selection].sort())}
        >
          {create.isPending && <Spinner className="size-4" />}
          {t("createFromSelection", { count: selection.length })}
        </Button>
        {selection.length > 0 && dryRun?.invoice && (
          <div role="status" className="text-sm">
            <p className="font-medium tabular-nums">
              {t("dryRunSummary", {
                gross: money(dryRun.invoice.grossTotalCents, dryRun.invoice.draft?.currency),
                due: day(dryRun.invoice.draft?.dueDate),
              })}
            </p>
            {dryRun.issueProblems.map((problem) => (
              <p key={problem} className="text-amber-text">
                {t(issueProblemKey(problem))}
              </p>
            ))}
          </div>
        )}
      </DrawerPanelFooter>
    </>
  );
}

type CaptionedProps = { caption: string; className?: string; children: React.ReactNode };

/** A cell that names its column itself where the head is hidden. */
function Captioned({ caption, className = "", children }: CaptionedProps) {
  return (
    <TableCell size="compact" className={className}>
      <span className="me-2 text-trovela-grey sm:hidden">{caption}</span>
      {children}
    </TableCell>
  );
}
