/*
 * Lays out the controls above the invoice list: search, status and customer filters, a switch for
 * selecting several, and links to settings, import, orders and a new invoice. It holds no state:
 * the filter and the selection mode come from the parent, and every change goes back through
 * onFilter or onSelecting.
 */
import { ListChecks, Package, Plus, Settings, Upload } from "lucide-react";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { FilterMenu, SearchField, Toolbar, ToolbarButton } from "#ui/tables";
import { INVOICE_STATUSES } from "../rules/invoice-status";
import { CustomerFilter } from "./customer-filter";

/**
 * An empty status means no restriction. The menu needs a real value for that choice, so "" is
 * shown as "all", and choosing "all" is turned back into "".
 */
export type InvoicesFilter = { query: string; status: string; customer: string };

type InvoicesToolbarProps = {
  filter: InvoicesFilter;
  organizationId: string;
  /**
   * Gets just the field that changed, such as { query: "abc" }, so the parent has to merge it into
   * the current filter or the other fields are lost.
   */
  onFilter: (change: Partial<InvoicesFilter>) => void;
  /**
   * Sets the button's label and its pressed state. The button is hidden on narrow screens, which
   * leaves the mode itself as it was.
   */
  isSelecting: boolean;
  /**
   * Called with the opposite of the current mode; nothing switches until the parent passes the new
   * value back in.
   */
  onSelecting: (isSelecting: boolean) => void;
};

/** Title, filters and the ways to a new invoice, in one row. */
export function InvoicesToolbar({ filter, organizationId, onFilter, isSelecting, onSelecting }: InvoicesToolbarProps) {
  const t = useTranslations("fleetInvoices");
  return (
    <Toolbar
      title={t("title")}
      first={<SearchField label={t("list.search")} value={filter.query} onChange={(query) => onFilter({ query })} />}
      filters={
        <>
          <FilterMenu
            name={t("status")}
            value={filter.status || "all"}
            choices={[
              { value: "all", title: t("list.allStatuses") },
              ...INVOICE_STATUSES.map((value) => ({ value: value as string, title: t(`statuses.${value}`) })),
            ]}
            onChoose={(choice) => onFilter({ status: choice === "all" ? "" : choice })}
          />
          <CustomerFilter
            organizationId={organizationId}
            customerId={filter.customer}
            onChoose={(customer) => onFilter({ customer })}
          />
        </>
      }
      actions={
        <>
          <ToolbarButton
            icon={ListChecks}
            label={isSelecting ? t("list.endSelection") : t("list.selectSeveral")}
            hint={t("list.selectionHint")}
            aria-pressed={isSelecting}
            className="max-sm:hidden"
            onClick={() => onSelecting(!isSelecting)}
          />
          <ToolbarButton
            isSign
            icon={Settings}
            label={t("list.settings")}
            render={<DashboardLink href="/fleet/settings?section=invoices" />}
          />
          <ToolbarButton
            icon={Upload}
            label={t("list.import")}
            render={<DashboardLink href="/fleet/invoices/import" />}
          />
          <ToolbarButton
            icon={Package}
            label={t("list.fromOrders")}
            render={<DashboardLink href="/fleet/invoices/orders" />}
          />
        </>
      }
      main={
        <ToolbarButton isMain icon={Plus} label={t("list.new")} render={<DashboardLink href="/fleet/invoices/new" />} />
      }
    />
  );
}
