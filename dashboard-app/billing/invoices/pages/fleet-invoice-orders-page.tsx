/*
 * Lets the user tick orders and turns them into one invoice. The address may name an order, which
 * starts out ticked and is passed to useOrdersToBill to be put on top. The ticked ids are the
 * state; what counts as chosen is worked out from them and the orders at hand on each render. That
 * selection feeds both a dry run, whose total and due date stand beside the button, and the
 * request that creates the invoice. Once creating has begun, both dry runs are told to stop.
 */
import { useState } from "react";
import { DashboardLink, useDashboardRouter, useSearchParams } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { InvoiceErrorAlert } from "../components/invoice-error-alert";
import { OrdersToBillTable } from "../components/orders-to-bill-table";
import { fleetInvoiceActions, useFleetInvoiceChange } from "../data/use-fleet-invoice-actions";
import { useActiveOrganizationId, useFleetInvoiceDryRun } from "../data/use-fleet-invoices";
import { useInvoiceFormats } from "../data/use-invoice-formats";
import { useOrdersToBill } from "../data/use-orders-to-bill";
import { mapFleetInvoiceError } from "../rules/invoice-error";
import { issueProblemKey } from "../rules/issue-problems";

/** Puts completed orders of one customer on an invoice. */
export function FleetInvoiceOrdersPage() {
  const organizationId = useActiveOrganizationId();
  // The key mounts the page afresh when the organization changes, so ids ticked in one fleet are
  // not carried into another.
  return <OrdersToBill key={organizationId} organizationId={organizationId} />;
}

function OrdersToBill({ organizationId }: { organizationId: string }) {
  const t = useTranslations("fleetInvoices");
  const tCommon = useTranslations("common");
  const router = useDashboardRouter();
  const { money, day } = useInvoiceFormats();
  const wantedId = useSearchParams().get("order") ?? "";
  // The address counts for the first render alone: a later change of the order parameter moves
  // wantedId but leaves the ticks as they are.
  const [chosenIds, setChosenIds] = useState(wantedId ? [wantedId] : []);

  const create = useFleetInvoiceChange(organizationId, {
    ...fleetInvoiceActions.createFromOrders,
    // The page still stands while the router moves on, which is why isBilled below counts success
    // as well as a running request.
    onSuccess: ({ id }) => router.push(`/fleet/invoices/${id}`),
  });
  // Ticks alone are not reported as unsaved, since the first argument is fixed to false; just the
  // running request is.
  useUnsavedChanges(false, create.isPending);
  // Orders that are billed can't be tried any more.
  const isBilled = create.isPending || create.isSuccess;
  // A failure and a list can come together, for example when a further page fails. The failure is
  // then shown inline above the orders, and the text for an empty list appears just when there are
  // neither orders nor a failure.
  const { list, orders, isPending, hasFailed, error, retry, problem } = useOrdersToBill(
    organizationId,
    wantedId,
    isBilled,
  );
  // A ticked id counts only if its order is in the list and has a customer. With a, b and c
  // ticked, b lacking a customer and c not loaded, chosen holds just a. The id of c stays in the
  // state and counts as soon as its order is listed.
  const chosen = orders.filter(({ orderId, customerId }) => customerId && chosenIds.includes(orderId));
  // These ids follow the order of the list, not of the clicks. The button sorts a copy before
  // sending, so one selection gives the same request however the list is arranged.
  const selection = chosen.map(({ orderId }) => orderId);
  const dryRun = useFleetInvoiceDryRun(organizationId, selection, !isBilled).data;

  return (
    <>
      <DrawerPanelHeader title={t("billOrders")} closeLabel={tCommon("close")} closeDisabled={create.isPending} />
      <DrawerPanelBody className="flex flex-col gap-4">
        {orders.length > 0 && <p className="text-sm text-trovela-grey">{t("ordersSelectionRule")}</p>}
        <InvoiceErrorAlert error={create.error} />
        {hasFailed && (
          <LoadFailure inline={orders.length > 0} message={mapFleetInvoiceError(error, t)} onRetry={retry} />
        )}
        {problem && (
          <p role="status" className="rounded-lg bg-amber-bg px-3 py-2 text-amber-text text-sm">
            {problem === "notBillable"
              ? t("orderNotBillable")
              : t.rich("orderWithoutCustomer", {
                  // The wanted id comes from the address and may hold any characters, so it is
                  // encoded before it goes into another one.
                  link: (text) => (
                    <DashboardLink href={`/fleet/orders?orderId=${encodeURIComponent(wantedId)}`} className="underline">
                      {text}
                    </DashboardLink>
                  ),
                })}
          </p>
        )}
        {orders.length > 0 && (
          <div className="shrink-0">
            <OrdersToBillTable
              orders={orders}
              chosenIds={selection}
              customerId={chosen[0]?.customerId}
              disabled={create.isPending}
              onChoose={(orderId, isChosen) =>
                setChosenIds((ids) => (isChosen ? [...ids, orderId] : ids.filter((id) => id !== orderId)))
              }
            />
          </div>
        )}
        {orders.length === 0 && !hasFailed && (
          <p role="status" className="py-8 text-center text-sm text-trovela-grey">
            {isPending ? t("loading") : t("noOrders")}
          </p>
        )}
        {!isPending && list.hasNextPage && (
          <Button
            variant="outline"
            size="chat"
            className="self-center"
            disabled={list.isFetching}
            onClick={() => list.fetchNextPage()}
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
