import { BUSINESS_ORGANIZATION_SCHEMA } from "#app/onboarding/form-fields";

/** The fields of a fleet's company, from top to bottom, with the elements that hold them. */
export const COMPANY_FIELD_IDS = {
  name: "fleet-company-name",
  street: "fleet-company-street",
  postalCode: "fleet-company-postal-code",
  city: "fleet-company-city",
  country: "org-country",
  vat: "fleet-company-vat",
} as const;

export type CompanyField = keyof typeof COMPANY_FIELD_IDS;
export type CompanyValues = Record<CompanyField, string>;

const PROBLEMS = {
  name: "nameRequired",
  street: "streetRequired",
  postalCode: "postalCodeRequired",
  city: "cityRequired",
  country: "countryRequired",
  vat: "vatInvalid",
} as const;

export type CompanyProblem = (typeof PROBLEMS)[CompanyField] | "nameTooLong" | "addressRequired";
export type CompanyProblems = Partial<Record<CompanyField, CompanyProblem>>;

const schema = BUSINESS_ORGANIZATION_SCHEMA();

/** As it stands on papers: "de 123 456 789" is DE123456789. */
const normalizeVat = (vat: string) => vat.replace(/[\s.]/g, "");

/** The company as the platform keeps it, or what is wrong with each field. */
export function checkCompany(typed: CompanyValues): { company: CompanyValues } | { problems: CompanyProblems } {
  const { data, error } = schema.safeParse({ ...typed, vat: normalizeVat(typed.vat) });
  if (data) {
    const { name, street, postalCode, city, country, vat = "" } = data;
    return { company: { name, street, postalCode, city, country, vat } };
  }
  const problems: CompanyProblems = {};
  for (const { code, path } of error.issues) {
    const field = path[0] as CompanyField;
    problems[field] ??= field === "name" && code === "too_big" ? "nameTooLong" : PROBLEMS[field];
  }
  return { problems };
}

/** While there is one field for the whole address, it speaks for all of them. */
export function problemsOfSearch({ postalCode, city, country, ...others }: CompanyProblems): CompanyProblems {
  return { ...others, street: "addressRequired" };
}
