/*
 * Draws a labelled text input for a number and passes each edit up as the raw string. Apart from a
 * limit of 12 characters nothing is refused here, so "12,5" reaches the form as typed. The unit
 * stands at the end of the input and is repeated in the label for screen readers.
 */
import { Input } from "#ui/foundation";
import { VehicleFormField } from "./vehicle-form-field";

type VehicleNumberFieldProps = {
  field: string;
  label: string;
  value: string;
  onChange: (value: string) => void;
  unit?: string;
  error?: string | undefined;
  disabled?: boolean;
};

/** A number as it is typed; the form reads it when it is saved. */
export function VehicleNumberField({ field, label, value, onChange, unit, error, disabled }: VehicleNumberFieldProps) {
  // Ties label, input and message together: "seatCount" gives "vehicle-seatCount" and
  // "vehicle-seatCount-error", so `field` must be unique on the page.
  const id = `vehicle-${field}`;
  const errorId = `${id}-error`;
  return (
    <VehicleFormField
      field={field}
      htmlFor={id}
      label={
        <>
          {label}
          {unit && <span className="sr-only"> ({unit})</span>}
        </>
      }
      error={error}
      errorId={errorId}
    >
      <Input
        id={id}
        size="sm"
        inputMode="decimal"
        maxLength={12}
        value={value}
        disabled={disabled}
        aria-invalid={error ? true : undefined}
        aria-describedby={error ? errorId : undefined}
        onChange={({ target }) => onChange(target.value)}
        endIcon={unit && <span className="text-trovela-grey text-xs">{unit}</span>}
        className="tabular-nums"
      />
    </VehicleFormField>
  );
}
