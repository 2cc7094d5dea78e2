/*
 * Checks a fleet's rules for dispatch in two forms, as they are kept and as a change is sent, and
 * turns the kept ones into a lookup of blocks. Both forms share the preferred drivers, the loading
 * windows and the default vehicle type, and go through the same search for repeated entries. They
 * differ only in the blocks, whose date may be left out in a change. Unknown fields are refused
 * throughout.
 */
import { z } from "zod";
import { clockTimeField, dateField, hasDuplicates, idField, labelField, textField, versionField } from "./fields";

/**
 * Applies to each list by itself, so a fleet may have 50 blocked drivers and 50 blocked
 * subcontractors besides.
 */
const MAX_RULES = 50;

export const WEEKDAYS = ["mon", "tue", "wed", "thu", "fri", "sat", "sun"] as const;

const blockedDriver = z.strictObject({ driverId: idField, reason: labelField, since: dateField });

const blockedCarrier = z.strictObject({
  name: labelField,
  crmAccountId: idField,
  reason: labelField,
  since: dateField,
});

/**
 * Names at least one and at most ten drivers; to drop a customer's preference, leave out the whole
 * rule instead of sending an empty list.
 */
const preferredDrivers = z
  .strictObject({
    crmAccountId: idField,
    customerName: labelField,
    driverIds: z.array(idField).min(1).max(10),
  })
  .refine((rule) => !hasDuplicates(rule.driverIds), {
    path: ["driverIds"],
    error: "A preferred driver is listed twice",
  });

/**
 * The times are compared as text, which works because HH:mm has a fixed width: "06:00" sorts
 * before "08:30". A window therefore lies within one day; 22:00 to 02:00 is refused and has to be
 * entered as two windows, neither of which may end at 24:00.
 */
const loadingWindow = z
  .strictObject({
    customerName: labelField,
    // A customer may be named freely, without an entry in the directory.
    crmAccountId: idField.nullable(),
    site: labelField.nullable(),
    weekdays: z.array(z.enum(WEEKDAYS)).min(1).max(7),
    from: clockTimeField,
    to: clockTimeField,
    note: labelField.nullable(),
  })
  .refine((window) => window.from < window.to, { path: ["to"], error: "from must be before to" })
  .refine((window) => !hasDuplicates(window.weekdays), { path: ["weekdays"], error: "A weekday is listed twice" });

/**
 * Spread into both forms of the rules, so that what is saved here can also be read back under the
 * same limits.
 */
const otherRules = {
  preferredDrivers: z.array(preferredDrivers).max(MAX_RULES),
  loadingWindows: z.array(loadingWindow).max(MAX_RULES),
  defaultVehicleTypeId: textField(100).nullable(),
};

/**
 * The least that the search for repeats needs to know. It leaves out "since", so blocks with and
 * without a date both fit.
 */
type RuledIds = {
  blockedDrivers: { driverId: string }[];
  blockedCarriers: { crmAccountId: string }[];
  preferredDrivers: { crmAccountId: string }[];
};

/**
 * Adds the checks that look across a whole list, and returns the schema with its own type, so the
 * inferred types stay exact. Each issue is filed under the list, not under the entry that repeats.
 * Loading windows are left alone, as a customer may well have several.
 */
function refuseDoubleRules<Schema extends z.ZodType<RuledIds>>(schema: Schema): Schema {
  return schema
    .refine((rules) => !hasDuplicates(rules.blockedDrivers.map((rule) => rule.driverId)), {
      path: ["blockedDrivers"],
      error: "A driver is blocked twice",
    })
    .refine((rules) => !hasDuplicates(rules.blockedCarriers.map((rule) => rule.crmAccountId)), {
      path: ["blockedCarriers"],
      error: "A subcontractor is blocked twice",
    })
    .refine((rules) => !hasDuplicates(rules.preferredDrivers.map((rule) => rule.crmAccountId)), {
      path: ["preferredDrivers"],
      error: "A customer has two preferred-driver rules",
    });
}

/** A fleet's standing instructions for dispatch: whom not to send, whom a customer prefers, when it loads. */
export const companyRulesSchema = refuseDoubleRules(
  z.strictObject({
    blockedDrivers: z.array(blockedDriver).max(MAX_RULES),
    blockedCarriers: z.array(blockedCarrier).max(MAX_RULES),
    ...otherRules,
  }),
);

/** The rules as the platform keeps them. */
export const versionedCompanyRulesSchema = z.strictObject({
  rules: companyRulesSchema,
  version: versionField,
  updatedAt: z.string().nullable(),
});

/** A change of the rules. New blocks come without a date: the platform stamps them. */
export const companyRulesWriteSchema = z.strictObject({
  rules: refuseDoubleRules(
    z.strictObject({
      blockedDrivers: z.array(blockedDriver.partial({ since: true })).max(MAX_RULES),
      blockedCarriers: z.array(blockedCarrier.partial({ since: true })).max(MAX_RULES),
      ...otherRules,
    }),
  ),
  expectedVersion: versionField,
});

export type CompanyRules = z.infer<typeof companyRulesSchema>;
export type VersionedCompanyRules = z.infer<typeof versionedCompanyRulesSchema>;
export type CompanyRulesWrite = z.infer<typeof companyRulesWriteSchema>;
export type PreferredDriversRule = CompanyRules["preferredDrivers"][number];
export type LoadingWindowRule = CompanyRules["loadingWindows"][number];

/** Tells why a driver or a subcontractor is blocked; nothing for everybody else. */
export type EffectiveCompanyRules = {
  driver: (driverId: string) => string | undefined;
  /**
   * Asks by the id in the directory; the subcontractor's name plays no part.
   */
  carrier: (crmAccountId: string) => string | undefined;
};

/** The blocks of a fleet, ready to be asked. Without rules nobody is blocked. */
export function toEffectiveCompanyRules(rules?: CompanyRules | null): EffectiveCompanyRules {
  // Without rules the Map gets undefined and is simply empty. With parsed rules each id occurs
  // once; in unparsed ones that repeat an id, the last reason would win.
  const drivers = new Map(rules?.blockedDrivers.map((rule) => [rule.driverId, rule.reason]));
  const carriers = new Map(rules?.blockedCarriers.map((rule) => [rule.crmAccountId, rule.reason]));
  return { driver: (id) => drivers.get(id), carrier: (id) => carriers.get(id) };
}
