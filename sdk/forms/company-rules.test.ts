/*
 * Tests the rules schemas and the lookup built from them. One valid set of rules serves as the
 * base, and each case swaps out one of its lists, so that a refusal can come only from the change.
 * Further tests cover the limit on entries, the date that only a change may leave out, and the
 * reasons given for a block.
 */
import { expect, it } from "vitest";
import { companyRulesSchema, companyRulesWriteSchema, toEffectiveCompanyRules } from "./company-rules";

const driver = (driverId: string) => ({ driverId, reason: "Late twice", since: "2026-03-01" });
const carrier = { name: "Nordfracht", crmAccountId: "c1", reason: "Unpaid damage", since: "2026-03-01" };
/**
 * Prefers driver d1, whom the base rules below also block: the schema does not compare the two
 * lists, so this is valid.
 */
const preferred = { crmAccountId: "c2", customerName: "Bäckerei Ott", driverIds: ["d1", "d2"] };
const window = {
  customerName: "Bäckerei Ott",
  crmAccountId: null,
  site: null,
  weekdays: ["mon", "fri"],
  from: "06:00",
  to: "08:30",
  note: null,
};
/**
 * The same loading window stands here twice on purpose: unlike blocks and preferred drivers,
 * windows may repeat.
 */
const rules = {
  blockedDrivers: [driver("d1")],
  blockedCarriers: [carrier],
  preferredDrivers: [preferred],
  loadingWindows: [window, window],
  defaultVehicleTypeId: null,
};

// The blocked driver " d1 " counts as a repeat of "d1", because ids are compared after their
// fields have been parsed, not as they were typed.
it.each([
  { name: "complete rules", change: {} },
  {
    name: "a driver twice",
    change: { blockedDrivers: [driver("d1"), driver(" d1 ")] },
    says: "A driver is blocked twice",
    at: "blockedDrivers",
  },
  {
    name: "a subcontractor twice",
    change: { blockedCarriers: [carrier, carrier] },
    says: "A subcontractor is blocked twice",
    at: "blockedCarriers",
  },
  {
    name: "two rules for a customer",
    change: { preferredDrivers: [preferred, preferred] },
    says: "A customer has two preferred-driver rules",
    at: "preferredDrivers",
  },
  {
    name: "a preferred driver twice",
    change: { preferredDrivers: [{ ...preferred, driverIds: ["d1", "d1"] }] },
    says: "A preferred driver is listed twice",
    at: "preferredDrivers.0.driverIds",
  },
  {
    name: "a window without length",
    change: { loadingWindows: [{ ...window, from: "08:30" }] },
    says: "from must be before to",
    at: "loadingWindows.0.to",
  },
  {
    name: "a weekday twice",
    change: { loadingWindows: [{ ...window, weekdays: ["mon", "mon"] }] },
    says: "A weekday is listed twice",
    at: "loadingWindows.0.weekdays",
  },
  {
    name: "a time with one digit",
    change: { loadingWindows: [{ ...window, from: "6:00" }] },
    says: "Use HH:mm",
    at: "loadingWindows.0.from",
  },
  {
    name: "midnight as the end",
    change: { loadingWindows: [{ ...window, to: "24:00" }] },
    says: "Use HH:mm",
    at: "loadingWindows.0.to",
  },
])("$name: $says", ({ change, says, at }) => {
  // Compares the whole list of issues, so a case fails as well if a second complaint turns up
  // beside the expected one. A case without "says" must give no issue at all.
  const issues = companyRulesSchema.safeParse({ ...rules, ...change }).error?.issues ?? [];
  expect(issues.map((issue) => [issue.path.join("."), issue.message])).toEqual(says ? [[at, says]] : []);
});

// Of the 51 drivers made here, slice(1) leaves exactly 50, the most that is allowed. An empty
// vehicle type is refused too; no default is written as null.
it("holds 50 entries of a kind and nothing unknown", () => {
  const drivers = Array.from({ length: 51 }, (_, index) => driver(`d${index}`));
  expect(companyRulesSchema.safeParse({ ...rules, blockedDrivers: drivers.slice(1) }).success).toBe(true);
  expect(companyRulesSchema.safeParse({ ...rules, blockedDrivers: drivers }).success).toBe(false);
  expect(companyRulesSchema.safeParse({ ...rules, defaultVehicleTypeId: "" }).success).toBe(false);
  expect(companyRulesSchema.safeParse({ ...rules, notes: [] }).success).toBe(false);
});

// The same block without "since" passes as a change but not as kept rules, where the date is
// required.
it("takes a new block without its date only in a change", () => {
  const added = { ...rules, blockedDrivers: [{ driverId: "d9", reason: "Left the fleet" }] };
  expect(companyRulesWriteSchema.safeParse({ rules: added, expectedVersion: 3 }).success).toBe(true);
  expect(companyRulesSchema.safeParse(added).success).toBe(false);
});

// Somebody who is not blocked gives undefined rather than an empty reason, and so does everybody
// when there are no rules at all.
it("tells why somebody is blocked", () => {
  const effective = toEffectiveCompanyRules(companyRulesSchema.parse(rules));
  expect([effective.driver("d1"), effective.driver("d2"), effective.carrier("c1")]).toEqual([
    "Late twice",
    undefined,
    "Unpaid damage",
  ]);
  expect(toEffectiveCompanyRules(undefined).driver("d1")).toBeUndefined();
});
