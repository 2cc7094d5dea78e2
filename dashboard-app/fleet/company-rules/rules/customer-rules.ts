/*
 * Gathers agreements, preferred drivers and loading windows, which are stored apart, into one
 * group for each customer, and puts the agreement of such a group into a few message keys.
 * `groupCustomerRules` creates a group at the first mention of a customer, so one who appears in a
 * single source is listed too. `summarizeCustomerAgreement` then looks at the group's agreement
 * only.
 */
import { type CustomerChoice, customerKey } from "#app/fleet/partners";
import type { CompanyRules, CustomerAgreementRecord, LoadingWindowRule, PreferredDriversRule } from "#sdk/forms";

/** Everything that a fleet has agreed with one customer. */
export type CustomerGroup = CustomerChoice & {
  /**
   * Null for a customer who is known only from the preferred drivers or the windows.
   */
  agreement: CustomerAgreementRecord | null;
  preferred: PreferredDriversRule | null;
  windows: LoadingWindowRule[];
};

export function groupCustomerRules(
  records: readonly CustomerAgreementRecord[],
  { preferredDrivers, loadingWindows }: Pick<CompanyRules, "preferredDrivers" | "loadingWindows">,
): CustomerGroup[] {
  const groups = new Map<string, CustomerGroup>();
  const groupOf = (crmAccountId: string | null, name: string): CustomerGroup => {
    const key = customerKey({ crmAccountId, name });
    // The first source that mentions a customer sets the name and account shown. Agreements are
    // read first, so their spelling wins over that of the rules.
    const group = groups.get(key) ?? { crmAccountId, name, agreement: null, preferred: null, windows: [] };
    groups.set(key, group);
    return group;
  };
  for (const record of records) groupOf(record.crmAccountId, record.customerName).agreement = record;
  for (const rule of preferredDrivers) groupOf(rule.crmAccountId, rule.customerName).preferred = rule;
  // Windows add up, whereas a second agreement or preferred rule under the same key would replace
  // the first.
  for (const window of loadingWindows) groupOf(window.crmAccountId, window.customerName).windows.push(window);
  return [...groups.values()].sort((one, other) => one.name.localeCompare(other.name, "de"));
}

export type AgreementSummary =
  | { key: "summary.prices" | "summary.paymentTerm"; count: number }
  | { key: "summary.diesel" | "terms.pallets" | "pallets.pallet_slip" };

/** What the agreement with a customer holds, in a few words. */
export function summarizeCustomerAgreement({ agreement: record }: CustomerGroup): AgreementSummary[] {
  if (!record) return [];
  const { prices, dieselClause, palletExchange, paymentTermDays } = record.agreement;
  const lines: AgreementSummary[] = [];
  if (prices.length > 0) lines.push({ key: "summary.prices", count: prices.length });
  if (dieselClause) lines.push({ key: "summary.diesel" });
  if (palletExchange === "exchange") lines.push({ key: "terms.pallets" });
  if (palletExchange === "pallet_slip") lines.push({ key: "pallets.pallet_slip" });
  // Compared with null because 0 days is a term as well and would be lost in a check for truth.
  if (paymentTermDays !== null) lines.push({ key: "summary.paymentTerm", count: paymentTermDays });
  return lines;
}
