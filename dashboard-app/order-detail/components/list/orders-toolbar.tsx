/*
 * Lays out the controls above an order list and turns each choice into a partial change of the
 * view. Nothing is stored here: the menus show what the view says, and onFilter carries the change
 * to the caller. Drivers get the status menu alone, fleets get menus for origin and tour as well,
 * and everyone but drivers has search and dates.
 */
import { Plus } from "lucide-react";
import type { ReactNode } from "react";
import { ORDER_ORIGIN_FILTERS, ORDER_STATUS_FILTERS, type OrderStatusFilter, type OrdersView } from "#app/orders";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { FilterMenu, Toolbar, ToolbarButton } from "#ui/tables";
import { DateRangeFilter } from "./date-range-filter";
import { OrdersSearch } from "./orders-search";

type OrdersToolbarProps = {
  view: OrdersView;
  /**
   * Shown as chosen when the view names no status.
   */
  defaultStatus: OrderStatusFilter;
  /** Drivers see their own orders and narrow them by status alone. */
  isDriver: boolean;
  /**
   * Also adds the switch for package exceptions to the status menu.
   */
  isFleet: boolean;
  newOrderHref?: string | undefined;
  /**
   * A key set to undefined takes that filter back to its default. The search asks to replace, so
   * that typed texts do not pile up in the history.
   */
  onFilter: (change: Partial<OrdersView>, options?: { replace: boolean }) => void;
  /** More to do with the list as a whole. */
  children?: ReactNode;
};

/**
 * Leads from the values of the view to the names of their translations: "yes" is titled by
 * tourFilter.onTour.
 */
const TOUR_FILTERS = { all: "all", yes: "onTour", no: "withoutTour" } as const;
/**
 * Sets the order of the choices in the menu.
 */
const TOUR_CHOICES = ["all", "yes", "no"] as const;

/** Title, search, filters and the way to a new order, in one row. */
export function OrdersToolbar({
  view,
  defaultStatus,
  isDriver,
  isFleet,
  newOrderHref,
  onFilter,
  children,
}: OrdersToolbarProps) {
  const t = useTranslations("ordersList");
  const tCommand = useTranslations("commandPalette.commands");
  // Made before the layouts part, because both use it: first in the row for drivers, among the
  // filters for all others.
  const status = (
    <FilterMenu
      name={t("columns.status")}
      value={view.status ?? defaultStatus}
      choices={ORDER_STATUS_FILTERS.map((value) => ({ value, title: t(`status.${value}`) }))}
      onChoose={(choice) => onFilter({ status: choice === defaultStatus ? undefined : choice })}
      option={
        isFleet
          ? {
              title: t("filters.packageExceptionsOnly"),
              isOn: view.scans === "exceptions",
              onTurn: (isOn) => onFilter({ scans: isOn ? "exceptions" : undefined }),
            }
          : undefined
      }
    />
  );
  // Leaves before the rest is built, so a link to a new order or further tools passed for a driver
  // are not shown.
  if (isDriver) return <Toolbar title={t("title")} first={status} />;
  return (
    <Toolbar
      title={t("title")}
      first={
        <OrdersSearch
          label={t("searchPlaceholder")}
          value={view.q ?? ""}
          onSearch={(q) => onFilter({ q }, { replace: true })}
        />
      }
      filters={
        <>
          {status}
          {isFleet && (
            <>
              <FilterMenu
                name={t("columns.origin")}
                value={view.origin ?? "all"}
                choices={ORDER_ORIGIN_FILTERS.map((value) => ({ value, title: t(`originFilter.${value}`) }))}
                onChoose={(choice) => onFilter({ origin: choice === "all" ? undefined : choice })}
              />
              <FilterMenu
                name={t("columns.tour")}
                value={view.planned ?? "all"}
                choices={TOUR_CHOICES.map((value) => ({ value, title: t(`tourFilter.${TOUR_FILTERS[value]}`) }))}
                onChoose={(choice) => onFilter({ planned: choice === "all" ? undefined : choice })}
              />
            </>
          )}
          <DateRangeFilter from={view.from} to={view.to} onChoose={({ from, to }) => onFilter({ from, to })} />
        </>
      }
      actions={children}
      main={
        newOrderHref && (
          <ToolbarButton
            isMain
            icon={Plus}
            label={tCommand("createOrder")}
            render={<DashboardLink href={newOrderHref} />}
          />
        )
      }
    />
  );
}
