import { errorReasons } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";

export type CompanyRulesBlock = { kind: "driver" | "subcontractor"; reason: string | null };

const blockKinds = new Map<string, CompanyRulesBlock["kind"]>([
  ["DRIVER_BLOCKED_BY_COMPANY_RULES", "driver"],
  ["SUBCONTRACTOR_BLOCKED_BY_COMPANY_RULES", "subcontractor"],
] satisfies [RefusalReason, CompanyRulesBlock["kind"]][]);

/** Whom the fleet's own rules keep from driving, when that is why an assignment failed. */
export function companyRulesBlockFromError(error: unknown): CompanyRulesBlock | null {
  for (const { reason, metadata } of errorReasons(error)) {
    const kind = blockKinds.get(reason);
    if (kind) return { kind, reason: metadata.block_reason?.trim() || null };
  }
  return null;
}
