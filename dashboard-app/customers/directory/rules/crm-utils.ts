/*
 * Turns CRM enum values, timestamps and addresses into display text, and matches an account with
 * its booking link. The label functions take the translator as an argument rather than calling a
 * hook, so they can also run in loops and callbacks. Each ends in a fallback label, so a value
 * without a branch of its own still gets text. The formatters answer missing input with an empty
 * string, which lets a caller chain its own fallback with `||`. Nothing here keeps state.
 */
import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import type { FleetCustomerLinkView } from "#app/order-creation/fleet-links";
import { dateFormats } from "#app/runtime";
import {
  type CrmAccount,
  CrmAccountType,
  type CrmAddress,
  type CrmPlace,
  CrmPlaceKind,
  CrmRecordSource,
  CrmRecordStatus,
  CrmRelationshipType,
  CrmStopType,
} from "#sdk/gen/crm/v1/crm_pb";
import type { useTranslations } from "#ui/environment";

export type CrmTranslate = ReturnType<typeof useTranslations<"fleetCrmManager">>;

export const CRM_ACCOUNT_TYPES = [
  CrmAccountType.COMPANY,
  CrmAccountType.BRANCH,
  CrmAccountType.STORE,
  CrmAccountType.INDIVIDUAL,
];
/** Homes and workplaces are places that an organization saves for itself. */
export const CRM_PLACE_KINDS = [
  CrmPlaceKind.WAREHOUSE,
  CrmPlaceKind.STORE,
  CrmPlaceKind.OFFICE,
  CrmPlaceKind.RESIDENCE,
  CrmPlaceKind.CUSTOM,
];
export const CRM_STOP_TYPES = [CrmStopType.ANY, CrmStopType.PICKUP, CrmStopType.DROPOFF];

/**
 * COMPANY has no test of its own: it shares the last branch with unspecified or later added
 * values. A new account type therefore reads as a company until it gets a line here.
 */
export function crmAccountTypeLabel(type: CrmAccountType, t: CrmTranslate): string {
  if (type === CrmAccountType.BRANCH) return t("accountTypes.branch");
  if (type === CrmAccountType.STORE) return t("accountTypes.store");
  return type === CrmAccountType.INDIVIDUAL ? t("accountTypes.individual") : t("accountTypes.company");
}

export function crmPlaceKindLabel(kind: CrmPlaceKind, t: CrmTranslate): string {
  if (kind === CrmPlaceKind.WAREHOUSE) return t("placeKinds.warehouse");
  if (kind === CrmPlaceKind.STORE) return t("placeKinds.store");
  if (kind === CrmPlaceKind.OFFICE) return t("placeKinds.office");
  return kind === CrmPlaceKind.RESIDENCE ? t("placeKinds.residence") : t("placeKinds.custom");
}

/**
 * ANY is the fallback, so an unset stop type reads the same as one that allows both.
 */
export function crmStopTypeLabel(type: CrmStopType, t: CrmTranslate): string {
  if (type === CrmStopType.PICKUP) return t("stopTypes.pickup");
  return type === CrmStopType.DROPOFF ? t("stopTypes.dropoff") : t("stopTypes.any");
}

/**
 * Only ARCHIVED counts; an unspecified status passes as active, here and in the label below.
 */
export const isCrmRecordArchived = (status: CrmRecordStatus): boolean => status === CrmRecordStatus.ARCHIVED;

export const crmRecordStatusLabel = (status: CrmRecordStatus, t: CrmTranslate): string =>
  isCrmRecordArchived(status) ? t("statuses.archived") : t("statuses.active");

export function crmRoleLabel(role: CrmRelationshipType, t: CrmTranslate): string {
  if (role === CrmRelationshipType.PERSONAL_CUSTOMER) return t("roles.personalCustomer");
  if (role === CrmRelationshipType.BUSINESS_CUSTOMER) return t("roles.businessCustomer");
  if (role === CrmRelationshipType.SUBCONTRACTOR) return t("roles.subcontractor");
  return role === CrmRelationshipType.CARRIER_PARTNER ? t("roles.carrierPartner") : t("roles.other");
}

export function crmSourceLabel(source: CrmRecordSource, t: CrmTranslate): string {
  if (source === CrmRecordSource.BOOKING_PAGE) return t("sources.bookingPage");
  if (source === CrmRecordSource.DIRECTED_BOOKING) return t("sources.directedBooking");
  if (source === CrmRecordSource.FLEET_CUSTOMER_LINK) return t("sources.customerLink");
  if (source === CrmRecordSource.INTERNAL_ORDER) return t("sources.internalOrder");
  if (source === CrmRecordSource.SUBCONTRACTOR_ASSIGNMENT) return t("sources.subcontractorAssignment");
  return source === CrmRecordSource.MANUAL ? t("sources.manual") : t("sources.other");
}

/**
 * Gives an empty string for a missing timestamp and for one outside the range of Date, whose
 * getTime() is NaN. The check has to come before the formatting, since Intl formatters throw on an
 * invalid date.
 */
export function formatCrmTimestamp(timestamp: Timestamp | undefined, locale: string): string {
  const date = timestamp && new Date(timestampMs(timestamp));
  if (!date || Number.isNaN(date.getTime())) return "";
  return dateFormats(locale).moment(date);
}

export function formatCrmAddressLine(address: CrmAddress | undefined): string {
  if (!address) return "";
  const { formattedAddress, streetLine1, postalCode, city } = address;
  // An empty formattedAddress falls through to the parts, and empty parts are dropped so that no
  // stray comma remains: "Hafenstr. 1", "" and "Kiel" give "Hafenstr. 1, Kiel".
  return formattedAddress || [streetLine1, postalCode, city].filter(Boolean).join(", ");
}

/**
 * A place whose address is absent or has no text shows its addressId instead of a blank line.
 */
export const crmPlaceAddressLine = ({ address, addressId }: CrmPlace): string =>
  formatCrmAddressLine(address) || addressId;

/** How a business partner books the fleet itself, if it does. */
export function findFleetCustomerLinkForAccount(
  { externalRefs }: CrmAccount,
  links: readonly FleetCustomerLinkView[],
): FleetCustomerLinkView | undefined {
  // The link id is tried first because it names one link exactly. When it is absent, empty or
  // matches nothing in the list, the customer organization decides, and the first link of that
  // organization wins. The closing `undefined` keeps an empty string from leaking out as the
  // result.
  const { fleet_customer_link_id: linkId, customer_organization_id: customerId } = externalRefs;
  return (
    (linkId && links.find(({ id }) => id === linkId)) ||
    (customerId && links.find(({ customerOrganizationId }) => customerOrganizationId === customerId)) ||
    undefined
  );
}
