/*
 * Converts the stored price list and the offer texts into the plain shape that quotes, labels and
 * links work with. Big integers become numbers and enum values become names in one pass, and the
 * first value that does not fit throws with its path. Modules leave the mapping sorted, which the
 * lookups at the end depend on. Texts keep all their languages until localizedTmsCopy picks one
 * for a locale.
 */
import {
  type TmsPriceList as StoredPriceList,
  TmsAudience,
  TmsBillingTerm,
  TmsBillingUnit,
  type TmsOffer,
  TmsUsageMeter,
} from "#sdk/gen/payments/v1/tms_price_list_pb";

/** What an offer promises, in one language. */
export type TmsCopy = { name: string; summary: string; title: string; description: string; highlights: string[] };
export type TmsCopyByLanguage = Readonly<Record<string, TmsCopy>>;
/**
 * Shared by all callers that find no text, so it must not be changed in place.
 */
export const EMPTY_TMS_COPY: TmsCopy = { name: "", summary: "", title: "", description: "", highlights: [] };

export type TmsContractTerm = "monthly" | "annual";
export type TmsUsageMeterName = "ai_request" | "ecmr_issued";

/**
 * Prices apply to the units inside the tier, not to the whole volume, and the flat amount is added
 * once the tier is reached.
 */
export type TmsPriceTier = {
  /** 0 for the last tier, which has no end. */
  upToUnits: number;
  flatAmountCents: number;
  unitAmountCents: number;
};

/**
 * Charged in proportion, not by started package: 234 units at 500 cents per 100 cost 1,170 cents,
 * not 1,500.
 */
export type TmsUsagePrice = {
  meter: TmsUsageMeterName;
  includedUnits: number;
  /** Buys `perUnits` units. */
  amountCents: number;
  perUnits: number;
};

export type TmsModulePrice = {
  id: string;
  monthlyAmountCents: number;
  /**
   * Only "site" allows a quantity above 1 in a quote.
   */
  billingUnit: "organization" | "site";
  audience: "fleet" | "shipper";
  /** What the module unlocks. */
  entitlementModules: string[];
  usage: TmsUsagePrice[];
  sortOrder: number;
  copy: TmsCopyByLanguage;
};

/** What a fleet pays for transport management. */
export type TmsPriceList = {
  version: number;
  currency: string;
  disposition: { tiers: TmsPriceTier[]; enterpriseFromUnits: number; trialDays: number; copy: TmsCopyByLanguage };
  proofOnly: { unitAmountCents: number; trialDays: number; copy: TmsCopyByLanguage };
  /**
   * In ascending sortOrder; modules with equal values keep their stored order.
   */
  modules: TmsModulePrice[];
  /**
   * Free months reduce the monthly amount evenly: 2 of them take off 2 / 12.
   */
  contractTerms: { kind: TmsContractTerm; commitmentMonths: number; freeMonthsPerYear: number }[];
  moduleTrialDays: number;
  serviceFees: { id: string; amountCents: number; startingFrom: boolean; copy: TmsCopyByLanguage }[];
};

/**
 * These tables list the enum values that are understood. A value added to the schema makes the
 * mapping throw until it gets a name here.
 */
const UNITS = { [TmsBillingUnit.ORGANIZATION]: "organization", [TmsBillingUnit.SITE]: "site" } as const;
const AUDIENCES = { [TmsAudience.FLEET]: "fleet", [TmsAudience.SHIPPER]: "shipper" } as const;
const METERS = { [TmsUsageMeter.ECMR_ISSUED]: "ecmr_issued", [TmsUsageMeter.AI_REQUEST]: "ai_request" } as const;
const TERMS = { [TmsBillingTerm.MONTHLY]: "monthly", [TmsBillingTerm.ANNUAL]: "annual" } as const;

const broken = (what: string) => new Error(`TMS price list: ${what}`);

function whole(value: bigint, path: string): number {
  // Number() may round a huge value, but the result is then outside the safe range too: 2^53 + 1
  // becomes 2^53 and is refused. Negative whole numbers pass.
  const number = Number(value);
  if (!Number.isSafeInteger(number)) throw broken(`${path} is no whole number`);
  return number;
}

function named<Name>(names: Partial<Record<number, Name>>, value: number, path: string): Name {
  const name = names[value];
  // Stops at a number without a name, so that no undefined unit or meter gets into a price.
  if (name === undefined) throw broken(`${path} is unknown`);
  return name;
}

/** Reads the platform's price list. A price or a text that is missing makes it worthless as a whole. */
export function mapTmsPriceList(list: StoredPriceList, offers: readonly TmsOffer[]): TmsPriceList {
  const { terms } = list;
  // The empty object lets the parts be read even without terms, so one check covers all three.
  const { disposition, proofOnly } = terms ?? {};
  if (!terms || !disposition || !proofOnly) throw broken("terms are incomplete");
  // Offers are matched by id: "disposition" and "proof_only" are fixed, while modules and service
  // fees use their own. If an id occurs twice, the last offer wins.
  const texts = new Map(offers.map(({ offerId, copy }) => [offerId, copy]));
  const copyOf = (id: string): TmsCopyByLanguage => {
    const copy = texts.get(id);
    // Only a wholly absent copy is refused; one that lacks a language is handled later by the
    // fallback.
    if (!copy) throw broken(`texts of offer ${id} are missing`);
    return copy;
  };
  return {
    version: whole(list.version, "version"),
    currency: terms.currency,
    disposition: {
      tiers: disposition.tiers.map((tier, index) => ({
        upToUnits: whole(tier.upToUnits, `tiers[${index}].upToUnits`),
        flatAmountCents: whole(tier.flatAmountCents, `tiers[${index}].flatAmountCents`),
        unitAmountCents: whole(tier.unitAmountCents, `tiers[${index}].unitAmountCents`),
      })),
      enterpriseFromUnits: whole(disposition.enterpriseFromUnits, "enterpriseFromUnits"),
      trialDays: disposition.trialDays,
      copy: copyOf("disposition"),
    },
    proofOnly: {
      unitAmountCents: whole(proofOnly.unitAmountCents, "proofOnly.unitAmountCents"),
      trialDays: proofOnly.trialDays,
      copy: copyOf("proof_only"),
    },
    modules: terms.modules
      .map((module, index) => {
        // Counts the position in the stored list, before sorting, so an error points to the entry
        // as it was delivered.
        const path = `modules[${index}]`;
        return {
          id: module.id,
          monthlyAmountCents: whole(module.monthlyAmountCents, `${path}.monthlyAmountCents`),
          billingUnit: named(UNITS, module.billingUnit, `${path}.billingUnit`),
          audience: named(AUDIENCES, module.audience, `${path}.audience`),
          entitlementModules: [...module.entitlementModules],
          usage: module.usage.map((price, place) => ({
            meter: named(METERS, price.meter, `${path}.usage[${place}].meter`),
            includedUnits: whole(price.includedUnits, `${path}.usage[${place}].includedUnits`),
            amountCents: whole(price.amountCents, `${path}.usage[${place}].amountCents`),
            perUnits: whole(price.perUnits, `${path}.usage[${place}].perUnits`),
          })),
          sortOrder: module.sortOrder,
          copy: copyOf(module.id),
        };
      })
      .sort((one, other) => one.sortOrder - other.sortOrder),
    contractTerms: terms.contractTerms.map(({ kind, commitmentMonths, freeMonthsPerYear }, index) => ({
      kind: named(TERMS, kind, `contractTerms[${index}].kind`),
      commitmentMonths,
      freeMonthsPerYear,
    })),
    moduleTrialDays: terms.moduleTrialDays,
    serviceFees: terms.serviceFees.map(({ id, amountCents, startingFrom }, index) => ({
      id,
      amountCents: whole(amountCents, `serviceFees[${index}].amountCents`),
      startingFrom,
      copy: copyOf(id),
    })),
  };
}

/** The texts of an offer in the user's language, else in English, else in German. */
export function localizedTmsCopy(copy: TmsCopyByLanguage, locale: string): TmsCopy {
  // Only the part before the first hyphen counts, so "de-AT" reads the texts under "de".
  const [language = ""] = locale.toLowerCase().split("-");
  // Falls back for the copy as a whole: a text with an empty name in the user's language is still
  // returned and not filled from another language.
  return copy[language] ?? copy.en ?? copy.de ?? EMPTY_TMS_COPY;
}

/**
 * Gives undefined for an unknown id; quotes turn that into an error, labels into the id itself.
 */
export const findTmsModule = ({ modules }: TmsPriceList, id: string): TmsModulePrice | undefined =>
  modules.find((module) => module.id === id);

/** The module to add for something that an organization's plan lacks. */
export const findTmsModuleForEntitlement = (
  { modules }: TmsPriceList,
  entitlement: string,
): TmsModulePrice | undefined => modules.find((module) => module.entitlementModules.includes(entitlement));
