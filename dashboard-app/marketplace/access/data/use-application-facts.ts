/*
 * Gathers the people, tax profile, tax evidence and payout account for a last look before
 * submission. Each is read only if its page is among the given pages and the member may open it.
 * The evidence additionally waits for the tax profile, whose version it needs. The result joins
 * the loading states into one reading beside the display values.
 */
import { useQuery } from "@tanstack/react-query";
import { payoutDestinationStatusView, usePayoutDestinations } from "#app/billing/payout-destinations";
import { taxProfileCaseQueryOptions, useOrganizationTaxEvidence } from "#app/billing/tax";
import { fullName, loadVerificationPeople, verificationPeopleQueryKey } from "#app/fleet-admin/verification";
import { readTogether } from "#app/runtime/reading";
import { toVerificationDocumentReading } from "#app/verification/identity";
import { readinessPaymentsClient, useActiveFleetOrganizationId } from "#app/verification/readiness";
import type { PlatformAccessPage, PlatformAccessPageId } from "../rules/access-pages";

type FactsInput = { pages: readonly PlatformAccessPage[]; canOpen: (page: PlatformAccessPage) => boolean };

/** What a fleet has said so far, to be looked over before it is submitted. */
export function useApplicationFacts({ pages, canOpen }: FactsInput) {
  const organizationId = useActiveFleetOrganizationId();
  // False without an organization, so the fallback id below is not used for a request.
  const isShown = (id: PlatformAccessPageId) =>
    organizationId !== null && pages.some((page) => page.id === id && canOpen(page));
  const id = organizationId ?? "";

  const people = useQuery({
    queryKey: verificationPeopleQueryKey(organizationId),
    queryFn: ({ signal }) => loadVerificationPeople(readinessPaymentsClient(), id, false, signal),
    enabled: isShown("people"),
    meta: { silent: true },
  });
  const tax = useQuery({ ...taxProfileCaseQueryOptions(id), enabled: isShown("tax") });
  // Without a profile the version falls back to 0, but the query is then disabled.
  const evidence = useOrganizationTaxEvidence({
    organizationId,
    profileVersion: BigInt(tax.data?.profile?.version ?? 0),
    enabled: isShown("tax") && Boolean(tax.data?.profile),
  });
  const payout = usePayoutDestinations(organizationId, isShown("payout"));
  // Only the first destination is shown, with the reading of its proof.
  const [account] = payout.data?.destinations ?? [];

  const hasProfile = Boolean(tax.data?.profile);
  // A disabled query without data stays pending in React Query. False takes its place here, so a
  // hidden page, or evidence without a tax profile, does not hold up the joint reading.
  return {
    reading: readTogether({
      people: isShown("people") && people,
      tax: isShown("tax") && tax,
      evidence: isShown("tax") && hasProfile && evidence.query,
      payout: isShown("payout") && payout,
    }),
    people: people.data?.persons.map(fullName) ?? [],
    tax: tax.data?.profile ?? null,
    bank: account ? payoutDestinationStatusView(account) : null,
    readings: {
      tax: toVerificationDocumentReading(evidence.proof?.document?.reading),
      payout: toVerificationDocumentReading(account?.proof?.reading),
    },
  };
}
