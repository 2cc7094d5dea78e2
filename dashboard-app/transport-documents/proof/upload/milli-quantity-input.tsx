import { useState } from "react";
import { formatMilliQuantity, parseMilliQuantity } from "#app/orders/goods";
import { useLocale } from "#ui/environment";
import { Input } from "#ui/foundation";

type MilliQuantityInputProps = {
  label: string;
  /** In thousandths. */
  value: bigint;
  onChange: (value: bigint) => void;
  disabled?: boolean | undefined;
};

/** A quantity of goods. What is typed stays as it is until the field is left. */
export function MilliQuantityInput({ label, value, onChange, disabled }: MilliQuantityInputProps) {
  const locale = useLocale();
  const [typed, setTyped] = useState<string>();
  return (
    <Input
      label={label}
      size="sm"
      inputMode="decimal"
      className="tabular-nums"
      disabled={disabled}
      value={typed ?? formatMilliQuantity(value, locale)}
      onChange={({ target }) => {
        setTyped(target.value);
        const quantity = parseMilliQuantity(target.value);
        if (quantity !== null) onChange(quantity);
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}
