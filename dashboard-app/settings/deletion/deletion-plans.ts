/*
 * Describes with zod schemas what the server answers when asked what a deletion would do, once for
 * the whole account and once for the active organization, and infers the exported types from them.
 * Both plans share the organization fields, the hold codes and the blocker shape, so a change to
 * one of those constants alters both answers. An organization's plan then goes through
 * organizationDeletionMode, which picks one of four ways to end it.
 */
import { z } from "zod";

/**
 * A closed list: one code in an answer that is not named here makes the whole plan fail to parse.
 */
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

type ImpactAction = keyof typeof IMPACT_KEYS;

const BLOCKER_CODES = [
  "system_tenant_membership",
  "last_owner_shared_organization",
  "delete_workspace_first",
  "retention_hold",
  "manual_closure_required",
] as const;

const holdCodes = z.array(z.enum(HOLD_CODES));

const organization = {
  organizationId: z.string(),
  organizationName: z.string(),
  organizationSlug: z.string(),
  organizationType: z.string(),
  ownerCount: z.number(),
  roles: z.array(z.string()),
};

const blocker = z.object({
  code: z.enum(BLOCKER_CODES),
  holdCodes,
  organizationId: z.string(),
  organizationName: z.string(),
  organizationType: z.string(),
});

/** What stands in the way of a deletion. */
export type DeletionBlocker = z.infer<typeof blocker>;

/**
 * Object.keys is typed as string[], while z.enum needs a tuple with at least one entry, hence the
 * cast. A new key in IMPACT_KEYS is thereby accepted here too.
 */
export const accountDeletionPlan = z.object({
  blockers: z.array(blocker),
  canDelete: z.boolean(),
  deleteOrganizationIds: z.array(z.string()),
  organizations: z.array(
    z.object({
      ...organization,
      action: z.enum(Object.keys(IMPACT_KEYS) as [ImpactAction, ...ImpactAction[]]),
      holdCodes,
    }),
  ),
});

export type AccountDeletionPlan = z.infer<typeof accountDeletionPlan>;

export const organizationDeletionPlan = z.object({
  ...organization,
  blocker: blocker.nullable(),
  canDelete: z.boolean(),
  holdCodes,
  isOwner: z.boolean(),
});

export type OrganizationDeletionPlan = z.infer<typeof organizationDeletionPlan>;

export type OrganizationDeletionMode = "blocked" | "delete" | "close_retained" | "request_manual_closure";

/** How an organization can end: at once, with data that has to be kept, by the platform's hand, or not yet. */
export function organizationDeletionMode(plan: OrganizationDeletionPlan | null | undefined): OrganizationDeletionMode {
  // Ownership comes first, so a plan with canDelete true still yields "blocked" for someone who is
  // no owner.
  if (!plan?.isOwner) return "blocked";
  if (plan.canDelete) return "delete";
  // Reached with canDelete false. A "retention_hold" gives "close_retained", whereas
  // "last_owner_shared_organization" falls through to "blocked".
  if (plan.blocker?.code === "retention_hold") return "close_retained";
  if (plan.blocker?.code === "manual_closure_required") return "request_manual_closure";
  return "blocked";
}
