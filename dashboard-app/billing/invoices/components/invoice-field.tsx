import { type FormEvent, type ReactNode, useState } from "react";
import { useTranslations } from "#ui/environment";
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

/** A control with its label above, and below it what is wrong or what helps. It says itself what a submission found missing. */
export function InvoiceField({ label, hint, error: given, className, children }: InvoiceFieldProps) {
  const found = useFieldProblem();
  const error = given ?? found.problem;
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is handed in.
    <label className={cn("flex min-w-0 flex-col gap-1.5", className)} {...found.handlers}>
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

type Control = HTMLInputElement | HTMLTextAreaElement;

/** What a submission finds wrong with the control within, in the page's language in place of the browser's bubble. */
export function useFieldProblem() {
  const t = useTranslations("fleetMarketplaceReadiness.form");
  const tInvoices = useTranslations("fleetInvoices");
  const [problem, setProblem] = useState<string>();
  const messageOf = (control: Control): string => {
    const { validity, validationMessage } = control;
    if (validity.valueMissing) return t("fieldRequired");
    if (validity.typeMismatch) return t("emailInvalid");
    const isNumber = control instanceof HTMLInputElement && control.type === "number";
    return isNumber ? tInvoices("numberRange", { min: control.min, max: control.max }) : validationMessage;
  };
  const handlers = {
    onInvalid(event: FormEvent) {
      const control = event.target as Control;
      event.preventDefault();
      setProblem(messageOf(control));
      if (control === control.form?.querySelector(":is(input, textarea):invalid")) control.focus();
    },
    onInput: () => setProblem(undefined),
  };
  return { problem, handlers };
}
