import { FieldControl } from "#ui/fields";
import { cn, type HeadlessProps } from "#ui/foundation";

/** The look of a plain input on invoice forms. */
export const INVOICE_INPUT_CLASS = cn(
  "h-(--control-tool) w-full min-w-0 rounded-lg border-2 border-trovela-creme bg-white px-3 text-sm text-trovela-navy",
  "outline-none transition-colors placeholder:text-trovela-grey enabled:hover:border-trovela-navy focus:border-trovela-navy",
  "disabled:cursor-not-allowed disabled:opacity-50 aria-invalid:not-focus:border-field-error",
);

/** A plain input on invoice forms, tied to the field around it. */
export const InvoiceInput = ({ className, ...props }: HeadlessProps<"input">) => (
  <FieldControl value={props.value} render={<input {...props} className={cn(INVOICE_INPUT_CLASS, className)} />} />
);
