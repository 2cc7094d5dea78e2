import { refusedFor } from "#app/runtime";

export type CompanyRulesBlock = { kind: "driver" | "subcontractor"; reason: string | null };

/** Whom the fleet's own rules keep from driving, when that is why an assignment failed. */
export function companyRulesBlockFromError(error: unknown): CompanyRulesBlock | null {
  const refusal = refusedFor(error, "DRIVER_BLOCKED_BY_COMPANY_RULES", "SUBCONTRACTOR_BLOCKED_BY_COMPANY_RULES");
  if (!refusal) return null;
  const kind = refusal.reason === "DRIVER_BLOCKED_BY_COMPANY_RULES" ? "driver" : "subcontractor";
  return { kind, reason: refusal.metadata.block_reason?.trim() || null };
}
