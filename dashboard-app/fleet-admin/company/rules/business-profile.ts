/*
 * Converts company details between the stored profile and the flat form in which they are edited,
 * and holds the rules for what a form must contain. Reading fills gaps with defaults, and writing
 * trims texts and drops what the legal form has no place for. Both the check for missing fields
 * and the writing rely on companyRequirements, so a field that is demanded is also one that gets
 * saved. The functions change none of their arguments; register entries and vehicle types are
 * merged or judged into new values.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { isCountryCode } from "#app/runtime";
import {
  isFreeTextLegalForm,
  type LegalFormSelection,
  legalFormHasSupervisoryBoard,
  legalFormRepresentativeRole,
  legalFormRequiresRegister,
  parseIssuerLegalForm,
} from "#app/verification/legal-forms";
import { type BusinessProfile, BusinessProfileSchema } from "#sdk/gen/payments/v1/identity_verification_pb";
import type { BusinessProfileRecord } from "#sdk/gen/payments/v1/onboarding_pb";
import { legalFormOfName } from "./legal-forms";

/** A company's details as they are edited. */
export type BusinessProfileForm = {
  legalForm: LegalFormSelection | "";
  /** What "other" and "foreign" stand for. */
  otherLegalForm: string;
  legalName: string;
  registerCourt: string;
  registerNumber: string;
  directors: string[];
  supervisoryBoardChair: string;
  /**
   * A stored flag that can demand a board chair even where the legal form itself does not.
   */
  supervisoryBoardRequired: boolean;
  line1: string;
  line2: string;
  postalCode: string;
  city: string;
  region: string;
  countryCode: string;
  contactEmail: string;
  contactPhone: string;
  website: string;
  /** Null until the fleet has answered. */
  heavyVehicles: boolean | null;
};

/**
 * The board flag is left out because it is carried along from the profile and is nothing a person
 * could leave blank.
 */
export type BusinessProfileField = Exclude<keyof BusinessProfileForm, "supervisoryBoardRequired">;

const GERMANY = "DE";

/**
 * An empty country counts as domestic, so an address without one is held to the German rules.
 */
export const isCompanyAbroad = ({ countryCode }: Pick<BusinessProfileForm, "countryCode">): boolean =>
  countryCode !== "" && countryCode !== GERMANY;

/** The choice that a stored legal form means. Saved free text stays what it was. */
function readLegalForm(
  stored: string,
  isAbroad: boolean,
  isSaved: boolean,
): Pick<BusinessProfileForm, "legalForm" | "otherLegalForm"> {
  const { selection = "", otherText = "", needsExactChoice } = parseIssuerLegalForm(stored);
  // A clear match is used as parsed. A saved text flagged needsExactChoice is kept word for word
  // under "other", or "foreign" when the address is abroad, so that saving again does not alter
  // it. For an unsaved profile the parser's suggestion is taken, even if it is empty.
  if (!needsExactChoice || !isSaved) return { legalForm: selection, otherLegalForm: otherText };
  return { legalForm: isAbroad ? "foreign" : "other", otherLegalForm: stored.trim() };
}

/** The form for a stored profile. What was never saved is completed by what the company's name tells. */
export function deriveBusinessProfile(profile: BusinessProfile | undefined, isSaved: boolean): BusinessProfileForm {
  const { registeredAddress: address, legalName = "" } = profile ?? {};
  // Uses || because an unset protobuf string is empty and not undefined: "" becomes "DE", while
  // "at" becomes "AT" and counts as abroad.
  const countryCode = address?.countryCode.toUpperCase() || GERMANY;
  const chosen = readLegalForm(profile?.legalForm ?? "", countryCode !== GERMANY, isSaved);
  // The spread comes first so that legalForm can be replaced after it. The company's name is
  // consulted only when the profile is unsaved and no form was recognised; a saved profile without
  // a form stays empty and has to be answered.
  return {
    ...chosen,
    legalForm: chosen.legalForm || (isSaved ? "" : legalFormOfName(legalName)),
    legalName,
    registerCourt: profile?.registerCourt ?? "",
    registerNumber: profile?.registerNumber ?? "",
    directors: [...(profile?.managingDirectors ?? [])],
    supervisoryBoardChair: profile?.supervisoryBoardChair ?? "",
    supervisoryBoardRequired: profile?.supervisoryBoardRequired ?? false,
    line1: address?.line1 ?? "",
    line2: address?.line2 ?? "",
    postalCode: address?.postalCode ?? "",
    city: address?.city ?? "",
    region: address?.region ?? "",
    countryCode,
    contactEmail: profile?.contactEmail ?? "",
    contactPhone: profile?.contactPhone ?? "",
    website: profile?.website ?? "",
    heavyVehicles: profile?.heavyVehicles ?? null,
  };
}

/** What a form's legal form asks for besides the name. */
export function companyRequirements({ legalForm, otherLegalForm, supervisoryBoardRequired }: BusinessProfileForm) {
  // Free text matters for the register: under "other" or "foreign" the typed form is passed along
  // to decide whether an entry is needed. The board chair is due if either the legal form or the
  // stored flag calls for it.
  return {
    register: legalFormRequiresRegister(legalForm, otherLegalForm),
    representatives: legalFormRepresentativeRole(legalForm),
    boardChair: legalFormHasSupervisoryBoard(legalForm) || supervisoryBoardRequired,
  };
}

/** The profile as it is saved. What the legal form has no place for is left out. */
export function toBusinessProfile(form: BusinessProfileForm): MessageInitShape<typeof BusinessProfileSchema> {
  // Requirements are worked out from the form at the moment of saving, so a register number typed
  // before switching to a form without a register is sent as an empty string. The form itself
  // still holds it, and switching back brings it up again.
  const { register, representatives, boardChair } = companyRequirements(form);
  const text = (value: string) => value.trim();
  // Free-text choices are stored as the typed words and not as "other" or "foreign"; readLegalForm
  // finds the choice again from them. Blank directors are dropped, so [" X ", ""] is saved as
  // ["X"], and a region is kept only abroad. An unanswered vehicle question is sent as undefined,
  // which leaves the field unset.
  return {
    legalName: text(form.legalName),
    legalForm: isFreeTextLegalForm(form.legalForm) ? text(form.otherLegalForm) : form.legalForm,
    registerCourt: register ? text(form.registerCourt) : "",
    registerNumber: register ? text(form.registerNumber) : "",
    registeredAddress: {
      line1: text(form.line1),
      line2: text(form.line2),
      postalCode: text(form.postalCode),
      city: text(form.city),
      region: isCompanyAbroad(form) ? text(form.region) : "",
      countryCode: form.countryCode,
    },
    managingDirectors: representatives ? form.directors.map(text).filter(Boolean) : [],
    supervisoryBoardChair: boardChair ? text(form.supervisoryBoardChair) : "",
    supervisoryBoardRequired: form.supervisoryBoardRequired,
    contactEmail: text(form.contactEmail),
    contactPhone: text(form.contactPhone),
    website: text(form.website),
    heavyVehicles: form.heavyVehicles ?? undefined,
  };
}

/**
 * Checks no more than the shape: one @ with text before it and a dot somewhere inside the part
 * after it, without spaces.
 */
const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
/**
 * The scheme may be left out, and letters of any script are allowed in the host. A host without a
 * dot fails, and so does one followed by a port, since only a path may come after the ending.
 */
const WEBSITE = /^(https?:\/\/)?([\p{L}\d-]+\.)+\p{L}{2,}(\/\S*)?$/iu;

type Asked = { directors: boolean; vehicles: boolean };

/** The fields that lack something, from top to bottom. */
export function missingCompanyFields(form: BusinessProfileForm, asked: Asked): BusinessProfileField[] {
  // Without a legal form nothing can be said about register, directors or board, so that one gap
  // is reported alone and the others follow once it is filled.
  if (!form.legalForm) return ["legalForm"];
  const { register, representatives, boardChair } = companyRequirements(form);
  const isEmpty = (value: string) => value.trim() === "";
  // The order of these keys is the order of the result, so a new field belongs where it stands on
  // the page. One director's name is enough; an empty list counts as missing, because every is
  // true for it. A website may be blank but not malformed, and line2, region and contactPhone are
  // never reported.
  const missing: Partial<Record<BusinessProfileField, boolean>> = {
    otherLegalForm: isFreeTextLegalForm(form.legalForm) && isEmpty(form.otherLegalForm),
    legalName: isEmpty(form.legalName),
    // Registers abroad are not kept by courts everywhere.
    registerCourt: register && !isCompanyAbroad(form) && isEmpty(form.registerCourt),
    registerNumber: register && isEmpty(form.registerNumber),
    directors: asked.directors && representatives !== undefined && form.directors.every(isEmpty),
    supervisoryBoardChair: boardChair && isEmpty(form.supervisoryBoardChair),
    line1: isEmpty(form.line1),
    postalCode: isEmpty(form.postalCode),
    city: isEmpty(form.city),
    countryCode: !isCountryCode(form.countryCode),
    contactEmail: !EMAIL.test(form.contactEmail.trim()),
    website: !isEmpty(form.website) && !WEBSITE.test(form.website.trim()),
    heavyVehicles: asked.vehicles && form.heavyVehicles === null,
  };
  return (Object.keys(missing) as BusinessProfileField[]).filter((field) => missing[field]);
}

/** Takes from a register's entry what it knows; the rest stays. An address counts only when it is whole. */
export function mergeRegisterProfile(stored: BusinessProfile | undefined, picked: BusinessProfile): BusinessProfile {
  const held = stored ?? create(BusinessProfileSchema);
  const address = picked.registeredAddress;
  // Street, postal code and city must all be there. With just a city from the register, the held
  // address stays as it is, so that no street of one place is paired with the city of another.
  const isWhole = address?.line1 && address.postalCode && address.city;
  // An entry without a country takes the one already held. If that is empty too,
  // deriveBusinessProfile later reads it as "DE".
  const countryCode = address?.countryCode || held.registeredAddress?.countryCode || "";
  // Empty strings from the register do not replace held values. A whole address replaces the old
  // one completely, line2 included, and its region is cleared.
  return {
    ...held,
    legalName: picked.legalName || held.legalName,
    legalForm: picked.legalForm || held.legalForm,
    registerCourt: picked.registerCourt || held.registerCourt,
    registerNumber: picked.registerNumber || held.registerNumber,
    registeredAddress: isWhole ? { ...address, region: "", countryCode } : held.registeredAddress,
  };
}

type Saved = Pick<BusinessProfileRecord, "saved" | "profile"> | null | undefined;

/**
 * An unsaved profile gives an empty string even if it carries a legal form, so suggestions are not
 * mistaken for the fleet's own word.
 */
export const savedLegalForm = (record: Saved): string => (record?.saved && record.profile?.legalForm) || "";

/** Whether the fleet runs vehicles that need a licence; null while it has not said. */
export const hasHeavyVehicles = (record: Saved): boolean | null => record?.profile?.heavyVehicles ?? null;

/**
 * Matches telling words or a weight in tonnes, in a type's id or name. "7,5 t", "7.5t" and "75t"
 * all match, as the separator is optional; "3.5t" does not. The t must end the word, so "12 tons"
 * is not taken for a weight.
 */
const HEAVY = /truck|lkw|semi|trailer|sattel|(7[.,_-]?5|12|18|24|26|40)[ _-]?t\b/i;

/** What a fleet's vehicle types let expect; null when they say nothing. */
export const guessHeavyVehicles = (vehicleTypes: readonly { id: string; name: string }[]): boolean | null =>
  vehicleTypes.length > 0 ? vehicleTypes.some(({ id, name }) => HEAVY.test(id) || HEAVY.test(name)) : null;
