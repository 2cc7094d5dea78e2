/*
 * Loads the identity checks of a fleet in one call and reshapes the answer for display. States
 * become snapshots together with the notice that belongs to them, one for the company and one
 * shared by all people. Failures leave as verification errors.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { FleetPersonVerification } from "#sdk/gen/payments/v1/identity_verification_pb";
import { toVerificationError } from "../rules/verification-error";
import { toVerificationSnapshot } from "../rules/verification-snapshot";
import type { IdentityVerificationClient } from "./identity-verification-client";
import type { VerificationScope } from "./run-identity-verification";

type FleetVerificationRequest = {
  client: IdentityVerificationClient;
  scope: VerificationScope;
  locale: string;
  signal: AbortSignal;
};

/**
 * Both types follow from what the function returns, without the null for fleets that need no
 * check.
 */
export type FleetIdentityVerifications = NonNullable<Awaited<ReturnType<typeof readFleetIdentityVerifications>>>;
export type FleetPersonIdentity = FleetIdentityVerifications["people"][number];

/** The checks of a fleet's company and of its people; null when it needs none. */
export async function readFleetIdentityVerifications({ client, scope, locale, signal }: FleetVerificationRequest) {
  try {
    const { organizationId, userId: expectedActorId } = scope;
    const answer = await client.listFleetIdentityVerifications({ organizationId, expectedActorId, locale }, { signal });
    if (!answer.required) return null;
    // The message's type name is taken out and the raw state is replaced by its snapshot; the
    // person's other fields pass through unchanged.
    const describePerson = ({ state, linkSentAt, $typeName: _, ...person }: FleetPersonVerification) => ({
      ...person,
      snapshot: toVerificationSnapshot(state, answer.personNotice),
      linkSentAt: linkSentAt ? timestampDate(linkSentAt) : null,
    });
    return {
      business: answer.business ? toVerificationSnapshot(answer.business, answer.businessNotice) : null,
      people: answer.people.map(describePerson),
      registrySearchAvailable: answer.registrySearchAvailable,
      registryLookup: answer.registryLookup ?? null,
    };
  } catch (error) {
    // The conversion above runs inside the try as well, so its errors and an aborted call take
    // this way too.
    throw toVerificationError(error);
  }
}
