import { useId } from "react";
import { useTranslations } from "#ui/environment";
import { mapFleetInvoiceError } from "../rules/invoice-error";

/** Says why something with invoices has failed; nothing while nothing has. */
export function InvoiceErrorAlert({ error }: { error?: unknown }) {
  const t = useTranslations("fleetInvoices");
  const id = useId();
  if (error === undefined || error === null) return null;
  return (
    <p id={id} role="alert" className="rounded-lg bg-red-bg px-3 py-2 text-red-text text-sm">
      {mapFleetInvoiceError(error, t)}
    </p>
  );
}
