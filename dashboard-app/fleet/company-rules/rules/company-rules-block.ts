import { ConnectError } from "@connectrpc/connect";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";

export type CompanyRulesBlock = { kind: "driver" | "subcontractor"; reason: string | null };

const blockKinds = new Map<string, CompanyRulesBlock["kind"]>([
  ["DRIVER_BLOCKED_BY_COMPANY_RULES", "driver"],
  ["SUBCONTRACTOR_BLOCKED_BY_COMPANY_RULES", "subcontractor"],
]);

/** Whom the fleet's own rules keep from driving, when that is why an assignment failed. */
export function companyRulesBlockFromError(error: unknown): CompanyRulesBlock | null {
  if (!error) return null;
  for (const { reason, metadata } of ConnectError.from(error).findDetails(ErrorInfoSchema)) {
    const kind = blockKinds.get(reason);
    if (kind) return { kind, reason: metadata.block_reason?.trim() || null };
  }
  return null;
}
