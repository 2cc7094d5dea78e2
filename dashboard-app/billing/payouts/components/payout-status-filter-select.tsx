/*
 * Offers the payout statuses as a filter menu and reports the choice to its parent, which holds
 * the value. The choices follow PAYOUT_STATUS_FILTERS, so a status added there appears here and
 * needs a status text of its own.
 */
import { useTranslations } from "#ui/environment";
import { FilterMenu } from "#ui/tables";
import { PAYOUT_STATUS_FILTERS, type PayoutStatusFilter } from "../rules/payout-view";

type PayoutStatusFilterSelectProps = { value: PayoutStatusFilter; onChange: (value: PayoutStatusFilter) => void };

export function PayoutStatusFilterSelect({ value, onChange }: PayoutStatusFilterSelectProps) {
  const t = useTranslations("payoutBank.history");
  const tOrders = useTranslations("ordersList.columns");
  return (
    <FilterMenu
      name={tOrders("status")}
      value={value}
      choices={PAYOUT_STATUS_FILTERS.map((filter) => ({
        value: filter,
        title: filter === "all" ? t("allStatuses") : t(`status.${filter}`),
      }))}
      onChoose={onChange}
    />
  );
}
