/*
 * Carries an agreement's terms and its diesel clause between the stored record and the texts of a
 * form. `dieselForm` and `termsForm` fill the fields, `readDieselForm` and `toAgreementTerms` read
 * them back. The clause is checked by its schema while it is read, but the terms are not:
 * `termsProblem` has to answer null before `toAgreementTerms` is used, because that one converts
 * the payment term without looking at it.
 */
import { type CustomerAgreement, DELIVERY_PAPERS, type DieselClause, dieselClauseSchema } from "#sdk/forms";
import { plainNumber } from "#sdk/locale";

/** A diesel clause as it is typed: numbers are texts, with a comma or a point. */
export type DieselForm = {
  basis: DieselClause["basis"];
  /**
   * Decides which of the two base fields is read. The other may keep its text in the form and is
   * left out of the clause.
   */
  base: "month" | "value";
  baseMonth: string;
  baseValue: string;
  surchargeOnly: boolean;
} & Record<DieselNumber, string>;

/**
 * The second name of each pair is a field of the clause. It also makes the type of the form and
 * drives the conversion both ways, so a pair added here needs no further code in this module.
 * Without `as const` the names would widen to plain strings.
 */
export const DIESEL_OPTIONS = [
  ["lag", "lagMonths"],
  ["average", "averageMonths"],
  ["adjustment", "priceAdjustmentPer100L"],
  ["deadBand", "deadBandPercent"],
  ["cap", "capPercent"],
  ["rounding", "roundingStep"],
] as const;
type DieselNumber = "dieselSharePercent" | (typeof DIESEL_OPTIONS)[number][1];

const textOf = (value: number | undefined) => (value === undefined ? "" : String(value));
/** An empty field is left out; what is no number stays wrong, so that the check finds it. */
const numberOf = (text: string) => (text.trim() === "" ? undefined : Number(plainNumber(text, false)));

export function dieselForm(clause: DieselClause | null): DieselForm {
  const numbers = DIESEL_OPTIONS.map(([, name]) => [name, textOf(clause?.[name])]);
  return {
    basis: clause?.basis ?? "index",
    base: clause?.baseValue === undefined ? "month" : "value",
    baseMonth: clause?.baseMonth ?? "",
    baseValue: textOf(clause?.baseValue),
    dieselSharePercent: textOf(clause?.dieselSharePercent),
    surchargeOnly: clause?.surchargeOnly ?? false,
    ...(Object.fromEntries(numbers) as Record<(typeof DIESEL_OPTIONS)[number][1], string>),
  };
}

/** The clause, or the fields that are wrong. */
export function readDieselForm(form: DieselForm): { clause: DieselClause } | { wrong: string[] } {
  const values = {
    basis: form.basis,
    ...(form.base === "month"
      ? { baseMonth: form.baseMonth.trim() || undefined }
      : { baseValue: numberOf(form.baseValue) }),
    dieselSharePercent: numberOf(form.dieselSharePercent),
    ...Object.fromEntries(DIESEL_OPTIONS.map(([, name]) => [name, numberOf(form[name])])),
    surchargeOnly: form.surchargeOnly || undefined,
  };
  // Fields left empty are dropped, but NaN is not undefined and stays, so "x" as a share reaches
  // the schema and is reported, while "25,5" arrives as 25.5.
  const given = Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined));
  const checked = dieselClauseSchema.safeParse(given);
  if (checked.success) return { clause: checked.data };
  // The first step of an issue's path is the clause field, which has the same name in the form. A
  // field with two issues is listed twice.
  const wrong = checked.error.issues.map(({ path }) => String(path[0]));
  // The check speaks of the month also when it is the value that is missing.
  return { wrong: form.base === "value" ? wrong.map((name) => (name === "baseMonth" ? "baseValue" : name)) : wrong };
}

export type AgreementTerms = Pick<
  CustomerAgreement,
  "palletExchange" | "palletNote" | "requiredDocuments" | "paymentTermDays" | "validFrom" | "validUntil" | "note"
>;

export type TermsForm = {
  palletExchange: AgreementTerms["palletExchange"];
  palletNote: string;
  requiredDocuments: AgreementTerms["requiredDocuments"];
  paymentTerm: string;
  validFrom: string;
  validUntil: string;
  note: string;
};

export const termsForm = (agreement: CustomerAgreement): TermsForm => ({
  palletExchange: agreement.palletExchange,
  palletNote: agreement.palletNote ?? "",
  requiredDocuments: agreement.requiredDocuments,
  paymentTerm: agreement.paymentTermDays === null ? "" : String(agreement.paymentTermDays),
  validFrom: agreement.validFrom ?? "",
  validUntil: agreement.validUntil ?? "",
  note: agreement.note ?? "",
});

export function termsProblem({ validFrom, validUntil, paymentTerm }: TermsForm) {
  // Dates written as year, month and day sort correctly as text. An open start or end is never
  // wrong, and the same day for both is accepted.
  if (validFrom && validUntil && validFrom > validUntil) return "invalidDates";
  const days = paymentTerm.trim();
  // The pattern lets through one to three digits and nothing else, so "180" passes, while "181"
  // fails the limit and "30.5" the pattern. Empty means that no term is agreed.
  return days === "" || (/^\d{1,3}$/.test(days) && Number(days) <= 180) ? null : "invalidPayment";
}

/**
 * Blank texts become null, so that "nothing agreed" is stored in one way only. Filtering the full
 * list of papers, not the ticked ones, gives a fixed order without duplicates.
 */
export const toAgreementTerms = (form: TermsForm): AgreementTerms => ({
  palletExchange: form.palletExchange,
  palletNote: form.palletNote.trim() || null,
  requiredDocuments: DELIVERY_PAPERS.filter((paper) => form.requiredDocuments.includes(paper)),
  paymentTermDays: form.paymentTerm.trim() === "" ? null : Number(form.paymentTerm),
  validFrom: form.validFrom || null,
  validUntil: form.validUntil || null,
  note: form.note.trim() || null,
});
