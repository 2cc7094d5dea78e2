/**
 * Holds the known legal forms and answers from them what a form requires: an entry in a register,
 * a kind of representative or a supervisory board. Stored text is trimmed and lowercased before it
 * is compared, and older names for sole owners lead to the current one. Text that matches nothing
 * is not guessed at: parsing asks for a new choice, and the register question is answered with
 * yes.
 */
type RepresentativeRole = "management" | "board";
type LegalForm = {
  value: string;
  labelKey: string;
  requiresRegister: boolean;
  representatives?: RepresentativeRole;
};

/** The legal forms that a company on a document can have, in the order in which they are offered. */
export const ISSUER_LEGAL_FORMS = [
  { value: "einzelunternehmen", labelKey: "einzelunternehmen", requiresRegister: false },
  { value: "freiberufler", labelKey: "freiberufler", requiresRegister: false },
  { value: "unincorporated_partnership", labelKey: "gbr", requiresRegister: false },
  { value: "gmbh", labelKey: "gmbh", requiresRegister: true, representatives: "management" },
  { value: "ug", labelKey: "ug", requiresRegister: true, representatives: "management" },
  { value: "gmbh_co_kg", labelKey: "gmbhCoKg", requiresRegister: true, representatives: "management" },
  { value: "kg", labelKey: "kg", requiresRegister: true },
  { value: "ohg", labelKey: "ohg", requiresRegister: true },
  { value: "ag", labelKey: "ag", requiresRegister: true, representatives: "board" },
  { value: "ek", labelKey: "ek", requiresRegister: true },
  { value: "eg", labelKey: "eg", requiresRegister: true, representatives: "board" },
  { value: "ev", labelKey: "ev", requiresRegister: true },
] as const satisfies readonly LegalForm[];

/**
 * Derived from the list, so a form added there becomes a valid selection without a second edit.
 */
export type IssuerLegalForm = (typeof ISSUER_LEGAL_FORMS)[number]["value"];
export type LegalFormSelection = IssuerLegalForm | "other" | "foreign";

const SOLE_OWNERS = ["individual", "sole_establishment", "sole_proprietorship"];
const ASSOCIATIONS = ["unincorporated_association", "unincorporated_non_profit"];
/**
 * An exclusion list: whatever is not named here counts as registered, unknown text included.
 */
const NEVER_REGISTERED = [
  ...SOLE_OWNERS,
  ...ASSOCIATIONS,
  "einzelunternehmen",
  "freiberufler",
  "unincorporated_partnership",
];

const plain = (value: string) => value.trim().toLowerCase();

/** A stored form may have an older name. */
export function findIssuerLegalForm(value: string) {
  // For example, " Individual " becomes "individual" and is then found as "einzelunternehmen".
  // Text that matches no form gives undefined.
  const name = SOLE_OWNERS.includes(plain(value)) ? "einzelunternehmen" : plain(value);
  return ISSUER_LEGAL_FORMS.find((form) => form.value === name);
}

/** Two choices have their name written beside them. */
export const isFreeTextLegalForm = (value: string): boolean => ["other", "foreign"].includes(plain(value));

export const isRegisteredLegalForm = (value: string): boolean => !NEVER_REGISTERED.includes(plain(value));

export type ParsedLegalForm = { selection?: LegalFormSelection; otherText?: string; needsExactChoice?: true };

/** The choice that a stored text means. What fits none has to be chosen anew. */
export function parseIssuerLegalForm(stored: string): ParsedLegalForm {
  const value = plain(stored);
  if (!value) return {};
  // Associations are not among the offered forms, so without this step they would ask for a new
  // choice. Their name moves into the free text, where the register check still recognizes it.
  if (ASSOCIATIONS.includes(value)) return { selection: "other", otherText: stored.trim() };
  const known = findIssuerLegalForm(value);
  return known ? { selection: known.value } : { needsExactChoice: true };
}

export function legalFormRequiresRegister(selection: string | undefined, otherText = ""): boolean {
  if (!selection) return false;
  // The written name decides. Without one a register entry is required; "other" with
  // "freiberufler" requires none, and "other" with an unknown name does.
  if (isFreeTextLegalForm(selection)) return !otherText.trim() || isRegisteredLegalForm(otherText);
  // The fallback applies only when no form was found, so a false from the list stands.
  return findIssuerLegalForm(selection)?.requiresRegister ?? isRegisteredLegalForm(selection);
}

/** Who speaks for such a company on its documents. */
export function legalFormRepresentativeRole(selection: string | undefined): RepresentativeRole | undefined {
  if (!selection) return undefined;
  // Holds for both free text choices, whatever name is written beside them.
  if (isFreeTextLegalForm(selection)) return "management";
  // The wider type is needed because some entries of the constant list have no representatives
  // property, and reading it from their union would not compile.
  const form: LegalForm | undefined = findIssuerLegalForm(selection);
  return form?.representatives;
}

export const legalFormHasSupervisoryBoard = (selection: string): boolean => plain(selection) === "ag";
