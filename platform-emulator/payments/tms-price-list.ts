/*
 * Fixed price and offer data for transport management, built once when the module loads. One table
 * of modules feeds both exports: the price list takes its amounts, entitlements and position, the
 * offers take its German and English texts. The ids tie the two together, so a module added to the
 * table appears in both. Dock slots are written out by hand in each, because they are billed by
 * site and meant for shippers, unlike the modules of the table.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import {
  TmsAudience,
  TmsBillingTerm,
  TmsBillingUnit,
  type TmsOfferSchema,
  type TmsPriceListSchema,
  TmsUsageMeter,
  type TmsUsagePriceSchema,
} from "#sdk/gen/payments/v1/tms_price_list_pb";

/**
 * Short names for the enum values used in the price list: table modules are billed by organization
 * to fleets, dock slots by site to shippers.
 */
const { ORGANIZATION, SITE } = TmsBillingUnit;
const { FLEET, SHIPPER } = TmsAudience;

/**
 * Read by position, both in the price list and in the offers, so a new element belongs at the end
 * or both destructurings have to change. The amount is in euro cents per month: 4_900n is 49.00
 * EUR. The third element lists the entitlements a module opens, which may be more than its own id,
 * as with internal_orders.
 */
type Module = [
  id: string,
  monthlyAmountCents: bigint,
  unlocks: string[],
  de: [name: string, summary: string],
  en: [name: string, summary: string],
];

/**
 * The order here is the order of sale: the index plus 1 becomes sortOrder, so these seven get 1 to
 * 7 and dock slots follow with 20. Moving a row therefore changes what is shown first. The id is
 * also the key into USAGE; when it is renamed in only one place, the module falls back to an empty
 * usage list and no error tells of it.
 */
const MODULES: Module[] = [
  [
    "internal_orders",
    4_900n,
    ["internal_orders", "fleet_tariffs"],
    ["Eigene Aufträge", "Aufträge eigener Kunden planen, mit eigenen Tarifen"],
    ["Internal orders", "Plan orders of your own customers at your own prices"],
  ],
  [
    "fleet_operations",
    3_900n,
    ["fleet_operations"],
    ["Flottenbetrieb", "Kosten, Energie und Fahrzeugdaten im Blick"],
    ["Fleet operations", "Keep costs, energy and vehicle data in view"],
  ],
  [
    "customer_portal",
    2_900n,
    ["customer_portal"],
    ["Kundenportal", "Kunden buchen auf Ihrer eigenen Buchungsseite"],
    ["Customer portal", "Customers book on a page of your own"],
  ],
  [
    "route_optimization",
    5_900n,
    ["route_optimization"],
    ["Tourenoptimierung", "Touren und Stopps in der besten Reihenfolge"],
    ["Route optimisation", "Tours and stops in their best order"],
  ],
  [
    "ai_agent",
    3_500n,
    ["ai_agent"],
    ["Trovela AI", "Der Assistent, der Aufträge liest und plant"],
    ["Trovela AI", "The assistant that reads and plans orders"],
  ],
  [
    "native_pod",
    1_900n,
    ["native_pod"],
    ["Zustellnachweise", "Fotos, Unterschriften und Belege aus der Fahrer-App"],
    ["Proof of delivery", "Photos, signatures and papers from the driver app"],
  ],
  [
    "proof_requirements",
    900n,
    ["proof_requirements"],
    ["Weitere Nachweise", "Barcodes, Warenbeschreibung und Altersprüfung an jedem Stopp"],
    ["Further proofs", "Barcodes, cargo descriptions and age checks at every stop"],
  ],
];

/** What some modules charge by use. */
const USAGE: Record<string, MessageInitShape<typeof TmsUsagePriceSchema>[]> = {
  ai_agent: [{ meter: TmsUsageMeter.AI_REQUEST, includedUnits: 500n, amountCents: 500n, perUnits: 100n }],
  native_pod: [{ meter: TmsUsageMeter.ECMR_ISSUED, amountCents: 35n, perUnits: 1n }],
};

/** What transport management costs. */
export const TMS_PRICE_LIST: MessageInitShape<typeof TmsPriceListSchema> = {
  version: 3n,
  terms: {
    currency: "eur",
    disposition: {
      tiers: [
        { upToUnits: 50n },
        { upToUnits: 500n, unitAmountCents: 45n },
        { upToUnits: 2_000n, unitAmountCents: 35n },
        { upToUnits: 0n, unitAmountCents: 25n },
      ],
      enterpriseFromUnits: 10_000n,
      trialDays: 30,
    },
    proofOnly: { unitAmountCents: 15n, trialDays: 30 },
    modules: [
      ...MODULES.map(([id, monthlyAmountCents, entitlementModules], index) => ({
        id,
        monthlyAmountCents,
        billingUnit: ORGANIZATION,
        audience: FLEET,
        entitlementModules,
        sortOrder: index + 1,
        usage: USAGE[id] ?? [],
      })),
      {
        id: "dock_slots",
        monthlyAmountCents: 6_900n,
        billingUnit: SITE,
        audience: SHIPPER,
        entitlementModules: ["dock_slots"],
        sortOrder: 20,
      },
    ],
    contractTerms: [
      { kind: TmsBillingTerm.MONTHLY, commitmentMonths: 1, freeMonthsPerYear: 0 },
      { kind: TmsBillingTerm.ANNUAL, commitmentMonths: 12, freeMonthsPerYear: 2 },
    ],
    serviceFees: [{ id: "onboarding", amountCents: 49_000n, startingFrom: true }],
    moduleTrialDays: 14,
  },
};

/**
 * Fills the longer texts of an offer from the short ones: without further arguments title repeats
 * the name and description repeats the summary. The pair comes first as one tuple, so the texts of
 * a module can be passed on as they are.
 */
const copy = ([name, summary]: [string, string], title = name, description = summary) => ({
  name,
  summary,
  title,
  description,
  highlights: [],
});

/**
 * Texts for everything that has a price. The offers of the table keep its ids, and dock_slots and
 * onboarding repeat the ids from the price list, so those must be changed together. Disposition
 * and proof_only have no module row; their prices stand in fields of their own under terms.
 */
export const TMS_OFFERS: MessageInitShape<typeof TmsOfferSchema>[] = [
  {
    offerId: "disposition",
    copy: {
      de: copy(["Disposition", "Aufträge, Touren und Fahrer planen"]),
      en: copy(["Dispatch", "Plan orders, tours and drivers"]),
    },
  },
  {
    offerId: "proof_only",
    copy: {
      de: copy(["Nur Zustellnachweise", "Nachweise für Aufträge aus anderen Systemen"]),
      en: copy(["Proof of delivery only", "Proofs for orders that other systems plan"]),
    },
  },
  ...MODULES.map(([offerId, , , de, en]) => ({ offerId, copy: { de: copy(de), en: copy(en) } })),
  {
    offerId: "dock_slots",
    copy: {
      de: copy(["Rampenzeiten", "Zeitfenster an Ihren Rampen"]),
      en: copy(["Dock slots", "Times at your docks"]),
    },
  },
  {
    offerId: "onboarding",
    copy: {
      de: copy(["Einrichtung", "Wir richten alles mit Ihnen ein"]),
      en: copy(["Onboarding", "We set everything up with you"]),
    },
  },
];
