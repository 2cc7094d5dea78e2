import { useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger } from "#ui/fields";
import { isPayoutStatusFilter, PAYOUT_STATUS_FILTERS, type PayoutStatusFilter } from "../rules/payout-view";

type PayoutStatusFilterSelectProps = { value: PayoutStatusFilter; onChange: (value: PayoutStatusFilter) => void };

export function PayoutStatusFilterSelect({ value, onChange }: PayoutStatusFilterSelectProps) {
  const t = useTranslations("payoutBank.history");
  const labelOf = (filter: PayoutStatusFilter) => (filter === "all" ? t("allStatuses") : t(`status.${filter}`));
  return (
    <Select value={value} onValueChange={(next) => isPayoutStatusFilter(next) && onChange(next)}>
      <SelectTrigger size="sm" aria-label={t("filterStatus")} className="w-auto max-w-64">
        <span className="truncate">{labelOf(value)}</span>
      </SelectTrigger>
      <SelectContent>
        {PAYOUT_STATUS_FILTERS.map((filter) => (
          <SelectItem key={filter} value={filter} className="text-sm">
            {labelOf(filter)}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
