/*
 * Hands out the records on which the admission of a fleet rests: review case, company, people and
 * tax case. Each is looked up by organization and, if there is none yet, created and stored at
 * once, so callers need no branch for a newcomer and a mere lookup can write. Writers compare
 * versions with assertVersion before they change a case and call touch afterwards.
 */
import { create } from "@bufbuild/protobuf";
import { type Timestamp, timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import {
  type BusinessProfileRecord,
  BusinessProfileRecordSchema,
  type FleetVerificationCase,
  FleetVerificationCaseSchema,
} from "#sdk/gen/payments/v1/onboarding_pb";
import {
  BillingProfileStatus,
  type TaxProfileCase,
  TaxProfileCaseSchema,
} from "#sdk/gen/payments/v1/payments_common_pb";
import { type VerificationPeople, VerificationPeopleSchema } from "#sdk/gen/payments/v1/verification_people_pb";
import type { Backend } from "../backend";

/** Companies without an entry in a register. */
const UNREGISTERED_FORMS = ["einzelunternehmen", "freiberufler", "unincorporated_partnership"];

export const isRegisteredForm = (legalForm: string): boolean => !UNREGISTERED_FORMS.includes(legalForm);

/** What fleets and drivers have told the platform of themselves. */
export function admissionRecords({ store, accounts, clock }: Pick<Backend, "store" | "accounts" | "clock">) {
  return {
    caseOf(organizationId: string): FleetVerificationCase {
      const held = store.verificationCases.get(organizationId);
      if (held) return held;
      const name = accounts.organization.find(({ id }) => id === organizationId)?.name;
      // Versions start at 1, so a request that leaves the number out, which protobuf reads as 0,
      // does not match even a fresh case.
      const fresh = { organizationId, organizationName: String(name ?? ""), status: "draft", version: 1n };
      return store.verificationCases.put(organizationId, create(FleetVerificationCaseSchema, fresh), organizationId);
    },

    companyOf(organizationId: string): BusinessProfileRecord {
      return (
        store.businessProfiles.get(organizationId) ??
        store.businessProfiles.put(organizationId, create(BusinessProfileRecordSchema, { profile: {} }), organizationId)
      );
    },

    peopleOf(organizationId: string): VerificationPeople {
      return (
        store.verificationPeople.get(organizationId) ??
        store.verificationPeople.put(organizationId, create(VerificationPeopleSchema), organizationId)
      );
    },

    taxCaseOf(organizationId: string): TaxProfileCase {
      // This version is separate from that of the review case; touch does not move it.
      const fresh = { status: BillingProfileStatus.DRAFT, caseVersion: 0n };
      return (
        store.taxProfileCases.get(organizationId) ??
        store.taxProfileCases.put(organizationId, create(TaxProfileCaseSchema, fresh), organizationId)
      );
    },

    /** The review has moved on: whoever writes for an older version is refused. */
    touch(held: FleetVerificationCase): void {
      held.version += 1n;
      held.updatedAt = timestampFromDate(clock.now());
    },
  };
}

export function assertVersion(sent: bigint, current: bigint, what: string): void {
  // Any difference is refused, a higher number too. Someone who read version 3 and saves after
  // another save has made it 4 gets Aborted and has to read again.
  if (sent !== current) throw new ConnectError(`${what} has changed`, Code.Aborted);
}

/**
 * A time that is not set has not passed. The limit itself counts: for 4000 ms the answer turns
 * true exactly 4000 ms after the start.
 */
export const hasPassed = (since: Timestamp | undefined, ms: number, now: Date): boolean =>
  since !== undefined && now.getTime() - timestampDate(since).getTime() >= ms;
