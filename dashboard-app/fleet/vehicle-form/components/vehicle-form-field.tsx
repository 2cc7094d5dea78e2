import { CircleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { Field } from "#ui/fields";

type VehicleFormFieldProps = {
  /** The value of the form that it holds; the first field with an error is found by it. */
  field: string;
  htmlFor?: string | undefined;
  label: ReactNode;
  optionalLabel?: ReactNode;
  trailing?: ReactNode;
  error?: ReactNode;
  errorId?: string | undefined;
  className?: string | undefined;
  children: ReactNode;
};

/** The frame of every field of the vehicle form: its label, and below it what is wrong. */
export function VehicleFormField(props: VehicleFormFieldProps) {
  const { field, htmlFor = null, label, optionalLabel, trailing, error, errorId, className, children } = props;
  return (
    <Field
      data-vehicle-field={field}
      htmlFor={htmlFor}
      messageId={errorId}
      label={
        <span className="flex items-baseline gap-1.5 text-sm">
          {label}
          {optionalLabel && <span className="font-normal text-trovela-grey text-xs">{optionalLabel}</span>}
          {trailing && <span className="ms-auto font-normal">{trailing}</span>}
        </span>
      }
      error={
        error && (
          <span className="flex items-start gap-1.5 leading-4">
            <CircleAlert aria-hidden="true" className="size-4 shrink-0" />
            {error}
          </span>
        )
      }
      className={className}
    >
      {children}
    </Field>
  );
}
