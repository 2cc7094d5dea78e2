/*
 * Starts a contract for a newly signed-up fleet and reduces the expected refusals to plain
 * results. It checks the path, then that prices are published, then sends the request; other
 * errors reach the caller.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { trackEvent } from "#app/runtime/analytics";
import { TmsProductScope } from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsBillingTerm } from "#sdk/gen/payments/v1/tms_price_list_pb";
import type { TmsSignupSelection } from "../rules/tms-signup";
import { fleetBilling, getTmsPriceList } from "./fleet-billing-client";

const PATHS = { disposition: TmsProductScope.DISPOSITION, proof_only: TmsProductScope.PROOF_ONLY };
const TERMS = { annual: TmsBillingTerm.ANNUAL, monthly: TmsBillingTerm.MONTHLY };

/** Begins a fleet's free start. The platform may not offer contracts, or the fleet may have one. */
export async function startTmsContractAfterSignup(
  organizationId: string,
  { path, term }: Pick<TmsSignupSelection, "path" | "term">,
): Promise<"started" | "exists" | "not_launched"> {
  if (!path) throw new Error("A TMS contract needs a path");
  // Outside the try, so a failure to load the prices is thrown and not taken for "not_launched".
  if (!(await getTmsPriceList())) return "not_launched";
  try {
    // An unset term is left out of the request altogether.
    await fleetBilling.startTmsContract({ organizationId, path: PATHS[path], ...(term && { term: TERMS[term] }) });
  } catch (error) {
    const { code } = ConnectError.from(error);
    if (code === Code.AlreadyExists) return "exists";
    if (code === Code.FailedPrecondition) return "not_launched";
    throw error;
  }
  // Reached only after a successful start, so "exists" and "not_launched" are not counted.
  trackEvent("tms_contract_started", { path, term });
  return "started";
}
