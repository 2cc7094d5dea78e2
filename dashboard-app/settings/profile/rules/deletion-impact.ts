/*
 * Describes the plan for deleting an account as a zod schema, with its type inferred from it. The
 * plan says whether the account can go, what blocks it and what happens to each organization. The
 * lists of codes feed both the schema and the types, so they cannot drift apart.
 */
import { z } from "zod";

export const HOLD_CODES = [
  "workspace_operational_data",
  "stripe_customer",
  "connect_account",
  "fleet_billing_profile",
  "payment_intent",
  "ledger_account",
  "driver_onboarding_session",
  "driver_onboarding_document",
  "order_history",
  "order_rating",
  "driver_fleet_engagement",
  "driver_fleet_join_request",
] as const;

/** What deleting an account does to a workspace, and the text that says so. */
export const IMPACT_KEYS = {
  remove_membership: "removeMembership",
  delete_personal_workspace: "deletePersonalWorkspace",
  delete_workspace: "deleteWorkspace",
  retain_workspace: "retainWorkspace",
  blocked_last_owner: "blockedLastOwner",
  blocked_delete_workspace_first: "blockedDeleteWorkspaceFirst",
  blocked_retention_hold: "blockedRetentionHold",
  blocked_manual_closure: "blockedManualClosure",
  blocked_system_tenant: "blockedSystemTenant",
} as const;

/**
 * Comes from the keys above, so a new entry there widens this type and the actions that the schema
 * accepts.
 */
type ImpactAction = keyof typeof IMPACT_KEYS;

/**
 * Shared by blockers and organizations. An empty list passes; a single unlisted code fails the
 * parse of the whole plan.
 */
const holdCodes = z.array(z.enum(HOLD_CODES));
const blockerCodes = [
  "system_tenant_membership",
  "last_owner_shared_organization",
  "delete_workspace_first",
  "retention_hold",
  "manual_closure_required",
] as const;

/**
 * Checks shapes only. It does not compare canDelete with blockers, or the ids to delete with the
 * organizations.
 */
export const accountDeletionPlan = z.object({
  blockers: z.array(
    z.object({
      code: z.enum(blockerCodes),
      holdCodes,
      organizationId: z.string(),
      organizationName: z.string(),
      organizationType: z.string(),
    }),
  ),
  canDelete: z.boolean(),
  deleteOrganizationIds: z.array(z.string()),
  organizations: z.array(
    z.object({
      action: z.enum(Object.keys(IMPACT_KEYS) as [ImpactAction, ...ImpactAction[]]),
      holdCodes,
      organizationId: z.string(),
      organizationName: z.string(),
      organizationSlug: z.string(),
      organizationType: z.string(),
      ownerCount: z.number(),
      roles: z.array(z.string()),
    }),
  ),
});

export type AccountDeletionPlan = z.infer<typeof accountDeletionPlan>;
