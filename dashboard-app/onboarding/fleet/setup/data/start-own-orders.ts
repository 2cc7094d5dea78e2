/*
 * Starts a contract through the billing service, after translating the path and term of a signup
 * selection into the generated enum values.
 */
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { paymentsTransport } from "#app/runtime";
import { FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { TmsProductScope } from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsBillingTerm } from "#sdk/gen/payments/v1/tms_price_list_pb";
import type { TmsSignupSelection } from "../rules/tms-return-link";

const billing = createClient(FleetBillingService, paymentsTransport);

const SCOPES = { disposition: TmsProductScope.DISPOSITION, proof_only: TmsProductScope.PROOF_ONLY };
const TERMS = { annual: TmsBillingTerm.ANNUAL, monthly: TmsBillingTerm.MONTHLY };

/** Begins the fleet's contract for its own orders. One that exists stays; without a price list there is none yet. */
export async function startOwnOrders(organizationId: string, { path, term }: TmsSignupSelection): Promise<void> {
  // A selection without a path asks for no contract, so nothing is sent.
  if (!path) return;
  try {
    await billing.startTmsContract({ organizationId, path: SCOPES[path], term: term && TERMS[term] });
  } catch (error) {
    // These two codes end quietly, which lets the call be repeated once a contract exists. Other
    // codes, and errors that are not from Connect, reach the caller.
    const isExpected =
      error instanceof ConnectError && [Code.AlreadyExists, Code.FailedPrecondition].includes(error.code);
    if (!isExpected) throw error;
  }
}
