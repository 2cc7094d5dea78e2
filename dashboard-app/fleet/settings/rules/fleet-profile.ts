/*
 * Reads a fleet's profile out of its organization's metadata and answers small questions about it.
 * The metadata may be an object or JSON text, and a profile that doesn't fit the schema reads as
 * null, except that fields wrapped in `lenient` drop out alone. The usage helpers accept a missing
 * mode and then count both the marketplace and the fleet's own operations in.
 */
import * as z from "zod/mini";
import { parseJsonObject } from "#app/runtime";
import { normalizeRoleList } from "#auth-config";

const usageMode = z.enum(["trovela_platform", "trovela_os", "both"]);
export type FleetUsageMode = z.output<typeof usageMode>;

/**
 * Text passes unchanged and isn't checked for being a date. A date object becomes ISO text, and an
 * invalid one fails at `z.date()` before `toISOString` could throw.
 */
const timestamp = z.union([
  z.string(),
  z.pipe(
    z.date(),
    z.transform((date) => date.toISOString()),
  ),
]);

/** A damaged value reads as none; the rest of the profile stays. */
const lenient = <Schema extends z.ZodMiniType>(schema: Schema) => z.catch(z.optional(schema), undefined);

/**
 * A missing version is filled in as 1, while a version of 2 makes the whole profile null.
 */
const fleetProfileSchema = z.object({
  version: z._default(z.literal(1), 1),
  setupStatus: z.optional(z.enum(["pending_owner_setup", "complete"])),
  size: z.optional(z.enum(["solo", "2-5", "6-15", "16-50", "50plus"])),
  ownerDrives: z.optional(z.boolean()),
  vehicleTypes: z.optional(z.array(z.string().check(z.minLength(1)))),
  usageMode: z.optional(usageMode),
  signupUsageMode: z.optional(usageMode),
  signupTmsSelection: lenient(
    z.object({
      path: z.enum(["disposition", "proof_only"]),
      term: z.nullable(z.enum(["annual", "monthly"])),
      moduleIds: z.array(z.string().check(z.regex(/^[a-z][a-z0-9_]{0,63}$/))).check(z.maxLength(16)),
    }),
  ),
  setupProgress: lenient(z.record(z.string(), z.enum(["done", "skipped"]))),
  nextSteps: lenient(z.record(z.string(), z.enum(["done", "dismissed"]))),
  usageModeUpdatedAt: z.optional(timestamp),
  setupCompletedAt: z.optional(timestamp),
  goal: z.optional(z.enum(["dispatch_own_drivers", "marketplace_orders", "booking_pages", "digital_pod"])),
  tooling: z.optional(z.enum(["none", "phone_paper", "spreadsheets", "other_software"])),
  invoicing: z.optional(z.enum(["enabled", "disabled"])),
  updatedAt: z.optional(timestamp),
});

/** How a fleet says that it works. It lies in the organization's metadata. */
export type FleetProfile = z.output<typeof fleetProfileSchema>;

export const parseFleetProfile = (metadata: unknown): FleetProfile | null =>
  fleetProfileSchema.safeParse(parseJsonObject(metadata).fleetProfile).data ?? null;

export const defaultFleetGoal = (mode: FleetUsageMode | undefined) =>
  mode === "trovela_platform" ? "marketplace_orders" : "dispatch_own_drivers";

export const usageIncludesMarketplace = (mode: FleetUsageMode | undefined): boolean => mode !== "trovela_os";
export const usageIncludesOwnOperations = (mode: FleetUsageMode | undefined): boolean => mode !== "trovela_platform";

export const isFleetInvoicingEnabled = (profile: FleetProfile | null): boolean => profile?.invoicing === "enabled";

/**
 * Keeps the other fields of the profile, so the result can be stored in its place. A null profile
 * spreads to nothing and yields one with just these three fields.
 */
export const fleetProfileWithInvoicing = (
  profile: FleetProfile | null,
  isOn: boolean,
  updatedAt: string,
): FleetProfile => ({ ...profile, version: 1, invoicing: isOn ? "enabled" : "disabled", updatedAt });

export const hasOwnerRole = (role: string | readonly string[] | null | undefined): boolean =>
  normalizeRoleList(role).some((entry) => entry.toLowerCase() === "owner");
