/*
 * Keeps what a company shows on its documents and how it wants to receive e-invoices. issuerOf
 * joins the stored profile, or a new one with just the name, with a fresh check of what is
 * missing; billingDataOf turns such a profile into customer data for another company's directory.
 * Preferences are guarded by a version that a client has to send back when it changes them.
 */
import { create } from "@bufbuild/protobuf";
import type { ServiceImpl } from "@connectrpc/connect";
import { Code, ConnectError } from "@connectrpc/connect";
import {
  type InvoicingService,
  type OrganizationDocumentIssuerProfile,
  OrganizationDocumentIssuerProfileSchema,
  OrganizationEInvoicePreferencesSchema,
} from "#sdk/gen/payments/v1/invoicing_pb";
import { EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import type { Backend } from "../backend";
import { callerIn, callerWith } from "../rpc/caller-context";
import { invalid } from "../rpc/refusal";

/**
 * Legal forms that are complete without register court, register number and managing directors.
 */
const WITHOUT_REGISTER = ["einzelunternehmen", "freiberufler", "unincorporated_partnership"];

/** A company as it stands on its documents, with what is still missing there. */
export function issuerOf({ store, accounts }: Backend, organizationId: string): OrganizationDocumentIssuerProfile {
  const name = accounts.organization.find(({ id }) => id === organizationId)?.name;
  // The substitute isn't put into the store here, so it is built again until a profile is stored.
  const held =
    store.documentIssuers.get(organizationId) ??
    create(OrganizationDocumentIssuerProfileSchema, { organizationId, legalName: String(name ?? "") });
  const { registeredAddress: address } = held;
  // An empty legal form isn't in the list, so the register fields are demanded until a form is
  // chosen.
  const needsRegister = !WITHOUT_REGISTER.includes(held.legalForm);
  const fields: [string, unknown][] = [
    ["legal_name", held.legalName],
    ["legal_form", held.legalForm],
    ["street_line_1", address?.line1],
    ["postal_code", address?.postalCode],
    ["city", address?.city],
    ["country_code", address?.countryCode],
    ["contact_email", held.contactEmail],
    ["register_court", held.registerCourt || !needsRegister],
    ["register_number", held.registerNumber || !needsRegister],
    ["managing_directors", held.managingDirectors.length > 0 || !needsRegister],
  ];
  // Worked out on every call, so it follows the current fields. A substitute profile with a name
  // lacks the nine others and isn't ready.
  held.missingFields = fields.filter(([, value]) => !value).map(([field]) => field);
  held.ready = held.missingFields.length === 0;
  return held;
}

/** The same as a customer's data in the directory of another company. */
export function billingDataOf({
  legalName,
  registeredAddress: address,
  vatId,
  contactEmail,
}: OrganizationDocumentIssuerProfile): Record<string, string> {
  // These are keys that customerOfAccount reads. No invoice format is set, so such a customer gets
  // ZUGFERD there.
  return {
    legal_name: legalName,
    address_line1: address?.line1 ?? "",
    postal_code: address?.postalCode ?? "",
    city: address?.city ?? "",
    country_code: address?.countryCode ?? "",
    vat_id: vatId,
    billing_email: contactEmail,
  };
}

/** Who a company is on paper, and how it wants the invoices that the platform sends it. */
export function documentIssuerMethods(backend: Backend): Partial<ServiceImpl<typeof InvoicingService>> {
  const { store } = backend;
  // Without stored preferences the version is 1, so a first update has to expect 1.
  const preferencesOf = (organizationId: string) =>
    store.eInvoicePreferences.get(organizationId) ??
    create(OrganizationEInvoicePreferencesSchema, { version: 1n, formatPreference: EInvoiceFormat.AUTOMATIC });

  return {
    getOrganizationDocumentIssuerProfile: ({ organizationId }, context) => ({
      profile: issuerOf(backend, callerIn(context, organizationId).organizationId),
    }),

    getOrganizationEInvoicePreferences: ({ organizationId }, context) => ({
      preferences: preferencesOf(callerIn(context, organizationId).organizationId),
    }),

    updateOrganizationEInvoicePreferences: ({ preferences, expectedVersion }, context) => {
      // The organization comes from the caller's rights, not from the request.
      const { organizationId } = callerWith(context, "fleetBilling");
      if (!preferences) throw invalid("the preferences are missing");
      const { version } = preferencesOf(organizationId);
      // If two clients have read version 3, the first update makes it 4 and the second, still
      // expecting 3, is aborted instead of overwriting it.
      if (expectedVersion !== version) throw new ConnectError("the preferences have changed", Code.Aborted);
      preferences.version = version + 1n;
      // Follows from the Leitweg-ID, whatever the client sent; the version above is replaced in
      // the same way.
      preferences.publicSector = preferences.leitwegId !== "";
      return { preferences: store.eInvoicePreferences.put(organizationId, preferences, organizationId) };
    },
  };
}
