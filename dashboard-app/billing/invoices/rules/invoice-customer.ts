/*
 * Translates between the billing details kept with a business partner, a flat record of strings,
 * and the customer message on an invoice. The two directions must name the same keys, or a detail
 * that was saved would not be read back. The partner's id is not part of the record, so it comes
 * from the account itself.
 */
import { create } from "@bufbuild/protobuf";
import type { CrmAccount } from "#sdk/gen/crm/v1/crm_pb";
import { type FleetInvoiceCustomer, FleetInvoiceCustomerSchema } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";

const HOME_COUNTRY = "DE";

/** Whom an invoice to a business partner names. */
export function customerFromCrmAccount({
  id,
  displayName,
  billingMetadata: billing,
}: Pick<CrmAccount, "id" | "displayName" | "billingMetadata">): FleetInvoiceCustomer {
  // The name and the country use || so that a stored empty string falls back as well; for the
  // other texts empty is a valid value. A format that is missing or unknown becomes ZUGFERD.
  return create(FleetInvoiceCustomerSchema, {
    crmAccountId: id,
    legalName: billing.legal_name || displayName,
    address: {
      line1: billing.address_line1 ?? "",
      line2: billing.address_line2 ?? "",
      postalCode: billing.postal_code ?? "",
      city: billing.city ?? "",
      countryCode: billing.country_code || HOME_COUNTRY,
    },
    vatId: billing.vat_id ?? "",
    email: billing.billing_email ?? "",
    buyerReference: billing.buyer_reference ?? "",
    electronicAddress: billing.electronic_address ?? "",
    electronicAddressScheme: billing.electronic_address_scheme ?? "",
    format: billing.invoice_format === "xrechnung" ? EInvoiceFormat.XRECHNUNG : EInvoiceFormat.ZUGFERD,
  });
}

/** The same details as they are kept with the business partner. */
export function customerToBillingMetadata(customer: FleetInvoiceCustomer): Record<string, string> {
  // The address is a nested message and may be unset, hence the optional reads below.
  const { address } = customer;
  // Each key is written even when its detail is empty. A legal name saved as "" is therefore read
  // back as the partner's displayName.
  return {
    legal_name: customer.legalName,
    address_line1: address?.line1 ?? "",
    address_line2: address?.line2 ?? "",
    postal_code: address?.postalCode ?? "",
    city: address?.city ?? "",
    country_code: address?.countryCode || HOME_COUNTRY,
    vat_id: customer.vatId,
    billing_email: customer.email,
    buyer_reference: customer.buyerReference,
    electronic_address: customer.electronicAddress,
    electronic_address_scheme: customer.electronicAddressScheme,
    invoice_format: customer.format === EInvoiceFormat.XRECHNUNG ? "xrechnung" : "zugferd",
  };
}

/** A customer who has yet to be written down. */
export const newInvoiceCustomer = (): FleetInvoiceCustomer =>
  create(FleetInvoiceCustomerSchema, { address: { countryCode: HOME_COUNTRY }, format: EInvoiceFormat.ZUGFERD });
