/*
 * Reads and saves the company details of a fleet and sorts failed saves into three text keys. The
 * query options are shared, so that the form and other readers use one cache entry for each
 * organization. A save turns the edited form into a profile first and sends the case version it
 * was based on.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { queryOptions } from "@tanstack/react-query";
import { RECENT_AUTHENTICATION_REQUIRED_REASON } from "#app/billing/payout-destinations";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES, refusedFor } from "#app/runtime";
import { readinessPaymentsClient } from "#app/verification/readiness";
import type { BusinessProfileRecord } from "#sdk/gen/payments/v1/onboarding_pb";
import { type BusinessProfileForm, toBusinessProfile } from "../rules/business-profile";

/**
 * A null and an undefined id give the same key, apart from that of any real organization.
 */
export const businessProfileQueryKey = (organizationId: string | null | undefined) =>
  ["business-profile", organizationId ?? null] as const;

type Client = Pick<ReturnType<typeof readinessPaymentsClient>, "getBusinessProfile">;

/** What a fleet has said of its company. */
export const businessProfileQueryOptions = (client: Client, organizationId: string | null | undefined) =>
  queryOptions({
    queryKey: businessProfileQueryKey(organizationId),
    queryFn: async ({ signal }) => {
      const answer = await client.getBusinessProfile({ organizationId: organizationId ?? "" }, { signal });
      // An answer without a record becomes a query error, so successful data is always a record.
      if (!answer.businessProfile) throw new Error("Company details unavailable");
      return answer.businessProfile;
    },
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });

type CompanySaving = { organizationId: string; expectedCaseVersion: bigint; form: BusinessProfileForm };

export async function saveBusinessProfile({
  form,
  ...target
}: CompanySaving): Promise<BusinessProfileRecord | undefined> {
  // The rest object carries organizationId and expectedCaseVersion into the request unchanged.
  const request = { ...target, profile: toBusinessProfile(form) };
  return (await readinessPaymentsClient().saveBusinessProfile(request)).businessProfile;
}

export type CompanySaveProblem = "companyConflict" | "companyReauthenticate" | "companySaveFailed";

/** The text for a save that was refused. */
export function companySaveProblem(failure: unknown): CompanySaveProblem {
  const error = ConnectError.from(failure);
  // A sign-in that is too old and one that is missing lead to the same text, as signing in again
  // helps with both. Aborted stands for a conflict, and whatever remains, network trouble
  // included, is a plain failure.
  if (refusedFor(error, RECENT_AUTHENTICATION_REQUIRED_REASON) || error.code === Code.Unauthenticated)
    return "companyReauthenticate";
  return error.code === Code.Aborted ? "companyConflict" : "companySaveFailed";
}
