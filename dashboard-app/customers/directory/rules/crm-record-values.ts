import { create } from "@bufbuild/protobuf";
import { hasChanges, laidOver } from "#app/runtime/records";
import {
  type CrmAccount,
  CrmAccountSchema,
  type CrmAddress,
  CrmAddressSchema,
  type CrmContact,
  CrmContactSchema,
  type CrmPlace,
  CrmPlaceSchema,
  OrderEmailSendersSchema,
} from "#sdk/gen/crm/v1/crm_pb";
import {
  type CrmFormValues,
  crmFormValuesFromRecord,
  isCrmCoordinate,
  normalizeOrderEmailSender,
  parseAddressValidationStatus,
  parseCrmAccountType,
  parseCrmCoordinate,
  parseCrmPlaceKind,
  parseCrmStopType,
  stringMapToText,
  textToStringMap,
} from "./crm-form-utils";
import type { CrmSection, CrmSectionRecord } from "./crm-records";

/** Text cannot hold every value of a map, so one that nobody changed stays as it is stored. */
const changedMap = (text: string, stored: Record<string, string> = {}) =>
  text === stringMapToText(stored) ? stored : textToStringMap(text);

// A record keeps everything that its form does not show.

export const buildCrmAccount = (organizationId: string, values: CrmFormValues, stored?: CrmAccount): CrmAccount => ({
  ...(stored ?? create(CrmAccountSchema)),
  organizationId,
  displayName: values.displayName.trim(),
  type: parseCrmAccountType(values.accountType),
  notes: values.notes.trim(),
  shortName: values.shortName.trim(),
  orderEmailSenders: create(OrderEmailSendersSchema, { senders: values.orderEmailSenders }),
  externalRefs: changedMap(values.externalRefsText, stored?.externalRefs),
  billingMetadata: changedMap(values.billingMetadataText, stored?.billingMetadata),
});

export const buildCrmContact = (organizationId: string, values: CrmFormValues, stored?: CrmContact): CrmContact => ({
  ...(stored ?? create(CrmContactSchema)),
  organizationId,
  accountId: values.accountId,
  name: values.name.trim(),
  phone: values.phone.trim(),
  email: values.email.trim(),
  role: values.role.trim(),
  isPrimary: values.isPrimary,
  notificationPreferences: changedMap(values.notificationPreferencesText, stored?.notificationPreferences),
});

const ADDRESS_TEXTS = [
  "formattedAddress",
  "streetLine1",
  "streetLine2",
  "postalCode",
  "city",
  "region",
  "country",
  "googlePlaceId",
] as const;

/** An address counts as one: half of it would lead somewhere else. */
const ADDRESS = ["addressId", ...ADDRESS_TEXTS, "latitude", "longitude", "validationStatus"] as const;

/** The line of an address that was typed in parts. */
export const writtenAddress = ({ streetLine1, postalCode, city }: CrmFormValues): string =>
  [streetLine1.trim(), `${postalCode.trim()} ${city.trim()}`.trim()].filter(Boolean).join(", ");

export const buildCrmAddress = (organizationId: string, values: CrmFormValues, stored?: CrmAddress): CrmAddress => ({
  ...(stored ?? create(CrmAddressSchema)),
  organizationId,
  ...Object.fromEntries(ADDRESS_TEXTS.map((name) => [name, values[name].trim()])),
  formattedAddress: values.formattedAddress.trim() || writtenAddress(values),
  latitude: parseCrmCoordinate(values.latitude),
  longitude: parseCrmCoordinate(values.longitude),
  validationStatus: parseAddressValidationStatus(values.validationStatus),
});

export const crmAddressChanged = (address: CrmAddress, values: CrmFormValues): boolean =>
  ADDRESS_TEXTS.some((name) => address[name] !== values[name].trim()) ||
  address.latitude !== parseCrmCoordinate(values.latitude) ||
  address.longitude !== parseCrmCoordinate(values.longitude) ||
  parseAddressValidationStatus(String(address.validationStatus)) !==
    parseAddressValidationStatus(values.validationStatus);

/** The address as it is now, unless it was changed since the form was opened. */
export function laidOverAddress(address: CrmAddress, begun: CrmFormValues, typed: CrmFormValues): CrmFormValues {
  const addressOf = (values: CrmFormValues) => Object.fromEntries(ADDRESS.map((name) => [name, values[name]]));
  if (hasChanges(addressOf(begun), addressOf(typed))) return typed;
  const now = crmFormValuesFromRecord({ section: "addresses", value: address });
  return { ...typed, ...addressOf(now), addressId: typed.addressId };
}

export const buildCrmPlace = (organizationId: string, values: CrmFormValues, stored?: CrmPlace): CrmPlace => ({
  ...(stored ?? create(CrmPlaceSchema)),
  organizationId,
  accountId: values.accountId,
  addressId: values.addressId,
  contactId: values.contactId,
  // The platform fills them in again from the ids.
  address: undefined,
  contact: undefined,
  label: values.label.trim(),
  instructions: values.instructions.trim(),
  accessNotes: values.accessNotes.trim(),
  // Homes and workplaces are no choice of the form, but stay what they are.
  kind: stored && String(stored.kind) === values.placeKind ? stored.kind : parseCrmPlaceKind(values.placeKind),
  defaultStopType: parseCrmStopType(values.stopType),
});

/** A record as the drawer began with it, and what stands in its form. */
export type CrmEdit = { record: CrmSectionRecord; values: CrmFormValues };

export const beginCrmEdit = (record: CrmSectionRecord): CrmEdit => ({
  record,
  values: crmFormValuesFromRecord(record),
});

/** Goes on with the record as it is now; what was typed stays. A form that shows another record by now is left alone. */
export function followCrmRecord(edit: CrmEdit, record: CrmSectionRecord): CrmEdit {
  if (record.section !== edit.record.section || record.value?.id !== edit.record.value?.id) return edit;
  const [found, now] = [crmFormValuesFromRecord(edit.record), crmFormValuesFromRecord(record)];
  return { record, values: laidOver(found, edit.values, now, [ADDRESS]) };
}

/** Whether a form holds enough to be saved. */
export function canSubmitCrmForm(section: CrmSection, values: CrmFormValues, senderDraft = ""): boolean {
  if (section === "accounts") {
    const isSenderSettled = !senderDraft.trim() || normalizeOrderEmailSender(senderDraft) !== undefined;
    return values.displayName.trim() !== "" && isSenderSettled;
  }
  if (section === "contacts") return values.name.trim() !== "";
  const isLocated = isCrmCoordinate(values.latitude) && isCrmCoordinate(values.longitude);
  return (
    isLocated && (section === "places" ? values.label : values.formattedAddress || values.streetLine1).trim() !== ""
  );
}
