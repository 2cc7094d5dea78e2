/*
 * Answers the calls by which a fleet reads and saves its company profile and the people behind it.
 * Every call first checks the caller and settles the review, so that it works on the current
 * state. A save then has to name the current version and find the case editable; it changes the
 * record, raises the version, carries the details over to the document issuer and returns the
 * fresh description. Company and people depend on each other, as the managing directors are taken
 * from the list of people.
 */
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { type BusinessProfile, BusinessProfileSchema } from "#sdk/gen/payments/v1/identity_verification_pb";
import { OrganizationDocumentIssuerProfileSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import type { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import type { VerificationPeople, VerificationPerson } from "#sdk/gen/payments/v1/verification_people_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { invalid, refusal } from "../rpc/refusal";
import { admissionRecords, assertVersion } from "./admission-records";
import { isEditable } from "./readiness";
import { settleReview } from "./review";

const MAX_PEOPLE = 50;
/**
 * Shares are counted in basis points, so this is 100 %: 6000 and 4000 pass together, 6000 and 4001
 * do not.
 */
const WHOLE = 10_000;

/** What only those see who change it. */
const PRIVATE_DETAILS = {
  dateOfBirth: "",
  nationality: "",
  email: "",
  phone: "",
  addressLine1: "",
  addressLine2: "",
  postalCode: "",
  city: "",
  country: "",
} satisfies Partial<VerificationPerson>;

/** A change of these makes another company of it. */
const identityOf = (profile: BusinessProfile | undefined) =>
  [
    profile?.legalName,
    profile?.legalForm,
    profile?.registerCourt,
    profile?.registerNumber,
    profile?.registeredAddress?.countryCode,
  ].join("|");

/** What a company says of itself, and the people behind it. */
export function companyDetailMethods(backend: Backend): Partial<ServiceImpl<typeof OnboardingService>> {
  const { store, clock } = backend;
  const records = admissionRecords(backend);

  // From here on the organization is the one that the caller check returned, not the one in the
  // request. Settling comes before the case is fetched, so that version and status are those after
  // it.
  function ownCase(context: HandlerContext, organizationId: string) {
    const caller = callerWith(context, "fleetAdministration", organizationId);
    settleReview(backend, caller.organizationId);
    return records.caseOf(caller.organizationId);
  }

  function writableCase(context: HandlerContext, organizationId: string, expectedVersion: bigint) {
    const held = ownCase(context, organizationId);
    // The version is compared first: a client with an outdated view learns that the case has
    // changed, even if it is under review as well.
    assertVersion(expectedVersion, held.version, "the review");
    if (isEditable(held)) return held;
    throw refusal(Code.FailedPrecondition, "CASE_IN_REVIEW", "the details are being reviewed");
  }

  function describeCompany(organizationId: string) {
    const company = records.companyOf(organizationId);
    const held = records.caseOf(organizationId);
    const directors = records.peopleOf(organizationId).persons.filter(({ director }) => director);
    // These fields are derived from the case and the people and set anew on each call, so a value
    // from an earlier call does not matter. If no person is a director, the directors that stand
    // in the profile stay.
    company.editable = isEditable(held);
    company.caseVersion = held.version;
    company.directorsFromPeople = directors.length > 0;
    if (company.profile && directors.length > 0) {
      company.profile.managingDirectors = directors.map(({ firstName, lastName }) => `${firstName} ${lastName}`);
    }
    return company;
  }

  function describePeople(organizationId: string, withDetails: boolean): VerificationPeople {
    const people = records.peopleOf(organizationId);
    const held = records.caseOf(organizationId);
    people.editable = isEditable(held);
    people.caseVersion = held.version;
    // The blanks go onto copies of the persons. Written onto the persons themselves, they would
    // wipe the details that the fleet has saved.
    const persons = withDetails ? people.persons : people.persons.map((person) => ({ ...person, ...PRIVATE_DETAILS }));
    return { ...people, persons, privateDetailsIncluded: withDetails };
  }

  return {
    getBusinessProfile: ({ organizationId }, context) => ({
      businessProfile: describeCompany(ownCase(context, organizationId).organizationId),
    }),

    saveBusinessProfile: ({ organizationId, expectedCaseVersion, profile }, context) => {
      const held = writableCase(context, organizationId, expectedCaseVersion);
      if (!profile?.legalForm || !profile.legalName.trim()) throw invalid("a company needs a name and a legal form");
      const company = records.companyOf(held.organizationId);
      // Has to be worked out before the next line replaces the old profile. A first save is not a
      // change; a new register number is one, a new street is not.
      const isAnother = company.saved && identityOf(company.profile) !== identityOf(profile);
      // The profile is cloned because describeCompany later writes the managing directors into it,
      // which should not reach the request.
      Object.assign(company, { profile: clone(BusinessProfileSchema, profile), saved: true });
      if (held.status === "approved") {
        const now = timestampFromDate(clock.now());
        // An approved fleet that became another company goes back into review with a new
        // submission time. Smaller changes leave the approval in place and only note since when
        // they wait to be looked at.
        if (isAnother) Object.assign(held, { status: "pending_review", submittedAt: now });
        else held.changeReviewSince = now;
      }
      // Comes before the description is built, so the answer carries the new version and the
      // client can save again without reading first.
      records.touch(held);
      writeIssuer(backend, held.organizationId);
      return { businessProfile: describeCompany(held.organizationId) };
    },

    getVerificationPeople: ({ organizationId, includePrivateDetails }, context) => ({
      people: describePeople(ownCase(context, organizationId).organizationId, includePrivateDetails),
    }),

    saveVerificationPeople: ({ organizationId, expectedCaseVersion, persons, declaredComplete }, context) => {
      const held = writableCase(context, organizationId, expectedCaseVersion);
      const shares = persons.reduce((sum, { ownershipBasisPoints }) => sum + ownershipBasisPoints, 0);
      const ids = new Set(persons.map(({ id }) => id));
      // Two people with the same id make the set smaller than the list, which is refused just like
      // an empty list or one of more than 50.
      if (!declaredComplete || persons.length === 0 || persons.length > MAX_PEOPLE || ids.size < persons.length) {
        throw invalid("the list of people is not complete");
      }
      if (persons.filter(({ representative }) => representative).length !== 1 || shares > WHOLE) {
        throw invalid("one person represents the company, and shares add up to 100 % at most");
      }
      // The list replaces the former one as a whole, so a person left out is gone. It has to be in
      // place before writeIssuer, which takes the directors from it.
      Object.assign(records.peopleOf(held.organizationId), { persons });
      if (held.status === "approved") held.changeReviewSince = timestampFromDate(clock.now());
      records.touch(held);
      writeIssuer(backend, held.organizationId);
      return { people: describePeople(held.organizationId, true) };
    },
  };

  /** Documents name the company as it describes itself here. */
  function writeIssuer({ store: { documentIssuers } }: Backend, organizationId: string): void {
    // Goes through describeCompany so that the directors come from the list of people where it
    // names any.
    const { profile } = describeCompany(organizationId);
    if (!profile) return;
    const { legalName, legalForm, registerCourt, registerNumber, registeredAddress, managingDirectors, contactEmail } =
      profile;
    // An issuer that exists is carried on: fields not assigned below keep their values.
    const issuer =
      documentIssuers.get(organizationId) ?? create(OrganizationDocumentIssuerProfileSchema, { organizationId });
    Object.assign(issuer, { legalName, legalForm, registerCourt, registerNumber, registeredAddress });
    Object.assign(issuer, { managingDirectors, contactEmail });
    store.documentIssuers.put(organizationId, issuer, organizationId);
  }
}
