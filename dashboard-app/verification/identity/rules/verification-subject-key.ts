import type { IdentityVerificationSubject } from "#sdk/gen/payments/v1/identity_verification_pb";

/** Tells the checks of one fleet apart. */
export const verificationSubjectKey = (subject: {
  purpose: IdentityVerificationSubject;
  personId?: string | undefined;
}): string => `${subject.purpose}:${subject.personId ?? ""}`;
