export type InvoiceDeliveryPanel = "recipients" | "format";

/** What a link such as `?intent=invoice-format` opens. */
export function invoiceDeliveryIntentPanel(intent: string | null | undefined): InvoiceDeliveryPanel | null {
  if (intent === "invoice-recipients") return "recipients";
  return intent === "invoice-format" ? "format" : null;
}
