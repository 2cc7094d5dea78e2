import { Plus } from "lucide-react";
import type { ReactNode } from "react";
import { ORDER_ORIGIN_FILTERS, ORDER_STATUS_FILTERS, type OrderStatusFilter, type OrdersView } from "#app/orders";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { DateRangeFilter } from "./date-range-filter";
import { FilterMenu } from "./filter-menu";
import { SearchField } from "./search-field";

type OrdersToolbarProps = {
  view: OrdersView;
  defaultStatus: OrderStatusFilter;
  /** Drivers see their own orders and narrow them by status alone. */
  isDriver: boolean;
  isFleet: boolean;
  newOrderHref?: string | undefined;
  onFilter: (change: Partial<OrdersView>, options?: { replace: boolean }) => void;
  /** More to do with the list as a whole. */
  children?: ReactNode;
};

const TOUR_FILTERS = { all: "all", yes: "onTour", no: "withoutTour" } as const;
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
  const status = view.status ?? defaultStatus;
  const origin = view.origin ?? "all";
  return (
    <div className="flex flex-wrap items-center gap-2">
      <h1 className="me-2 font-semibold text-xl">{t("title")}</h1>
      {!isDriver && (
        <SearchField
          label={t("searchPlaceholder")}
          value={view.q ?? ""}
          onSearch={(q) => onFilter({ q }, { replace: true })}
        />
      )}
      <FilterMenu
        label={status === "all" ? t("status.all") : `${t("columns.status")}: ${t(`status.${status}`)}`}
        value={status}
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
      {isFleet && (
        <FilterMenu
          label={`${t("columns.origin")}: ${t(`originFilter.${origin}`)}`}
          value={origin}
          choices={ORDER_ORIGIN_FILTERS.map((value) => ({ value, title: t(`originFilter.${value}`) }))}
          onChoose={(choice) => onFilter({ origin: choice === "all" ? undefined : choice })}
        />
      )}
      {isFleet && (
        <FilterMenu
          label={t(`tourFilter.${TOUR_FILTERS[view.planned ?? "all"]}`)}
          value={view.planned ?? "all"}
          choices={TOUR_CHOICES.map((value) => ({ value, title: t(`tourFilter.${TOUR_FILTERS[value]}`) }))}
          onChoose={(choice) => onFilter({ planned: choice === "all" ? undefined : choice })}
        />
      )}
      {!isDriver && (
        <DateRangeFilter from={view.from} to={view.to} onChoose={({ from, to }) => onFilter({ from, to })} />
      )}
      <div className="ms-auto flex items-center gap-2">
        {children}
        {newOrderHref && (
          <DashboardLink
            href={newOrderHref}
            className={cn(buttonVariants({ size: "chat" }), "h-(--control-tool) text-sm")}
          >
            <Plus aria-hidden="true" />
            {tCommand("createOrder")}
          </DashboardLink>
        )}
      </div>
    </div>
  );
}
