import { useId } from "react";
import { useTranslations } from "#ui/environment";
import { mapFleetInvoiceError } from "../rules/invoice-error";

/** Says why something with invoices has failed; nothing while nothing has. */
export function InvoiceErrorAlert({ error }: { error?: unknown }) {
  const t = useTranslations("fleetInvoices");
  const hasFailed = error !== undefined && error !== null;
  return <InvoiceErrorText text={hasFailed ? mapFleetInvoiceError(error, t) : undefined} />;
}

/** The same for a failure that is already put into words. */
export function InvoiceErrorText({ text }: { text?: string | null | undefined }) {
  const id = useId();
  if (!text) return null;
  return (
    <p id={id} role="alert" className="rounded-lg bg-red-bg px-3 py-2 text-red-text text-sm">
      {text}
    </p>
  );
}
