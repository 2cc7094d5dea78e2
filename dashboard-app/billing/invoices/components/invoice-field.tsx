import type { ReactNode } from "react";
import { cn } from "#ui/foundation";

/** The look of a plain input on invoice forms. */
export const INVOICE_INPUT_CLASS = cn(
  "h-(--control-tool) w-full min-w-0 rounded-lg border-2 border-trovela-creme bg-white px-3 text-sm text-trovela-navy",
  "outline-none transition-colors placeholder:text-trovela-grey enabled:hover:border-trovela-navy focus:border-trovela-navy",
  "disabled:cursor-not-allowed disabled:opacity-50 aria-invalid:border-field-error",
);

type InvoiceFieldProps = {
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  className?: string;
  /** The control. */
  children: ReactNode;
};

/** A control with its label above, and below it what is wrong or what helps. */
export function InvoiceField({ label, hint, error, className, children }: InvoiceFieldProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is handed in.
    <label className={cn("flex min-w-0 flex-col gap-1.5", className)}>
      <span className="font-medium text-label text-trovela-navy">{label}</span>
      {children}
      {error ? (
        <span role="alert" className="text-destructive text-xs">
          {error}
        </span>
      ) : (
        hint && <span className="text-trovela-grey text-xs">{hint}</span>
      )}
    </label>
  );
}
