/*
 * Checks a driver or a directory partner against the rules that the caller's organization keeps in
 * the store. It returns nothing when neither is blocked, and otherwise throws a refusal that
 * carries the reason, so it has to run before the change it guards.
 */
import { Code } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import { toEffectiveCompanyRules, type VersionedCompanyRules } from "#sdk/forms";
import type { Caller } from "../auth/caller";
import { refusal } from "../rpc/refusal";
import type { Store } from "../store/store";

export const companyRulesKey = (organizationId: string) => `company-rules/${organizationId}`;

/** Refuses a driver whom the fleet has blocked, or a partner of its directory. */
export function assertNotBlocked(
  { values }: Store,
  { organizationId }: Caller,
  { driverId = "", crmAccountId = "" }: { driverId?: string; crmAccountId?: string },
): void {
  const held = values.get(companyRulesKey(organizationId)) as VersionedCompanyRules | undefined;
  const blocked = toEffectiveCompanyRules(held?.rules);
  const refuse = (why: RefusalReason, reason: string) =>
    refusal(Code.FailedPrecondition, why, "blocked by the fleet", {
      block_reason: reason,
    });
  // Compared with undefined, so a block with an empty reason still holds. If both are blocked, the
  // driver is the one reported.
  const [driver, carrier] = [blocked.driver(driverId), blocked.carrier(crmAccountId)];
  if (driver !== undefined) throw refuse("DRIVER_BLOCKED_BY_COMPANY_RULES", driver);
  if (carrier !== undefined) throw refuse("SUBCONTRACTOR_BLOCKED_BY_COMPANY_RULES", carrier);
}
