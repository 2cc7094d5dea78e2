import { useLocale } from "#ui/environment";
import { NumberInput, type NumberInputProps } from "./number-input";

export type MoneyInputProps = Omit<NumberInputProps, "value" | "onValueChange" | "unit" | "format" | "min" | "step"> & {
  /** In units of the currency, with cents as decimals; empty while there is no amount. */
  value: number | "";
  onChange: (value: number | "") => void;
  currency?: string;
};

const twoDecimals = { minimumFractionDigits: 2, maximumFractionDigits: 2 };

/** An amount of money. It is never negative. */
export function MoneyInput({ value, onChange, currency = "EUR", placeholder, ...props }: MoneyInputProps) {
  const locale = useLocale();
  return (
    <NumberInput
      {...props}
      value={value === "" ? null : value}
      onValueChange={(amount) => onChange(amount ?? "")}
      min={0}
      step={0.01}
      format={twoDecimals}
      unit={currencySymbol(currency, locale)}
      placeholder={placeholder ?? new Intl.NumberFormat(locale, twoDecimals).format(0)}
    />
  );
}

function currencySymbol(currency: string, locale: string): string {
  const parts = new Intl.NumberFormat(locale, { style: "currency", currency }).formatToParts(0);
  return parts.find((part) => part.type === "currency")?.value ?? currency;
}
