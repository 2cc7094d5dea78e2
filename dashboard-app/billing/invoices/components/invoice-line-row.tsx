/*
 * Renders one editable line of a draft as a grid row, and lays out the columns that the list's
 * heading shares through `LINE_GRID`. The row does not hold the line itself: fields report partial
 * changes through `onChange`, and the new values come back as props. The VAT select is the
 * exception to one field per change, as it sets rate, category and exemption reason together.
 */
import { X } from "lucide-react";
import type { ReactNode } from "react";
import type { FleetInvoiceLine } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Field, FieldControl, SelectField, useNumberText } from "#ui/fields";
import { Button, cn } from "#ui/foundation";
import { VAT_CHOICES, vatChoiceOf } from "../rules/new-draft";
import { InvoiceAmountInput } from "./invoice-amount-input";
import { INVOICE_INPUT_CLASS, InvoiceInput } from "./invoice-input";

/** The columns of an invoice's lines; on phones each line takes two rows. */
export const LINE_GRID = cn(
  "grid grid-cols-[minmax(0,1fr)_minmax(0,1fr)_auto] items-center gap-2",
  "sm:grid-cols-[minmax(0,1fr)_4.5rem_7rem_6.5rem_5.5rem_2rem]",
);

/**
 * The parent owns the line, its number and its net amount.
 */
type InvoiceLineRowProps = {
  line: FleetInvoiceLine;
  /**
   * Counted from one. It goes into the labels and the select's id, so it must differ between the
   * rows on the page.
   */
  number: number;
  /** The line's net amount as text, "—" while it cannot be told. */
  net: string;
  /**
   * Takes just the properties that changed, so a handler has to merge them into the line and not
   * replace it.
   */
  onChange: (change: Partial<FleetInvoiceLine>) => void;
  /**
   * Undefined leaves the remove button out altogether.
   */
  onRemove: (() => void) | undefined;
};

/** One line of a draft: what was done, how often, for how much. */
export function InvoiceLineRow({ line, number, net, onChange, onRemove }: InvoiceLineRowProps) {
  const t = useTranslations("fleetInvoices.editor");
  const locale = useLocale();
  // Adds the line number to a field's label, so that equal fields in different rows can be told
  // apart by name.
  const named = (field: string) => t("lineField", { field, number });
  // Keeps the quantity as text on its way to the line, and supplies the props that are spread onto
  // the input.
  const quantity = useNumberText(line.quantity, (text) => onChange({ quantity: text }));
  // Empty when the line's VAT matches none of the offered choices. The select then gets an extra
  // "own" entry showing the line's present rate, so the existing value stays visible.
  const choice = vatChoiceOf(line);
  // Basis points to percent: 1900 becomes 19 and 750 becomes 7.5, written the way the locale does.
  const rate = (bps: number) => t("rate", { rate: new Intl.NumberFormat(locale).format(bps / 100) });
  const choices = VAT_CHOICES.map(({ id, taxRateBps }) => ({
    value: id as string,
    label: id === "exempt" ? t("exempt") : rate(taxRateBps),
  }));

  // The description is kept to one paragraph in two ways: Enter is suppressed, and pasted line
  // breaks are replaced along with the spaces around them, so "Transport", a break and "  Berlin"
  // become "Transport Berlin".
  return (
    <li className="flex flex-col gap-2 max-sm:border-trovela-creme max-sm:border-b max-sm:pb-3">
      <div className={cn(LINE_GRID, "sm:items-start")}>
        <LineField label={named(t("description"))} className="max-sm:col-span-3">
          {/* Grows with its text, which stays one paragraph. */}
          <FieldControl
            value={line.description}
            render={
              <textarea
                className={cn(
                  INVOICE_INPUT_CLASS,
                  "field-sizing-content h-auto min-h-(--control-tool) resize-none py-2",
                )}
                rows={1}
                value={line.description}
                required
                onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
                onChange={({ currentTarget }) =>
                  onChange({ description: currentTarget.value.replace(/\s*\n\s*/g, " ") })
                }
              />
            }
          />
        </LineField>
        <LineField label={named(t("quantity"))}>
          <InvoiceInput
            className="text-end tabular-nums"
            inputMode="decimal"
            autoComplete="off"
            required
            {...quantity}
          />
        </LineField>
        <LineField label={named(t("unitPrice"))} className="max-sm:col-span-2">
          <InvoiceAmountInput
            cents={line.unitNetCents}
            label={named(t("unitPrice"))}
            onChange={(unitNetCents) => onChange({ unitNetCents })}
          />
        </LineField>
        <SelectField
          id={`invoice-line-vat-${number}`}
          size="sm"
          className="[&>label]:sr-only"
          label={named(t("vat"))}
          value={choice ?? "own"}
          options={choice ? choices : [...choices, { value: "own", label: rate(line.taxRateBps) }]}
          onValueChange={(chosen) => {
            const vat = VAT_CHOICES.find(({ id }) => id === chosen);
            // Choosing "own" finds no entry and ends here, which leaves the line's VAT untouched.
            if (!vat) return;
            const { taxRateBps, vatCategoryCode } = vat;
            // A reason belongs to an exempt line. Switching from exempt to a rate clears it, so
            // going back to exempt starts with an empty required field.
            const vatExemptionReason = vat.id === "exempt" ? line.vatExemptionReason : "";
            // Sent as one change, so the line is never left with the rate of one choice and the
            // category of another.
            onChange({ taxRateBps, vatCategoryCode, vatExemptionReason });
          }}
        />
        <span className="text-end font-semibold text-sm tabular-nums leading-(--control-tool)">{net}</span>
        {onRemove && (
          <Button
            variant="ghost"
            size="icon"
            className="size-8 sm:mt-1"
            aria-label={t("removeLine", { number })}
            onClick={onRemove}
          >
            <X aria-hidden="true" />
          </Button>
        )}
      </div>
      {choice === "exempt" && (
        <Field label={named(t("exemptionReason"))} className="[&>label]:sr-only">
          <InvoiceInput
            placeholder={t("exemptionExample")}
            required
            value={line.vatExemptionReason}
            onChange={({ currentTarget }) => onChange({ vatExemptionReason: currentTarget.value })}
          />
        </Field>
      )}
    </li>
  );
}

/** Its label stands above the column where there is room for columns. */
const LineField = ({ label, className, children }: { label: string; className?: string; children: ReactNode }) => (
  <Field
    label={<span className="font-normal text-trovela-grey text-xs">{label}</span>}
    className={cn("gap-1 sm:[&>label]:sr-only", className)}
  >
    {children}
  </Field>
);
