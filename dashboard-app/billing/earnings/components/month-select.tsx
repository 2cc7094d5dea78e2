import { useLocale } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger } from "#ui/fields";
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
    <Select value={value} onValueChange={(next) => onChange(months.find((month) => month === next) ?? value)}>
      <SelectTrigger size="sm" aria-label={label} className="w-52">
        <span className="truncate">{monthLabel(value, locale)}</span>
      </SelectTrigger>
      <SelectContent position="popper">
        {months.map((month) => (
          <SelectItem key={month} value={month} className="text-sm">
            {monthLabel(month, locale)}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
