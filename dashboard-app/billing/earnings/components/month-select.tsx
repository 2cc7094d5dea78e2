/*
 * Offers a list of statement months as a filter menu, in which the value passed around stays the
 * month's key and only its title depends on the reader's locale.
 */
import { useLocale } from "#ui/environment";
import { FilterMenu } from "#ui/tables";
import { monthLabel, type StatementMonth } from "../rules/statement-period";

type MonthSelectProps = {
  label: string;
  months: readonly StatementMonth[];
  value: StatementMonth;
  onChange: (month: StatementMonth) => void;
};

export function MonthSelect({ label, months, value, onChange }: MonthSelectProps) {
  const locale = useLocale();
  return (
    <FilterMenu
      name={label}
      value={value}
      choices={months.map((month) => ({ value: month, title: monthLabel(month, locale) }))}
      onChoose={onChange}
    />
  );
}
