import { create } from "@bufbuild/protobuf";
import {
  type GetPayoutDestinationsResponse,
  GetPayoutDestinationsResponseSchema,
  type PayoutDestination,
} from "#sdk/gen/payments/v1/payout_destination_pb";
import { classifyPlatformTermsError, type PlatformTermsIssue } from "../rules/payout-errors";
import type { PayoutDestinationClient, PayoutDestinationDraft } from "./payout-destination-client";

type SaveRequest = {
  draft: PayoutDestinationDraft;
  idempotencyKey: string;
  expectedLatestDestinationId: string;
  /** Null when no terms are accepted along with it. */
  termsVersion: string | null;
};

export type SavedPayoutDestination = {
  destination: PayoutDestination;
  termsVersion: string | null;
  termsIssue: PlatformTermsIssue | null;
};

/** Saves bank details, then accepts the terms. The account stays saved where the terms fail. */
export async function saveDestinationWithTerms(
  client: Pick<PayoutDestinationClient, "save" | "acceptTerms">,
  { draft, idempotencyKey, expectedLatestDestinationId, termsVersion }: SaveRequest,
): Promise<SavedPayoutDestination> {
  const destination = await client.save(draft, idempotencyKey, expectedLatestDestinationId);
  let termsIssue: PlatformTermsIssue | null = null;
  if (termsVersion !== null) {
    await client.acceptTerms(termsVersion).catch((failure) => {
      termsIssue = classifyPlatformTermsError(failure);
    });
  }
  return { destination, termsVersion, termsIssue };
}

type DestinationsState = GetPayoutDestinationsResponse | undefined;

/** The cached accounts with the one that was just saved, newest first. */
export function mergeSavedPayoutDestination(
  state: DestinationsState,
  { destination, termsVersion, termsIssue }: SavedPayoutDestination,
): GetPayoutDestinationsResponse {
  const known = state ?? create(GetPayoutDestinationsResponseSchema);
  const others = known.destinations.filter(({ id }) => id !== destination.id);
  const acceptedNow = termsVersion !== null && termsVersion === state?.platformTermsVersion && !termsIssue;
  return {
    ...known,
    destinations: [destination, ...others].sort((a, b) => b.revision - a.revision),
    platformTermsAccepted: known.platformTermsAccepted || acceptedNow,
  };
}

/** The cached state after terms were accepted; an older version than the current one changes nothing. */
export const markPlatformTermsAccepted = (state: DestinationsState, termsVersion: string): DestinationsState =>
  state && termsVersion && termsVersion === state.platformTermsVersion
    ? { ...state, platformTermsAccepted: true }
    : state;
