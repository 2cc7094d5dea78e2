import { ListChecks, Package, Plus, Search, Settings, Upload } from "lucide-react";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger } from "#ui/fields";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { INVOICE_STATUSES } from "../rules/invoice-status";
import { INVOICE_INPUT_CLASS } from "./invoice-field";

export type InvoicesFilter = { query: string; status: string; customer: string };

type InvoicesToolbarProps = {
  filter: InvoicesFilter;
  /** Business partners that can be filtered by. */
  customers: readonly { id: string; displayName: string }[];
  onFilter: (change: Partial<InvoicesFilter>) => void;
  isSelecting: boolean;
  onSelecting: (isSelecting: boolean) => void;
};

const tool = { variant: "outline", size: "chat" } as const;
const TOOL_CLASS = cn(buttonVariants(tool), "h-(--control-tool) border-white");

/** Title, filters and the ways to a new invoice, in one row. */
export function InvoicesToolbar({ filter, customers, onFilter, isSelecting, onSelecting }: InvoicesToolbarProps) {
  const t = useTranslations("fleetInvoices");
  const statuses = INVOICE_STATUSES.map((value) => ({ value: value as string, label: t(`statuses.${value}`) }));
  const partners = customers.map(({ id, displayName }) => ({ value: id, label: displayName }));
  return (
    <div className="flex flex-wrap items-center gap-2">
      <h1 className="me-2 font-semibold text-xl">{t("title")}</h1>
      <span className="relative max-w-60 grow basis-40">
        <Search aria-hidden="true" className="absolute start-3 top-3 size-4 text-trovela-grey" />
        <input
          type="search"
          aria-label={t("list.search")}
          placeholder={t("list.search")}
          className={cn(INVOICE_INPUT_CLASS, "border-white ps-9")}
          value={filter.query}
          onChange={({ currentTarget }) => onFilter({ query: currentTarget.value })}
        />
      </span>
      <FilterSelect
        label={t("status")}
        all={t("list.allStatuses")}
        value={filter.status}
        options={statuses}
        onChange={(status) => onFilter({ status })}
      />
      <FilterSelect
        label={t("customer")}
        all={t("list.allCustomers")}
        value={filter.customer}
        options={partners}
        onChange={(customer) => onFilter({ customer })}
      />
      <div className="ms-auto flex flex-wrap items-center gap-2">
        <Button
          {...tool}
          className="h-(--control-tool) border-white max-sm:hidden"
          aria-pressed={isSelecting}
          title={t("list.selectionHint")}
          onClick={() => onSelecting(!isSelecting)}
        >
          <ListChecks aria-hidden="true" />
          {isSelecting ? t("list.endSelection") : t("list.selectSeveral")}
        </Button>
        <DashboardLink
          href="/fleet/settings?section=invoices"
          aria-label={t("list.settings")}
          title={t("list.settings")}
          className={TOOL_CLASS}
        >
          <Settings aria-hidden="true" />
        </DashboardLink>
        <DashboardLink href="/fleet/invoices/import" className={TOOL_CLASS}>
          <Upload aria-hidden="true" />
          {t("list.import")}
        </DashboardLink>
        <DashboardLink href="/fleet/invoices/orders" className={TOOL_CLASS}>
          <Package aria-hidden="true" />
          {t("list.fromOrders")}
        </DashboardLink>
        <DashboardLink
          href="/fleet/invoices/new"
          className={cn(buttonVariants({ size: "chat" }), "h-(--control-tool) text-sm")}
        >
          <Plus aria-hidden="true" />
          {t("list.new")}
        </DashboardLink>
      </div>
    </div>
  );
}

type FilterSelectProps = {
  label: string;
  /** What stands there while nothing is chosen. */
  all: string;
  value: string;
  options: readonly { value: string; label: string }[];
  onChange: (value: string) => void;
};

const ALL = "all";

function FilterSelect({ label, all, value, options, onChange }: FilterSelectProps) {
  // A link may have named a customer that is no longer in the list.
  const chosen = options.find((option) => option.value === value) ?? (value ? { value, label: "…" } : undefined);
  return (
    <Select value={chosen?.value ?? ALL} onValueChange={(next) => onChange(!next || next === ALL ? "" : next)}>
      <SelectTrigger size="sm" aria-label={label} className="w-auto max-w-56 border-white">
        <span className="truncate">{chosen?.label ?? all}</span>
      </SelectTrigger>
      <SelectContent>
        <SelectItem value={ALL} className="text-sm">
          {all}
        </SelectItem>
        {options.map((option) => (
          <SelectItem key={option.value} value={option.value} className="text-sm">
            {option.label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
