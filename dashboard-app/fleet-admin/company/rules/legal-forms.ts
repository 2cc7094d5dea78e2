import {
  findIssuerLegalForm,
  type ISSUER_LEGAL_FORMS,
  type LegalFormSelection,
  parseIssuerLegalForm,
} from "#app/verification/legal-forms";

export type BusinessType = "sole_owner" | "partnership" | "corporation" | "other";

/** The kinds of business that people know, with the legal forms of each. */
export const BUSINESS_TYPES: Readonly<Record<BusinessType, readonly LegalFormSelection[]>> = {
  sole_owner: ["einzelunternehmen", "freiberufler", "ek"],
  partnership: ["unincorporated_partnership", "ohg", "kg", "gmbh_co_kg"],
  corporation: ["gmbh", "ug", "ag"],
  other: ["eg", "ev", "other", "foreign"],
};

const plain = (legalForm: string) => legalForm.trim().toLowerCase();

export const businessTypeOf = (legalForm: string): BusinessType | undefined =>
  (Object.keys(BUSINESS_TYPES) as BusinessType[]).find((type) =>
    BUSINESS_TYPES[type].some((form) => form === plain(legalForm)),
  );

/** Who answers for such a company: one person, partners, or representatives. Nothing for an empty form. */
export function legalFormStructure(legalForm: string): "sole_owner" | "partnership" | "corporation" | undefined {
  if (!plain(legalForm)) return undefined;
  const type = businessTypeOf(parseIssuerLegalForm(legalForm).selection ?? legalForm);
  return type === "sole_owner" || type === "partnership" ? type : "corporation";
}

/** How the legal forms end a company's name; longer endings first, because one may lie in another. */
const ENDINGS: readonly [RegExp, LegalFormSelection][] = [
  [/gmbh & co\.? ?kg$/, "gmbh_co_kg"],
  [/gmbh$/, "gmbh"],
  [/ug( \(haftungsbeschränkt\))?$/, "ug"],
  [/\bag$/, "ag"],
  [/\bkg$/, "kg"],
  [/\bohg$/, "ohg"],
  [/\bgbr$/, "unincorporated_partnership"],
  [/\be\. ?k(fm|fr)?\.$/, "ek"],
  [/\beg$/, "eg"],
  [/\be\. ?v\.$/, "ev"],
];

/** The legal form that a company's name tells; empty when it tells none. */
export const legalFormOfName = (legalName: string): LegalFormSelection | "" =>
  ENDINGS.find(([ending]) => ending.test(plain(legalName)))?.[1] ?? "";

export const legalFormLabelKey = (form: LegalFormSelection) =>
  findIssuerLegalForm(form)?.labelKey ??
  (form as Exclude<LegalFormSelection, (typeof ISSUER_LEGAL_FORMS)[number]["value"]>);
