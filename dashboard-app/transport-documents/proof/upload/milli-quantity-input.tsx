/*
 * A text field for a quantity held as a whole number of thousandths. It shows the raw text while
 * somebody types, and otherwise the value formatted for the locale.
 */
import { formatMilliQuantity, typedMilliQuantity } from "#app/orders/goods";
import { useLocale } from "#ui/environment";
import { useTypedText } from "#ui/fields";
import { Input } from "#ui/foundation";

type MilliQuantityInputProps = {
  label: string;
  /** In thousandths. */
  value: bigint;
  onChange: (value: bigint) => void;
  disabled?: boolean | undefined;
};

/** A quantity of goods. */
export function MilliQuantityInput({ label, value, onChange, disabled }: MilliQuantityInputProps) {
  const locale = useLocale();
  const typed = useTypedText(value);
  // Typed text wins over the value, so reformatting does not disturb half-finished input.
  const text = typed.text ?? formatMilliQuantity(value, locale);
  const isUnread = typedMilliQuantity(text, locale) === null;
  return (
    <Input
      label={label}
      size="sm"
      inputMode="decimal"
      className="tabular-nums"
      disabled={disabled}
      value={text}
      aria-invalid={isUnread || undefined}
      data-unread={isUnread || undefined}
      onChange={({ target }) => {
        typed.type(target.value);
        // Unreadable text gives null and is not reported, so the parent keeps the last readable
        // quantity.
        const quantity = typedMilliQuantity(target.value, locale);
        if (quantity !== null) onChange(quantity);
      }}
      onBlur={() => typed.leave(isUnread && text.trim() !== "")}
    />
  );
}
