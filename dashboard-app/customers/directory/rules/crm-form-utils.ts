/*
 * Translates between stored CRM records and the flat, mostly textual values that the forms edit. A
 * record is laid over the empty defaults, so the values have the same keys whatever its section.
 * On the way back, the parsers never throw: unusable text becomes a fallback, undefined or a
 * dropped entry, so a form has to be checked before its values are built into a record.
 */
import {
  AddressValidationStatus,
  CrmAccountType,
  type CrmAddress,
  CrmPlaceKind,
  CrmStopType,
} from "#sdk/gen/crm/v1/crm_pb";
import type { CrmSectionRecord } from "./crm-records";

/** What the forms of all kinds of records edit. A choice is the number of its value as text. */
export type CrmFormValues = ReturnType<typeof emptyCrmFormValues>;

/**
 * A function, so that each form gets its own array of senders.
 */
export const emptyCrmFormValues = () => ({
  displayName: "",
  accountType: String(CrmAccountType.COMPANY),
  notes: "",
  shortName: "",
  orderEmailSenders: [] as string[],
  externalRefsText: "",
  billingMetadataText: "",
  accountId: "",
  name: "",
  phone: "",
  email: "",
  role: "",
  isPrimary: false,
  notificationPreferencesText: "",
  ...emptyCrmAddressValues(),
  label: "",
  contactId: "",
  placeKind: String(CrmPlaceKind.CUSTOM),
  stopType: String(CrmStopType.ANY),
  instructions: "",
  accessNotes: "",
});

/**
 * The country is a start for new addresses only; the values of a stored address replace it.
 */
export const emptyCrmAddressValues = () => ({
  addressId: "",
  addressEtag: "",
  formattedAddress: "",
  streetLine1: "",
  streetLine2: "",
  postalCode: "",
  city: "",
  region: "",
  country: "DE",
  latitude: "",
  longitude: "",
  googlePlaceId: "",
  validationStatus: String(AddressValidationStatus.UNVALIDATED),
});

/** An address as the form holds it; which record it is, the caller adds. */
export const crmAddressValues = (address: CrmAddress) => ({
  addressEtag: address.etag,
  formattedAddress: address.formattedAddress,
  streetLine1: address.streetLine1,
  streetLine2: address.streetLine2,
  postalCode: address.postalCode,
  city: address.city,
  region: address.region,
  country: address.country,
  latitude: coordinateText(address.latitude),
  longitude: coordinateText(address.longitude),
  googlePlaceId: address.googlePlaceId,
  validationStatus: String(address.validationStatus || AddressValidationStatus.UNVALIDATED),
});

/**
 * Zero and a blank field stand for each other: parseCrmCoordinate turns the blank back into 0.
 */
const coordinateText = (coordinate: number) => (coordinate === 0 ? "" : String(coordinate));

export function crmFormValuesFromRecord(record: CrmSectionRecord): CrmFormValues {
  const empty = emptyCrmFormValues();
  if (!record.value) return empty;
  if (record.section === "accounts") {
    const { displayName, notes, shortName, type, orderEmailSenders, externalRefs, billingMetadata } = record.value;
    return {
      ...empty,
      displayName,
      notes,
      shortName,
      accountType: String(type || CrmAccountType.COMPANY),
      orderEmailSenders: [...(orderEmailSenders?.senders ?? [])],
      externalRefsText: stringMapToText(externalRefs),
      billingMetadataText: stringMapToText(billingMetadata),
    };
  }
  if (record.section === "contacts") {
    const { accountId, name, phone, email, role, isPrimary, notificationPreferences } = record.value;
    const notificationPreferencesText = stringMapToText(notificationPreferences);
    return { ...empty, accountId, name, phone, email, role, isPrimary, notificationPreferencesText };
  }
  if (record.section === "addresses") return { ...empty, ...crmAddressValues(record.value) };
  // The embedded address may be missing; then the empty address values stay, default country
  // included. It does not carry addressId, which comes from the place itself.
  const { accountId, addressId, contactId, label, instructions, accessNotes, address } = record.value;
  return {
    ...empty,
    ...(address && crmAddressValues(address)),
    accountId,
    addressId,
    contactId,
    label,
    instructions,
    accessNotes,
    placeKind: String(record.value.kind || CrmPlaceKind.CUSTOM),
    stopType: String(record.value.defaultStopType || CrmStopType.ANY),
  };
}

/**
 * Makes a parser that lets only the listed values through. Text such as "x" becomes NaN, which
 * equals no choice, and so ends in the fallback.
 */
const choiceOf =
  <Value extends number>(choices: readonly Value[], otherwise: Value) =>
  (text: string): Value =>
    choices.find((choice) => choice === Number(text)) ?? otherwise;

export const parseCrmAccountType = choiceOf(
  [CrmAccountType.BRANCH, CrmAccountType.STORE, CrmAccountType.INDIVIDUAL],
  CrmAccountType.COMPANY,
);
/**
 * HOME is not listed and would come back as CUSTOM, which is why buildCrmPlace keeps an unchanged
 * kind without parsing it.
 */
export const parseCrmPlaceKind = choiceOf(
  [CrmPlaceKind.WAREHOUSE, CrmPlaceKind.STORE, CrmPlaceKind.OFFICE, CrmPlaceKind.RESIDENCE],
  CrmPlaceKind.CUSTOM,
);
export const parseCrmStopType = choiceOf([CrmStopType.PICKUP, CrmStopType.DROPOFF], CrmStopType.ANY);
export const parseAddressValidationStatus = choiceOf(
  [AddressValidationStatus.VALIDATED, AddressValidationStatus.NEEDS_REVIEW],
  AddressValidationStatus.UNVALIDATED,
);

/**
 * Only the first comma is replaced: "50,94" gives 50.94, but "1,234,5" gives NaN. Blank text gives
 * 0, so a coordinate left out counts as a number.
 */
const numberIn = (text: string) => Number(text.trim().replace(",", "."));

/** Whether a coordinate is a number, written with a point or a comma, or left out. */
export const isCrmCoordinate = (text: string): boolean => Number.isFinite(numberIn(text));

export const parseCrmCoordinate = (text: string): number => (isCrmCoordinate(text) ? numberIn(text) : 0);

/**
 * Nothing is escaped, so a line break in a value or "=" in a key does not survive the way back.
 * Callers compare this text with the stored map's before they parse it.
 */
export const stringMapToText = (map: Readonly<Record<string, string>> | undefined): string =>
  Object.entries(map ?? {})
    .filter(([key]) => key.trim())
    .map(([key, value]) => `${key}=${value}`)
    .join("\n");

export function textToStringMap(text: string): Record<string, string> {
  const entries = text.split(/\r?\n/).flatMap((line) => {
    // "=" goes before ":" wherever it stands, so "x : y=z" has the key "x : y".
    const separator = line.includes("=") ? "=" : ":";
    const at = line.indexOf(separator);
    // Without a separator the index is -1, and slicing to it would make "los" out of "lost". Zero
    // gives an empty key, and the line is dropped.
    const key = line.slice(0, Math.max(at, 0)).trim();
    return key ? [[key, line.slice(at + 1).trim()]] : [];
  });
  // The last line wins when a key comes twice.
  return Object.fromEntries(entries);
}

const DOMAIN = "[a-z0-9-]+(\\.[a-z0-9-]+)+";
/**
 * The part before "@" may be empty, which lets a whole domain through. The domain needs a dot, and
 * lower case is enough because the text is lowered first.
 */
const SENDER = new RegExp(`^[^\\s@<>",;]*@${DOMAIN}$`);

/** The address, or the domain with "@" in front, that order e-mails come from; nothing when it is neither. */
export function normalizeOrderEmailSender(text: string): string | undefined {
  const typed = text.trim().toLowerCase();
  const sender = typed.includes("@") ? typed : `@${typed}`;
  return SENDER.test(sender) ? sender : undefined;
}
