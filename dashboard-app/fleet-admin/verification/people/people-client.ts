/*
 * Loads and saves the people behind a company through a Connect client and sorts a failed save
 * into a few message keys. A save carries the case version that the caller expects, and an aborted
 * call is reported as a conflict.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { RECENT_AUTHENTICATION_REQUIRED_REASON } from "#app/billing/payout-destinations";
import { refusedFor } from "#app/runtime";
import type { ReadinessPaymentsClient } from "#app/verification/readiness";
import type { VerificationPeople } from "#sdk/gen/payments/v1/verification_people_pb";
import type { VerificationPerson } from "./verification-people";

export type PeopleClient = Pick<ReadinessPaymentsClient, "getVerificationPeople" | "saveVerificationPeople">;

/** The people behind a company, as the platform knows them. */
export type VerificationPeopleRecord = VerificationPeople;

/**
 * The organization is part of the key, so the lists of two companies are cached apart.
 */
export const verificationPeopleQueryKey = (organizationId: string | null) =>
  ["verification-people", organizationId] as const;

export async function loadVerificationPeople(
  client: PeopleClient,
  organizationId: string,
  includePrivateDetails: boolean,
  signal?: AbortSignal,
): Promise<VerificationPeopleRecord> {
  const { people } = await client.getVerificationPeople(
    { organizationId, includePrivateDetails },
    signal && { signal },
  );
  // A reply can lack this message. Throwing makes that a failed load, which would otherwise pass
  // for a company without people.
  if (!people) throw new Error("Failed to load the people of the company");
  return people;
}

export type PeopleSaving = {
  organizationId: string;
  expectedCaseVersion: bigint;
  persons: readonly VerificationPerson[];
  declared: boolean;
};

export async function saveVerificationPeople(
  client: PeopleClient,
  { organizationId, expectedCaseVersion, persons, declared }: PeopleSaving,
): Promise<void> {
  // Works on copies, so the caller's persons stay as typed. Texts lose their outer spaces, " Kiel
  // " becoming "Kiel", while numbers, flags and lists pass unchanged.
  const trimmed = persons.map(({ ...person }) => {
    const texts = Object.entries(person).map(([name, value]) => [
      name,
      typeof value === "string" ? value.trim() : value,
    ]);
    return Object.fromEntries(texts) as VerificationPerson;
  });
  await client.saveVerificationPeople({
    organizationId,
    expectedCaseVersion,
    persons: trimmed,
    declaredComplete: declared,
  });
}

export type PeopleError = "loadFailed" | "conflict" | "reauthenticate" | "saveFailed";

/** Why the list could not be saved, in the words of `verificationPeople`. */
export function peopleSaveError(failure: unknown): PeopleError {
  // Wraps whatever was thrown, so the code can be read without a type test; an unknown failure
  // ends as `saveFailed`.
  const error = ConnectError.from(failure);
  // Goes first, so that a refusal with this reason asks for a new sign-in whatever its code would
  // mean below.
  if (refusedFor(error, RECENT_AUTHENTICATION_REQUIRED_REASON) || error.code === Code.Unauthenticated)
    return "reauthenticate";
  return error.code === Code.Aborted ? "conflict" : "saveFailed";
}
