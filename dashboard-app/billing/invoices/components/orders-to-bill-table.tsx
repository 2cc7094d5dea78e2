/*
 * Lists billable orders in a table with a checkbox on each row, limited to one customer at a time.
 * The parent owns the choice and passes it in; a context carries it past the table to the
 * checkboxes. That way the column definitions need not depend on the choice and stay the same
 * while boxes are ticked.
 */
import { createContext, useContext, useMemo } from "react";
import { formatOrderReference } from "#app/orders";
import { DashboardLink } from "#app/runtime";
import type { FleetInvoiceOrder } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { DataTable, type DataTableColumn } from "#ui/tables";
import { useInvoiceFormats } from "../data/use-invoice-formats";

type Choice = {
  /**
   * Order ids, not customer ids; a box is ticked if its order is in this list.
   */
  chosenIds: readonly string[];
  /** Whose orders are chosen; others can't come along. */
  customerId: string | undefined;
  disabled: boolean;
  onChoose: (orderId: string, isChosen: boolean) => void;
};

/**
 * A checkbox rendered outside the provider falls back to this: nothing chosen, and disabled.
 */
const ChoiceContext = createContext<Choice>({
  chosenIds: [],
  customerId: undefined,
  disabled: true,
  onChoose: () => {},
});

const idOf = ({ orderId }: FleetInvoiceOrder) => orderId;

/** Orders that can be billed, to choose those of one customer. */
export function OrdersToBillTable({ orders, ...choice }: Choice & { orders: FleetInvoiceOrder[] }) {
  const t = useTranslations("fleetInvoices");
  const { money, day } = useInvoiceFormats();
  // The choice is left out of the dependencies because no column reads it. A column that used it
  // directly would show stale values; read it from the context instead, as ChoiceBox does.
  const columns = useMemo<DataTableColumn<FleetInvoiceOrder>[]>(
    () => [
      {
        id: "select",
        header: () => <span className="sr-only">{t("select")}</span>,
        meta: { headerClassName: "w-12" },
        // A component and not an inline checkbox, since it needs hooks to read the context.
        cell: ({ row }) => <ChoiceBox order={row.original} />,
      },
      {
        id: "order",
        header: t("order"),
        meta: { headerClassName: "w-1/6" },
        cell: ({ row: { original } }) => (
          <DashboardLink
            href={`/fleet/orders?orderId=${encodeURIComponent(original.orderId)}`}
            className="font-medium hover:underline"
          >
            {formatOrderReference(original.orderId)}
          </DashboardLink>
        ),
      },
      {
        id: "customer",
        header: t("customer"),
        meta: { className: "truncate" },
        // An empty name gets the replacement text as well as a missing one.
        cell: ({ row }) => row.original.customerName || t("customerMissing"),
      },
      {
        id: "serviceDate",
        header: t("serviceDate"),
        meta: { headerClassName: "w-1/5" },
        cell: ({ row }) => day(row.original.serviceDate),
      },
      {
        id: "total",
        header: t("total"),
        meta: { headerClassName: "w-1/6 text-end", className: "text-end tabular-nums" },
        cell: ({ row }) => money(row.original.grossCents, row.original.currency),
      },
    ],
    [t, money, day],
  );
  // The class h-12 is 3rem, or 48 pixels at the usual root size, and has to agree with rowHeight
  // if either is changed.
  return (
    <ChoiceContext value={choice}>
      <DataTable
        ariaLabel={t("billOrders")}
        size="compact"
        tone="brand"
        data={orders}
        columns={columns}
        getRowId={idOf}
        tableClassName="table-fixed text-sm"
        rowClassName="h-12"
        rowHeight={48}
      />
    </ChoiceContext>
  );
}

function ChoiceBox({ order: { orderId, customerId } }: { order: FleetInvoiceOrder }) {
  const t = useTranslations("fleetInvoices");
  const choice = useContext(ChoiceContext);
  // Undefined means no customer is settled yet, so no order is ruled out on this ground. Once
  // customer "a" is settled, an order of "b" is disabled. An order without a customer is disabled
  // in either case.
  const isOfAnother = choice.customerId !== undefined && choice.customerId !== customerId;
  return (
    <Checkbox
      aria-label={`${t("select")} ${formatOrderReference(orderId)}`}
      checked={choice.chosenIds.includes(orderId)}
      disabled={choice.disabled || !customerId || isOfAnother}
      onCheckedChange={(isChosen) => choice.onChoose(orderId, isChosen)}
    />
  );
}
