import { CircleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";

type VehicleFormFieldProps = {
  /** The value of the form that it holds; the first field with an error is found by it. */
  field: string;
  htmlFor?: string | undefined;
  label: ReactNode;
  optionalLabel?: ReactNode;
  trailing?: ReactNode;
  error?: ReactNode;
  errorId?: string | undefined;
  className?: string;
  children: ReactNode;
};

/** The frame of every field of the vehicle form: its label, and below it what is wrong. */
export function VehicleFormField({
  field,
  htmlFor,
  label,
  optionalLabel,
  trailing,
  error,
  errorId,
  className,
  children,
}: VehicleFormFieldProps) {
  const name = (
    <>
      {label}
      {optionalLabel && <span className="ms-1.5 font-normal text-trovela-grey text-xs">{optionalLabel}</span>}
    </>
  );
  const look = "font-medium text-sm text-trovela-navy";
  return (
    <div data-vehicle-field={field} className={cn("flex min-w-0 flex-col gap-1.5", className)}>
      <div className="flex items-baseline justify-between gap-2">
        {htmlFor ? (
          <label htmlFor={htmlFor} className={look}>
            {name}
          </label>
        ) : (
          <span className={look}>{name}</span>
        )}
        {trailing}
      </div>
      {children}
      {error && (
        <p id={errorId} role="alert" className="flex items-start gap-1.5 text-destructive text-xs leading-4">
          <CircleAlert aria-hidden="true" className="size-4 shrink-0" />
          {error}
        </p>
      )}
    </div>
  );
}
