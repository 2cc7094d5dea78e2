/*
 * Builds the record that is sent to create a workspace, with the slug derived from type and name
 * and the address stored both in parts and as one line.
 */
import { getCountryName } from "#app/runtime";
import type { OrganizationType } from "#auth-config";
import { addressLine, type PostalAddress } from "./billing-address";
import { buildOrganizationSlug } from "./organization-slug";

type Registration = {
  type: OrganizationType;
  name: string;
  address: PostalAddress;
  placeId?: string | undefined;
  vat?: string | undefined;
  billingAddress?: PostalAddress | undefined;
};

/** The record with which a customer's workspace begins. */
export function newOrganization({ type, name, address, placeId, vat, billingAddress }: Registration) {
  // Optional parts are spread in only when they hold something, so an empty `vat` leaves no key
  // behind instead of an empty one.
  return {
    name,
    slug: buildOrganizationSlug({ type, name }),
    type,
    metadata: {
      ...(billingAddress && { billingAddress }),
      address: { ...address, ...(placeId && { placeId }) },
      // The platform's papers are German, whatever language somebody registers in.
      addressLine: addressLine(address, getCountryName(address.country, "de")),
      ...(vat && { vat }),
    },
  };
}

export type NewOrganization = ReturnType<typeof newOrganization>;
