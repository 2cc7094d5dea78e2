/*
 * Shows the order and vehicle components with fixed data, one section per topic. OrdersBench
 * stacks the sections; each one that needs a choice or a log keeps it in its own state, so
 * sections don't affect each other. Callbacks end in a toast, a log line or a state change, and
 * nothing is sent anywhere. Money is formatted for the current locale where this code does the
 * formatting, while some figures are plain strings that stay the same in every language.
 */
import { PackageSearch } from "lucide-react";
import { useState } from "react";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button } from "#ui/foundation";
import {
  OrderCancellationFlow,
  PlanCard,
  RouteStopRow,
  StatCard,
  StopPinConfirmation,
  VehicleTypePicker,
  type VehicleTypeRecord,
} from "#ui/logistics";
import {
  AdministrationRowAction,
  AdministrationSurface,
  DataTable,
  type DataTableColumn,
  EmptyState,
  SECTION_HEADING_CLASS,
} from "#ui/tables";
import { toast } from "#ui/toast";
import { BenchCase, BenchSection } from "./bench-section";
import { useOrderSamples } from "./order-samples";

export function OrdersBench() {
  const text = useOrderSamples();
  // The stops cover a row with a name, a row without one, an empty address and a long address in
  // the compact size. The pin's frame is relative with a fixed height and clipped overflow, so an
  // absolutely positioned child is placed against it and can't cover the neighbouring columns.
  return (
    <>
      <OrderTables />
      <Vehicles />
      <BenchSection title="Route stops, pin">
        <div className="grid gap-6 sm:grid-cols-3">
          <div>
            <RouteStopRow
              index={1}
              name="Sattlerei Brandau"
              address="Frankfurter Straße 640, 51145 Köln"
              hasConnector
            />
            <RouteStopRow index={2} name="Polsterei Hagenau" address="Rathausplatz 4, 51143 Köln" hasConnector />
            <RouteStopRow index={3} address="" />
          </div>
          <div className="min-w-0">
            <RouteStopRow index={1} size="sm" compact address="Luxemburger Straße 318, 50354 Hürth" hasConnector />
            <RouteStopRow index={2} size="sm" compact address="Am Gleisdreieck 5, Halle 14, Rampe 3, 50769 Köln" />
          </div>
          <div className="relative h-72 overflow-hidden rounded-lg bg-trovela-creme">
            <StopPinConfirmation
              number="2"
              address="Dillenburger Straße 71, 51105 Köln"
              state="idle"
              labels={text.pin}
              onConfirm={() => toast.success(text.pin.confirm)}
              onCancel={() => toast(text.pin.cancel)}
            />
          </div>
        </div>
      </BenchSection>
      <Cancellation />
      <FiguresAndPlans />
    </>
  );
}

/**
 * An empty driver means that none is assigned. Amounts are whole cents, so they stay integers
 * until they are shown.
 */
type Order = { id: string; state: string; pickup: string; driver: string; route: string; totalCents: number };

/**
 * The first order has no driver on purpose: it is the one row that reaches the warning badge and
 * the dash in the driver column. The ids also serve as row ids, so they must stay unique.
 */
const orders: Order[] = [
  { id: "#7F3A21", state: "open", pickup: "13:30", driver: "", route: "Köln → Leverkusen", totalCents: 8990 },
  {
    id: "#E20B77",
    state: "transit",
    pickup: "12:05",
    driver: "Jonas Wiebe",
    route: "Köln → Troisdorf",
    totalCents: 17120,
  },
  {
    id: "#1B77C0",
    state: "planned",
    pickup: "16:30",
    driver: "Elif Aydın",
    route: "Köln → Dormagen",
    totalCents: 6420,
  },
];

/**
 * Builds the columns for both the administration and the compact tables. It calls hooks, so it
 * must itself be called unconditionally during render. The array and its cell functions are new on
 * each render, which is why onEdit may close over the caller's current state.
 */
function useOrderColumns(onEdit: (order: Order) => void): DataTableColumn<Order>[] {
  const text = useOrderSamples();
  const locale = useLocale();
  const money = new Intl.NumberFormat(locale, { style: "currency", currency: "EUR" });
  return [
    {
      accessorKey: "id",
      header: text.status,
      meta: { sortLabel: text.status },
      // An empty string is falsy, so #7F3A21 gets the warning variant and the two orders with a
      // driver get info.
      cell: ({ row }) => <Badge variant={row.original.driver ? "info" : "warning"}>{row.original.id}</Badge>,
    },
    { accessorKey: "pickup", header: text.pickup, meta: { sortLabel: text.pickup } },
    { accessorKey: "route", header: text.route, enableSorting: false },
    { accessorKey: "driver", header: text.driver, cell: ({ getValue }) => getValue() || "—", enableSorting: false },
    {
      accessorKey: "totalCents",
      header: text.total,
      meta: { sortLabel: text.total, headerClassName: "text-end", className: "text-end tabular-nums" },
      // Cents become euros here and nowhere earlier: 8990 / 100 is 89.9, which the currency format
      // shows with two decimals, as €89.90 in English.
      cell: ({ getValue }) => money.format(getValue() / 100),
    },
    {
      id: "actions",
      enableSorting: false,
      // The column has no visible heading, but screen readers still get a name for it.
      header: () => <span className="sr-only">{text.edit}</span>,
      meta: { className: "w-12 text-end" },
      // The order id is part of the label, so the otherwise identical row buttons can be told
      // apart by name.
      cell: ({ row }) => (
        <AdministrationRowAction label={`${text.edit} ${row.original.id}`} onClick={() => onEdit(row.original)} />
      ),
    },
  ];
}

/**
 * The same columns and row ids go to four tables, which differ in data, size and loading state. An
 * empty list is shown both with and without isLoading, since the two cases look alike in the data.
 */
function OrderTables() {
  const text = useOrderSamples();
  // Keeps row openings and edit clicks in the order they happened; the status line below joins
  // them, and its minimum height keeps the layout still while the log is empty.
  const [log, setLog] = useState<string[]>([]);
  // Appends to the log of this render, and the next render hands the table a fresh callback. If
  // the columns were memoized without log as a dependency, a second edit would overwrite the first
  // entry.
  const columns = useOrderColumns((order) => setLog([...log, `${text.edit} ${order.id}`]));
  // Rows are identified by order id instead of position. The preset rowSelection uses the same
  // key, #E20B77, so changing getRowId means changing that key too. No selection handler is
  // passed, so the preset doesn't change here.
  const table = { columns, getRowId: (order: Order) => order.id };
  return (
    <BenchSection title="Data table">
      <BenchCase name="administration: sorting, rows that open, row actions">
        <div className="w-full">
          <DataTable
            {...table}
            data={orders}
            ariaLabel={text.route}
            appearance="administration"
            enableSorting
            manualSorting={false}
            enableRowSelection
            rowSelection={{ "#E20B77": true }}
            onRowActivate={(row) => setLog([...log, row.original.id])}
          />
          <p role="status" className="mt-2 min-h-5 text-sm text-trovela-grey">
            {log.join(", ")}
          </p>
        </div>
      </BenchCase>
      <BenchCase name="compact, empty, loading">
        <div className="w-full">
          <DataTable {...table} data={orders} size="compact" ariaLabel={text.driver} />
          <DataTable {...table} data={[]} size="compact" ariaLabel={text.pickup} />
          <DataTable {...table} data={[]} isLoading ariaLabel={text.total} />
        </div>
      </BenchCase>
      <AdministrationSurface>
        <h3 className={SECTION_HEADING_CLASS}>{text.route}</h3>
        <EmptyState
          icon={PackageSearch}
          title={text.noOrders}
          description={text.noOrdersHelp}
          action={
            <Button variant="outline" size="sm">
              {text.clearFilters}
            </Button>
          }
        />
      </AdministrationSurface>
    </BenchSection>
  );
}

/** Cards enlarge their pictures by a third, so a vehicle needs room around it. */
const van = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-14 -25 190 127" fill="#fff" stroke="#192338" stroke-width="2"><path d="M18 62V22q0-6 6-6h76q8 0 12 6l13 19 16 5q8 3 8 11v4q0 5-5 5H22q-4 0-4-4Z"/><path d="M99 22h2q4 0 7 4l11 16H99Z" fill="#c9d6e8"/><circle cx="40" cy="64" r="9" fill="#192338"/><circle cx="125" cy="64" r="9" fill="#192338"/></svg>`;

/**
 * Renders one vehicle list in the strip, tiles and grid forms, then three pickers with an empty
 * list: loading, failed and simply empty.
 */
function Vehicles() {
  const text = useOrderSamples();
  const locale = useLocale();
  // Must match an id in the list below for a vehicle to start out selected.
  const [chosen, setChosen] = useState("long");
  const money = new Intl.NumberFormat(locale, { style: "currency", currency: "EUR" });
  // The records differ in which optional fields they carry. One has a load area and a description,
  // the trailer has neither payload nor pallets, and the box uses an image URL in place of inline
  // SVG.
  const vehicles: VehicleTypeRecord[] = [
    { id: "small", name: text.small, payloadLabel: "0.6 t", palletsLabel: "1", svgIcon: van },
    {
      id: "long",
      name: text.long,
      payloadLabel: "1.2 t",
      palletsLabel: "4",
      loadAreaLabel: "4.2 × 1.8 m",
      svgIcon: van,
      description: text.vehicleHelp,
    },
    { id: "box", name: text.box, payloadLabel: "0.9 t", palletsLabel: "8", iconUrl: "/missing.png" },
    { id: "truck", name: text.truck, payloadLabel: "2.8 t", palletsLabel: "15", svgIcon: van },
    { id: "trailer", name: text.trailer, svgIcon: van },
  ];
  // All pickers share one selection and one setter, so a choice made in the strip also shows in
  // the tiles and the grid. The empty pickers override vehicles after the spread; placed before
  // it, their empty list would be lost.
  const picker = { vehicles, selectedVehicle: chosen, onSelect: setChosen, labels: text.picker };
  // A made-up price that only has to differ between vehicles: a name of 10 characters gives 40 +
  // 31, so 71 euros. It follows the translated name and therefore changes with the locale.
  const price = (vehicle: VehicleTypeRecord) => (
    <span className="font-semibold text-sm tabular-nums">{money.format(40 + vehicle.name.length * 3.1)}</span>
  );
  // testIdPrefix differs between the three filled pickers, because they list the same vehicle ids
  // on one page.
  return (
    <BenchSection title="Vehicle types">
      <div className="max-w-2xl">
        <VehicleTypePicker
          {...picker}
          testIdPrefix="strip"
          gutter="flush"
          renderPrice={price}
          noneOption={{ label: text.anyVehicle, description: text.anyVehicleHelp }}
        />
      </div>
      <VehicleTypePicker
        {...picker}
        testIdPrefix="tiles"
        layout="tiles"
        gutter="flush"
        renderPrice={price}
        noneOption={{ label: text.anyVehicle, description: text.anyVehicleHelp }}
      />
      <VehicleTypePicker {...picker} testIdPrefix="grid" layout="grid" gutter="flush" showHeading={false} />
      <div className="grid gap-4 sm:grid-cols-3">
        <VehicleTypePicker {...picker} vehicles={[]} isLoading />
        <VehicleTypePicker {...picker} vehicles={[]} error="offline" />
        <VehicleTypePicker {...picker} vehicles={[]} />
      </div>
    </BenchSection>
  );
}

/**
 * Shows the cancellation flow with a request that fails every time, so confirming leads to the
 * error path and never to a finished cancellation. The other two callbacks answer with a toast.
 */
function Cancellation() {
  const text = useOrderSamples();
  // The flow's own wording comes from the message catalogs, where this namespace has to exist;
  // just the description is sample text.
  const t = useTranslations("orderCancellation");
  return (
    <BenchSection title="Order cancellation">
      <div className="max-w-md">
        <OrderCancellationFlow
          t={t}
          fee="15,00 €"
          description={text.cancelBody}
          onPriorityFee={() => toast(t("priority"))}
          onCancel={() => Promise.reject(new Error("offline"))}
          onClose={() => toast(t("keep"))}
        />
      </div>
    </BenchSection>
  );
}

/**
 * Shows stat cards with and without a comparison, and one plan in three variations.
 */
function FiguresAndPlans() {
  const text = useOrderSamples();
  const locale = useLocale();
  // Amounts are in cents: 149 euros a month or 1,490 a year. Twelve single months would cost
  // 1,788, so the yearly price is 298 euros lower and there is a real difference to show.
  const plan = {
    id: "fleet",
    name: text.plan,
    tagline: text.planText,
    monthlyAmountCents: 14900,
    annualAmountCents: 149000,
    currency: "EUR",
    includedOrders: 1500,
    highlights: text.highlights,
    popular: false,
  };
  const labels = {
    perMonth: text.perMonth,
    includedOrdersSuffix: text.orders,
    annualSaving: text.saving,
    annualBilling: text.yearly,
    mostPopular: text.popular,
  };
  // One element is reused by all three plan cards; it has no click handler.
  const action = (
    <Button size="sm" className="w-full">
      {text.choosePlan}
    </Button>
  );
  // Each later card copies the base plan and overrides a few fields after the spread. The second
  // is popular, billed yearly and has the accent and meta rows; the third has zero included orders
  // and a custom price label.
  return (
    <BenchSection title="Figures and plans">
      <div className="grid gap-4 sm:grid-cols-3">
        <StatCard label={text.analytics} value="96,4 %" comparison={text.analyticsCompare} />
        <StatCard label={text.analytics} value="1.204" />
      </div>
      <div className="grid gap-4 lg:grid-cols-3">
        <PlanCard plan={plan} billing="monthly" labels={labels} locale={locale} action={action} />
        <PlanCard
          plan={{ ...plan, popular: true }}
          billing="annual"
          labels={labels}
          locale={locale}
          action={action}
          accent={{ value: "99,5 %", label: text.analytics, delta: "+2,1" }}
          metaRows={[{ label: text.driver, value: "25" }]}
        />
        <PlanCard
          plan={{ ...plan, tagline: text.plan, includedOrders: 0, customPriceLabel: "0,49 €" }}
          billing="annual"
          labels={labels}
          locale={locale}
          action={action}
        />
      </div>
    </BenchSection>
  );
}
