/*
 * Fetches a driver's payout account from the payment service and wraps the call as query options,
 * with driver and organization in the cache key.
 */
import { createClient } from "@connectrpc/connect";
import { queryOptions } from "@tanstack/react-query";
import { driverBillingStatusQueryKey } from "#app/onboarding/driver";
import { paymentsTransport, toWorkspaceContextError } from "#app/runtime";
import { type GetConnectAccountResponse, PayoutService } from "#sdk/gen/payments/v1/payout_pb";

const payouts = createClient(PayoutService, paymentsTransport);

/** A driver's account at the payment provider; without an id there is none yet. */
export async function getDriverConnectAccount(
  driverId: string,
  organizationId: string,
  signal?: AbortSignal,
): Promise<GetConnectAccountResponse> {
  // A blank organization fails here, before any request is sent.
  if (!organizationId.trim()) throw new Error("A payout Workspace is required");
  try {
    return await payouts.getConnectAccount({ driverId, organizationId }, signal ? { signal } : {});
  } catch (error) {
    // A workspace error is rethrown in its converted form, so the billing status provider can tell
    // it from an ordinary failure. Other errors pass on unchanged.
    throw toWorkspaceContextError(error) ?? error;
  }
}

export const driverConnectAccountQuery = (driverId: string, organizationId: string) =>
  queryOptions({
    queryKey: driverBillingStatusQueryKey(driverId, organizationId),
    // Handing on the signal lets a cancelled query abort its request.
    queryFn: ({ signal }) => getDriverConnectAccount(driverId, organizationId, signal),
    meta: { silent: true },
  });
