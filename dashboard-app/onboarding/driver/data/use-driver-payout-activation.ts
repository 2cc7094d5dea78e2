/*
 * Combines the payout setup, the connected account and the tax profile case into one activation
 * through driverPayoutActivation. The account depends on the setup: it is queried by itself only
 * when the setup's channel is "stripe_connect". Rendering describes the cached answers, while
 * refetch describes the answers it has just received, so its caller need not wait for another
 * render.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { taxProfileCaseQueryOptions } from "#app/billing/tax";
import { hasFailedToLoad, paymentsTransport } from "#app/runtime";
import { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import { driverPayoutActivation } from "../rules/driver-payout-activation";
import { driverBillingStatusQueryKey } from "../rules/driver-workspace-query-keys";
import { driverOnboardingClient } from "./driver-onboarding-client";

const FRESH_MS = 10_000;
const payouts = createClient(PayoutService, paymentsTransport);

type PayoutActivationInput = {
  driverId: string | undefined;
  organizationId: string | null;
  enabled: boolean;
  applicationApproved: boolean;
};

/** Where an independent driver stands with bank and taxes. */
export function useDriverPayoutActivation(input: PayoutActivationInput) {
  const { driverId = "", applicationApproved } = input;
  const organizationId = input.organizationId ?? "";
  // Missing ids become empty strings above, and with either of them empty none of the three
  // queries starts by itself.
  const enabled = input.enabled && driverId !== "" && organizationId !== "";
  const setup = useQuery({
    queryKey: ["driver-payout-setup", organizationId],
    queryFn: ({ signal }) => driverOnboardingClient.getPayoutSetup(organizationId, signal),
    enabled,
    meta: { silent: true },
  });
  const account = useQuery({
    queryKey: driverBillingStatusQueryKey(driverId, organizationId),
    queryFn: ({ signal }) => payouts.getConnectAccount({ driverId, organizationId }, { signal }),
    enabled: enabled && setup.data?.channel === "stripe_connect",
    staleTime: FRESH_MS,
    retry: 1,
    meta: { silent: true },
  });
  const taxCase = useQuery({ ...taxProfileCaseQueryOptions(organizationId), enabled, staleTime: FRESH_MS, retry: 1 });

  // The account query does not count here, nor in loading or hasFailed; without an account id the
  // activation is still described.
  const isUnknown = hasFailedToLoad(setup) || hasFailedToLoad(taxCase);
  // Arguments left out or passed as undefined fall back to the data of the last render, so a fresh
  // read that brings no data does not blank that part.
  const describe = (payoutSetup = setup.data, taxProfileCase = taxCase.data, accountId = account.data?.accountId) =>
    driverPayoutActivation({ payoutSetup, taxProfileCase, accountId, applicationApproved });

  return {
    activation: describe(),
    loading: enabled && (setup.isLoading || taxCase.isLoading),
    hasFailed: isUnknown || setup.isError || taxCase.isError,
    /** Nothing can be said of it. */
    isUnknown,

    /** Asks for everything anew, and answers what it comes to. */
    async refetch() {
      // Setup and tax case do not depend on each other and are read together. The account has to
      // wait, because the fresh channel decides whether it is asked for at all.
      const [freshSetup, freshCase] = await Promise.all([setup.refetch(), taxCase.refetch()]);
      if (freshSetup.data?.channel !== "stripe_connect") return describe(freshSetup.data, freshCase.data);
      return describe(freshSetup.data, freshCase.data, (await account.refetch()).data?.accountId);
    },
  };
}
