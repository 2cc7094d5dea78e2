/*
 * Edits the customer of an invoice: name, address, VAT ID, e-mail, format and buyer reference. The
 * texts are not stored here. Each change hands the caller a complete new customer, copied from the
 * current one with one value replaced, and the caller has to pass it back in or the fields return
 * to the old value. The country field has its own component, since it adds a default and a check
 * of the code.
 */
import { create } from "@bufbuild/protobuf";
import { useId, useState } from "react";
import { normalizeVatId } from "#app/billing/tax";
import type { FleetInvoiceCustomer } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { BillingAddressSchema, EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import { useTranslations } from "#ui/environment";
import { Field, SelectField } from "#ui/fields";
import { InvoiceInput } from "./invoice-input";

type InvoiceCustomerFieldsProps = {
  customer: FleetInvoiceCustomer;
  onChange: (customer: FleetInvoiceCustomer) => void;
  /**
   * Switching this off lifts the required marks but not the format checks: the e-mail type and the
   * country code check still apply.
   */
  required?: boolean;
};

const DEFAULT_COUNTRY = "DE";
/**
 * Translates the two select values to the enum. The keys must match the option values below,
 * because the chosen value is used as the index.
 */
const FORMATS = { pdf: EInvoiceFormat.ZUGFERD, xml: EInvoiceFormat.XRECHNUNG };

/** Whom an invoice names, where it goes and in which format. */
export function InvoiceCustomerFields({ customer, onChange, required = true }: InvoiceCustomerFieldsProps) {
  const t = useTranslations("fleetInvoices");
  const formatId = useId();
  // A customer may come without an address. The empty message gives each input a string to show
  // from the first render, and it reaches the caller only with the first address change.
  const address = customer.address ?? create(BillingAddressSchema, {});
  // Every format other than XRECHNUNG, an unset one included, appears as "pdf" in the select.
  // Showing it that way does not change the customer.
  const isStructured = customer.format === EInvoiceFormat.XRECHNUNG;

  // Copies both levels, customer and address. Passing just the changed part as the address would
  // lose the other lines, so that a new city would wipe the street.
  const changeAddress = (change: Partial<typeof address>) =>
    onChange({ ...customer, address: { ...address, ...change } });

  // The address extra and the VAT ID are optional in every case. The buyer reference becomes
  // required only with the structured format, and then only if the whole form is required. The VAT
  // ID is normalized on each change, so the caller does not receive the raw text.
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <Field label={t("legalName")} className="sm:col-span-2">
        <InvoiceInput
          value={customer.legalName}
          required={required}
          onChange={({ currentTarget }) => onChange({ ...customer, legalName: currentTarget.value })}
        />
      </Field>
      <Field label={t("street")} className="sm:col-span-2">
        <InvoiceInput
          value={address.line1}
          required={required}
          onChange={({ currentTarget }) => changeAddress({ line1: currentTarget.value })}
        />
      </Field>
      <Field label={t("addressExtra")} className="sm:col-span-2">
        <InvoiceInput
          value={address.line2}
          onChange={({ currentTarget }) => changeAddress({ line2: currentTarget.value })}
        />
      </Field>
      <Field label={t("postalCode")}>
        <InvoiceInput
          value={address.postalCode}
          required={required}
          onChange={({ currentTarget }) => changeAddress({ postalCode: currentTarget.value })}
        />
      </Field>
      <Field label={t("city")}>
        <InvoiceInput
          value={address.city}
          required={required}
          onChange={({ currentTarget }) => changeAddress({ city: currentTarget.value })}
        />
      </Field>
      <Field label={t("country")}>
        <CountryInput
          code={address.countryCode}
          required={required}
          onChange={(countryCode) => changeAddress({ countryCode })}
        />
      </Field>
      <Field label={t("vatId")}>
        <InvoiceInput
          value={customer.vatId}
          onChange={({ currentTarget }) => onChange({ ...customer, vatId: normalizeVatId(currentTarget.value) })}
        />
      </Field>
      <Field label={t("email")} className="sm:col-span-2">
        <InvoiceInput
          type="email"
          value={customer.email}
          required={required}
          onChange={({ currentTarget }) => onChange({ ...customer, email: currentTarget.value })}
        />
      </Field>
      <SelectField
        id={formatId}
        size="sm"
        className="sm:col-span-2"
        label={t("format")}
        helperText={t("formatHint")}
        value={isStructured ? "xml" : "pdf"}
        options={[
          { value: "pdf", label: t("formatPdf") },
          { value: "xml", label: t("formatStructured") },
        ]}
        onValueChange={(format) => onChange({ ...customer, format: FORMATS[format] })}
      />
      <Field label={t("buyerReference")} className="sm:col-span-2">
        <InvoiceInput
          value={customer.buyerReference}
          required={required && isStructured}
          onChange={({ currentTarget }) => onChange({ ...customer, buyerReference: currentTarget.value })}
        />
      </Field>
    </div>
  );
}

type CountryInputProps = { code: string; required: boolean; onChange: (code: string) => void };

/** Two letters. What somebody types stays as typed; an emptied field is Germany again once it is left. */
function CountryInput({ code, required, onChange }: CountryInputProps) {
  const t = useTranslations("fleetInvoices");
  // Tells a field just emptied from one never filled, as the code is "" in both cases. Without it,
  // deleting the last letter would bring the default back at once, and nobody could clear the
  // field to type another country.
  const [isEmptied, setEmptied] = useState(false);
  const shown = code || (isEmptied ? "" : DEFAULT_COUNTRY);
  // The inline ref runs after each render and checks the text shown, so a bad code that comes in
  // through props blocks the form just like a typed one. "DE" passes, while "D", "DEU" and an
  // empty text fail.
  return (
    <InvoiceInput
      ref={(input) => input?.setCustomValidity(/^[A-Z]{2}$/.test(shown) ? "" : t("countryCode"))}
      value={shown}
      required={required}
      onChange={({ currentTarget }) => {
        setEmptied(currentTarget.value === "");
        // Letters are raised to capitals on the way, so "at" reaches the caller as "AT" and passes
        // the check.
        onChange(currentTarget.value.toUpperCase());
      }}
      onBlur={() => {
        // Only an empty code is replaced. An incomplete one such as "D" stays, together with its
        // error.
        if (!code) onChange(DEFAULT_COUNTRY);
        // Ends the emptied state, so an empty code is shown as the default again.
        setEmptied(false);
      }}
    />
  );
}
