import { addressLine, type PostalAddress, parseBillingAddress } from "#app/onboarding/customers";
import {
  getCountryName,
  hasAnyAddressField,
  normalizeBrandColor,
  type OrganizationAddress,
  parseJsonObject,
  readMetadataAddress,
  readMetadataBrandColor,
  readMetadataPhone,
  readMetadataVat,
  sameJson,
  trimAddressFields,
} from "#app/runtime";

export type OrganizationForm = OrganizationAddress & {
  name: string;
  slug: string;
  /** An address or a picture as text; empty without one. */
  logo: string;
  phone: string;
  vat: string;
  brandColor: string;
  /** Where a business wants its invoices, when not to its own address. */
  billingAddress?: PostalAddress | undefined;
};

export type OrganizationFields = {
  showAddress: boolean;
  showCountry: boolean;
  showPhone: boolean;
  showVat: boolean;
  showBrandColor: boolean;
  showBillingAddress: boolean;
  canEditSlug: boolean;
};

/** What each kind of organization says of itself. Partners and customers know a fleet by its short name, so that one stays. */
export const ORGANIZATION_FIELDS: Readonly<Record<"business" | "fleet", OrganizationFields>> = {
  business: {
    showAddress: true,
    showCountry: true,
    showPhone: true,
    showVat: true,
    showBrandColor: false,
    showBillingAddress: true,
    canEditSlug: true,
  },
  fleet: {
    showAddress: true,
    showCountry: true,
    showPhone: true,
    showVat: true,
    showBrandColor: true,
    showBillingAddress: false,
    canEditSlug: false,
  },
};

type Organization = { name: string; slug: string; logo?: string | null | undefined; metadata?: unknown };

export const organizationForm = ({ name, slug, logo, metadata }: Organization): OrganizationForm => ({
  name,
  slug,
  logo: logo ?? "",
  phone: readMetadataPhone(metadata),
  vat: readMetadataVat(metadata),
  brandColor: readMetadataBrandColor(metadata),
  billingAddress: parseBillingAddress(parseJsonObject(metadata)),
  ...readMetadataAddress(metadata),
});

export type OrganizationChanges = {
  name?: string;
  slug?: string;
  logo?: string | null;
  metadata?: Record<string, unknown> | null;
};

/** What has to be sent so that the organization is as the form says. Data that the form does not show stay as they are. */
export function organizationChanges(
  form: OrganizationForm,
  current: Organization,
  fields: OrganizationFields,
): OrganizationChanges {
  const [name, slug, logo] = [form.name.trim(), form.slug.trim(), form.logo.trim()];
  const metadata = changedMetadata(form, parseJsonObject(current.metadata), fields);
  return {
    ...(name !== current.name && { name }),
    ...(fields.canEditSlug && slug && slug !== current.slug && { slug }),
    ...(logo !== (current.logo ?? "") && { logo: logo || null }),
    ...(!sameJson(metadata, parseJsonObject(current.metadata)) && { metadata }),
  };
}

function changedMetadata(form: OrganizationForm, current: Record<string, unknown>, fields: OrganizationFields) {
  const next = { ...current };
  const put = (key: string, value: unknown) => {
    if (value) next[key] = value;
    else delete next[key];
  };
  const address = trimAddressFields(form);
  // An address that stays keeps what else is known of it, such as its place on the map.
  if ((fields.showAddress || fields.showCountry) && !sameJson(address, readMetadataAddress(current))) {
    put("address", hasAnyAddressField(address) && address);
    // The address as papers and maps take it must not tell of the old one.
    if ("addressLine" in current) put("addressLine", lineOf(address));
  }
  const { billingAddress } = form;
  if (fields.showBillingAddress && !(billingAddress && sameJson(billingAddress, parseBillingAddress(current)))) {
    put("billingAddress", billingAddress);
  }
  if (fields.showPhone) put("phone", form.phone.trim());
  if (fields.showVat) put("vat", form.vat.trim());
  if (fields.showBrandColor) put("brandColor", normalizeBrandColor(form.brandColor));
  const isEmptied = Object.keys(next).length === 0 && Object.keys(current).length > 0;
  return isEmptied ? null : next;
}

function lineOf(address: OrganizationAddress): string | false {
  const isWhole = Object.values(address).every(Boolean);
  return isWhole && addressLine(address, getCountryName(address.country, "de"));
}
