/*
 * Records what one fleet has agreed with and noted about its business partners: company rules, one
 * customer agreement and the history of its company profile. Customers and a subcontractor are
 * looked up among the CRM accounts in the store, so these must be seeded before. Each result is a
 * plain value under a key that names the fleet.
 */
import {
  type CompanyProfileVersion,
  type CustomerAgreementRecord,
  DEFAULT_CUSTOMER_AGREEMENT,
  type VersionedCompanyRules,
} from "#sdk/forms";
import { CrmRelationshipType } from "#sdk/gen/crm/v1/crm_pb";
import { companyRulesKey } from "../partners/company-blocks";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";

const FLEET = "org-rheinland";

/** What a fleet knows about its customers and partners, beyond their addresses. */
export function seedCompanyKnowledge({ store, now }: SeedWorld, driverIds: readonly string[]): void {
  const accounts = store.crmAccounts.list(FLEET);
  const customers = accounts.filter(({ roles }) => roles.includes(CrmRelationshipType.BUSINESS_CUSTOMER));
  // The last subcontractor in the list is the one to be blocked.
  const blocked = accounts.filter(({ roles }) => roles.includes(CrmRelationshipType.SUBCONTRACTOR)).at(-1);
  const [first, second] = customers;
  // All or nothing: without two business customers and one subcontractor, not even the company
  // profile is written.
  if (!first || !second || !blocked) return;
  const dateOf = (days: number) => dayAt(now, days, 9).toISOString();

  // Partners are named by both account id and display name, copied as they are now. The version
  // dates from the same day as the block, 19 days ago, and fewer than two driver ids simply make a
  // shorter list of preferred drivers.
  const rules: VersionedCompanyRules = {
    rules: {
      blockedDrivers: [],
      blockedCarriers: [
        {
          name: blocked.displayName,
          crmAccountId: blocked.id,
          reason: "Versicherungsnachweis fehlt",
          since: dateOf(-19).slice(0, 10),
        },
      ],
      preferredDrivers: [{ crmAccountId: first.id, customerName: first.displayName, driverIds: driverIds.slice(0, 2) }],
      loadingWindows: [
        {
          customerName: first.displayName,
          crmAccountId: first.id,
          site: "Tor 3",
          weekdays: ["mon", "tue", "wed", "thu", "fri"],
          from: "06:30",
          to: "11:00",
          note: null,
        },
        {
          customerName: second.displayName,
          crmAccountId: second.id,
          site: null,
          weekdays: ["tue", "thu"],
          from: "13:00",
          to: "17:00",
          note: "Anmeldung beim Pförtner",
        },
      ],
      defaultVehicleTypeId: null,
    },
    version: 3,
    updatedAt: dateOf(-19),
  };
  store.values.set(companyRulesKey(FLEET), rules);

  // The defaults come first, so the terms below replace them. Amounts are in cents: 18_900 is
  // 189.00 per tour.
  const agreement: CustomerAgreementRecord = {
    crmAccountId: first.id,
    customerName: first.displayName,
    agreement: {
      ...DEFAULT_CUSTOMER_AGREEMENT,
      prices: [
        { label: "Köln – Düsseldorf", unit: "per_tour", amountCents: 18_900, vehicleTypeId: "truck-7-5", note: null },
        { label: "Weiterer Stopp", unit: "per_stop", amountCents: 1_800, vehicleTypeId: null, note: null },
      ],
      palletExchange: "exchange",
      requiredDocuments: ["signed_delivery_note"],
      paymentTermDays: 30,
    },
    version: 1,
    updatedAt: dateOf(-60),
    updatedByName: "Sabine Kessler",
  };
  // The customer's id is part of the key, which leaves room for one agreement per customer.
  store.values.set(`customer-agreement/${FLEET}/${first.id}`, agreement);

  const profile = [
    "Wir fahren Stückgut und Teilladungen im Rheinland, werktags von 6 bis 18 Uhr.",
    "Küchen und Möbel immer zu zweit. Am Rheinauhafen darf nur einfahren, wer angemeldet ist.",
  ];
  // Newest first. Version 1 holds just the first paragraph, and version 2 adds the second after a
  // blank line.
  const versions: CompanyProfileVersion[] = [
    { version: 2, profile: profile.join("\n\n"), updatedAt: dateOf(-33), updatedByName: "Renate Fuchs" },
    { version: 1, profile: profile[0] ?? "", updatedAt: dateOf(-140), updatedByName: "Sabine Kessler" },
  ];
  // The whole history is one value, so a new version means writing the list again.
  store.values.set(`company-profile/${FLEET}`, versions);
}
