import { PUBLIC_ORIGINS } from "#sdk/addresses";
import {
  type GetPayoutDestinationsResponse,
  PayoutDestinationSyncStatus as Sync,
} from "#sdk/gen/payments/v1/payout_destination_pb";

/** Where the terms can be read, in German or English. */
export function platformTermsUrl(locale: string, version: string): string {
  const language = locale.toLowerCase().startsWith("de") ? "de" : "en";
  return `${PUBLIC_ORIGINS.web}/legal/platform-terms-v${encodeURIComponent(version)}-${language}.txt`;
}

export type PlatformTermsState =
  | { kind: "hidden" | "updating" | "needs_attention" | "done" }
  /** `blocking`: nothing is paid out before. */
  | { kind: "accept"; version: string; blocking: boolean };

type TermsFacts = Pick<
  GetPayoutDestinationsResponse,
  "platformTermsAccepted" | "platformTermsVersion" | "payoutsNeedPlatformTerms" | "platformTermsSync" | "destinations"
>;

/** Whether an organization has terms to accept, and how far its acceptance has come. */
export function platformTermsState(facts: TermsFacts | undefined): PlatformTermsState {
  if (!facts) return { kind: "hidden" };
  if (facts.platformTermsAccepted) {
    if (facts.platformTermsSync === Sync.PENDING) return { kind: "updating" };
    return { kind: facts.platformTermsSync === Sync.NEEDS_ATTENTION ? "needs_attention" : "done" };
  }
  const version = facts.platformTermsVersion.trim();
  const blocking = facts.payoutsNeedPlatformTerms;
  if (!version || (facts.destinations.length === 0 && !blocking)) return { kind: "hidden" };
  return { kind: "accept", version, blocking };
}

export const platformTermsSnapshot = (facts: TermsFacts | undefined) =>
  facts && { accepted: facts.platformTermsAccepted, sync: facts.platformTermsSync };
