import { create } from "@bufbuild/protobuf";
import { addDaysToDateKey } from "#app/runtime";
import {
  type FleetInvoiceDraft,
  FleetInvoiceDraftSchema,
  type FleetInvoiceLine,
  FleetInvoiceLineSchema,
  type FleetInvoiceSettings,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";

const DEFAULT_TERM_DAYS = 14;

/** What VAT a line may bear. Exempt lines name a reason. */
export const VAT_CHOICES = [
  { id: "19", taxRateBps: 1900, vatCategoryCode: "S" },
  { id: "7", taxRateBps: 700, vatCategoryCode: "S" },
  { id: "0", taxRateBps: 0, vatCategoryCode: "Z" },
  { id: "exempt", taxRateBps: 0, vatCategoryCode: "E" },
] as const;

export type VatChoice = (typeof VAT_CHOICES)[number]["id"];

/** The choice that a line shows; nothing for rates of other countries, which stay as they are. */
export const vatChoiceOf = (line: Pick<FleetInvoiceLine, "taxRateBps" | "vatCategoryCode">): VatChoice | undefined =>
  VAT_CHOICES.find(
    ({ taxRateBps, vatCategoryCode }) => taxRateBps === line.taxRateBps && vatCategoryCode === line.vatCategoryCode,
  )?.id;

/** An empty line. It takes over the VAT of the one before: invoices rarely mix them. */
export function newInvoiceLine(previous?: FleetInvoiceLine): FleetInvoiceLine {
  const { taxRateBps = 1900, vatCategoryCode = "S", vatExemptionReason = "" } = previous ?? {};
  return create(FleetInvoiceLineSchema, { quantity: "1", taxRateBps, vatCategoryCode, vatExemptionReason });
}

/** An invoice that somebody begins to write: for a service of today, due after the usual term. */
export function newInvoiceDraft(
  settings: Pick<FleetInvoiceSettings, "paymentTermDays">,
  today: string,
): FleetInvoiceDraft {
  return create(FleetInvoiceDraftSchema, {
    lines: [newInvoiceLine()],
    servicePeriodStart: today,
    servicePeriodEnd: today,
    dueDate: addDaysToDateKey(today, settings.paymentTermDays || DEFAULT_TERM_DAYS),
    currency: "EUR",
  });
}
