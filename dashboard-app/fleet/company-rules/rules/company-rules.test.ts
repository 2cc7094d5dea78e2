/*
 * Checks the pure functions behind the company rules: changes laid over a record that may have
 * moved on, the reading and checking of forms, and the grouping by customer. The changes are built
 * first and then applied to `rules` or a variant of it, just as saving applies them to the latest
 * record. Most cases are tables whose rows hold only what differs from a shared starting value.
 */
import { expect, it } from "vitest";
import { type CompanyRules, type CustomerAgreementRecord, DEFAULT_CUSTOMER_AGREEMENT } from "#sdk/forms";
import { dieselForm, readDieselForm, termsForm, termsProblem, toAgreementTerms } from "./agreement-forms";
import { changePrice, changeTerms } from "./change-agreement";
import { changeBlock, changeLoadingWindow, changePreferredDrivers } from "./change-company-rules";
import { groupCustomerRules, summarizeCustomerAgreement } from "./customer-rules";
import { loadingWindowProblem, toLoadingWindow } from "./loading-window-form";

/**
 * Has no account, so the customer is known by name alone. Several cases below spread this window
 * and alter one time.
 */
const morning = {
  customerName: "Bau Nord",
  crmAccountId: null,
  site: null,
  weekdays: ["mon" as const],
  from: "08:00",
  to: "10:00",
  note: null,
};
const rules: CompanyRules = {
  blockedDrivers: [{ driverId: "d1", reason: "Licence", since: "2026-01-02" }],
  blockedCarriers: [],
  preferredDrivers: [{ crmAccountId: "c1", customerName: "Zeller", driverIds: ["d2"] }],
  loadingWindows: [morning],
  defaultVehicleTypeId: "van",
};
const block = { kind: "driver", driverId: "d1", reason: "Licence", since: "2026-01-02" } as const;
const preferred = { crmAccountId: "c1", customerName: "Zeller", driverIds: ["d3"] };

// `to` names only the lists that change; the rest is expected to equal `rules`. In the window case
// the editor saw a start of 07:00 while 08:00 is stored. Customer, site and weekdays still match,
// so the new end of 12:00 is laid over the stored window and its start of 08:00 survives.
it.each([
  {
    name: "a new block without a date",
    change: changeBlock(null, { kind: "driver", driverId: "d9", reason: "Late" }),
    to: { blockedDrivers: [...rules.blockedDrivers, { driverId: "d9", reason: "Late" }] },
  },
  {
    name: "a new reason",
    change: changeBlock(block, { ...block, reason: "Other" }),
    to: { blockedDrivers: [{ driverId: "d1", reason: "Other", since: "2026-01-02" }] },
  },
  { name: "a lifted block", change: changeBlock(block, null), to: { blockedDrivers: [] } },
  {
    name: "other drivers",
    change: changePreferredDrivers(rules.preferredDrivers[0] ?? null, preferred),
    to: { preferredDrivers: [preferred] },
  },
  {
    name: "a new end of a window that somebody else begins later",
    change: changeLoadingWindow({ ...morning, from: "07:00" }, { ...morning, from: "07:00", to: "12:00" }),
    to: { loadingWindows: [{ ...morning, to: "12:00" }] },
  },
  { name: "a removed window", change: changeLoadingWindow(morning, null), to: { loadingWindows: [] } },
])("stores $name and leaves the rest", ({ change, to }) => {
  expect(change(rules)).toEqual({ ...rules, ...to });
});

it("does not touch another entry when its own is gone", () => {
  // The stored window ends at 11:00 instead of 10:00. A removal needs an exact match and does not
  // fall back on customer, site and days, so a window that somebody has rewritten is not deleted
  // unseen.
  const others = { ...rules, blockedDrivers: [], loadingWindows: [{ ...morning, to: "11:00" }] };
  expect(changeBlock(block, { ...block, reason: "Other" })(others)).toBeNull();
  expect(changeLoadingWindow(morning, null)(others)).toBeNull();
});

it("lays what was typed over a colleague's terms and prices, and touches no other price", () => {
  const price = { label: "Tour", unit: "per_tour" as const, amountCents: 100, vehicleTypeId: null, note: null };
  const found = { ...DEFAULT_CUSTOMER_AGREEMENT, prices: [price], note: "Old" };
  // Stands for a colleague's work since `found` was read: a note on the price and a payment term
  // of 14 days.
  const now = { ...found, prices: [{ ...price, note: "Net" }], paymentTermDays: 14 };
  const typed = { ...price, amountCents: 120 };
  // The payment term was null when found and is null in the change, so it counts as untouched and
  // the colleague's 14 stays. Only the note differs from `found` and is written.
  expect(changeTerms(found, { note: "New", paymentTermDays: null })(now)).toEqual({ ...now, note: "New" });
  expect(changePrice(price, typed)(now)?.prices).toEqual([{ ...typed, note: "Net" }]);
  // A price is known by label, unit and vehicle type. With the label "Stop" neither the exact nor
  // the looser match finds it, and the answer is null.
  expect(changePrice(price, typed)({ ...now, prices: [{ ...price, label: "Stop" }] })).toBeNull();
});

// "9:00" lacks its leading zero and is therefore no time at all, which makes the window
// incomplete. The order is judged only once both times are well formed.
it.each([
  { typed: {}, problem: null },
  { typed: { from: "17:00", to: "09:00" }, problem: "endBeforeStart" },
  { typed: { from: "9:00" }, problem: "incomplete" },
  { typed: { weekdays: [] }, problem: "incomplete" },
])("finds $problem wrong with a window of $typed", ({ typed, problem }) => {
  const customer = { crmAccountId: null, name: " Bau Nord " };
  const form = {
    customer,
    site: " ",
    weekdays: ["sun" as const, "mon" as const],
    from: "08:00",
    to: "10:00",
    note: "",
  };
  expect(loadingWindowProblem({ ...form, ...typed })).toBe(problem);
  // Converts the unaltered form in each row, so this result does not depend on `typed`. The name
  // is trimmed, the blank site becomes null and Sunday moves behind Monday.
  expect(toLoadingWindow(form)).toEqual({ ...morning, weekdays: ["mon", "sun"] });
});

it("groups what is agreed by customer, in German order", () => {
  const record = (crmAccountId: string, customerName: string): CustomerAgreementRecord => ({
    crmAccountId,
    customerName,
    agreement: { ...DEFAULT_CUSTOMER_AGREEMENT, palletExchange: "pallet_slip", paymentTermDays: 0 },
    version: 1,
    updatedAt: null,
    updatedByName: null,
  });
  // "Bau Nord" has no agreement and gets its group from the loading window alone, while Zeller's
  // record and preferred drivers meet in one group through the account "c1".
  const groups = groupCustomerRules([record("c1", "Zeller"), record("c2", "Ärztehaus")], rules);
  // German order puts "Ä" beside "A". A plain comparison of characters would put it after "Z".
  expect(groups.map(({ name }) => name)).toEqual(["Ärztehaus", "Bau Nord", "Zeller"]);
  expect(groups[2]).toMatchObject({ crmAccountId: "c1", preferred: { driverIds: ["d2"] }, windows: [] });
  // The payment term of 0 days is expected in the summary: only null means that none is agreed.
  expect(groups.map((group) => summarizeCustomerAgreement(group).map(({ key }) => key))).toEqual([
    ["pallets.pallet_slip", "summary.paymentTerm"],
    [],
    ["pallets.pallet_slip", "summary.paymentTerm"],
  ]);
});

// Rows give either `clause` or `wrong`, which the rest parameter collects as the whole expected
// answer. In the third row a month is typed although the value is chosen, so the month is ignored
// and the missing field is reported as `baseValue`.
it.each([
  {
    typed: { baseMonth: "2026-01", dieselSharePercent: "25,5" },
    clause: { basis: "index", baseMonth: "2026-01", dieselSharePercent: 25.5 },
  },
  {
    typed: { base: "value", baseValue: "€ 162,50", dieselSharePercent: "20" },
    clause: { basis: "index", baseValue: 162.5, dieselSharePercent: 20 },
  },
  { typed: { base: "value", baseMonth: "2026-01", dieselSharePercent: "20" }, wrong: ["baseValue"] },
  { typed: { baseMonth: "2026-13", dieselSharePercent: "x" }, wrong: ["baseMonth", "dieselSharePercent"] },
])("reads the diesel clause $typed", ({ typed, ...read }) => {
  expect(readDieselForm({ ...dieselForm(null), ...(typed as object) })).toEqual(read);
});

// The longest term is 180 days, so 181 is the first to fail. Dates that start and end on the same
// day pass.
it.each([
  { typed: { paymentTerm: "181" }, problem: "invalidPayment" },
  { typed: { paymentTerm: "30.5" }, problem: "invalidPayment" },
  { typed: { validFrom: "2026-02-01", validUntil: "2026-01-01" }, problem: "invalidDates" },
  { typed: { validFrom: "2026-02-01", validUntil: "2026-02-01", paymentTerm: "" }, problem: null },
])("finds $problem wrong with the terms $typed", ({ typed, problem }) => {
  expect(termsProblem({ ...termsForm(DEFAULT_CUSTOMER_AGREEMENT), ...typed })).toBe(problem);
});

it("stores papers in their order, whatever was ticked first", () => {
  const form = {
    ...termsForm(DEFAULT_CUSTOMER_AGREEMENT),
    requiredDocuments: ["weighing_slip" as const, "cmr" as const],
  };
  expect(toAgreementTerms(form)).toMatchObject({ requiredDocuments: ["cmr", "weighing_slip"], paymentTermDays: null });
});
