/*
 * Works out how far a fleet has come and whether it may take marketplace orders. readinessOf first
 * settles the review, then turns the case, company, people, tax evidence and newest bank account
 * into one state per requirement. Setup requirements that still need the fleet become blocking
 * codes, and these decide whether the case can be submitted. The result is computed anew at each
 * call rather than stored, so it follows changes in the records at once.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  type FleetMarketplaceReadiness,
  FleetMarketplaceReadinessSchema,
  type FleetVerificationCase,
  OnboardingRequirementKind as Kind,
  OnboardingActionOwner as Owner,
  OnboardingStage as Stage,
  OnboardingRequirementState as State,
  OnboardingCaseStatus as Submission,
  FleetDriverReviewStatus as Turn,
} from "#sdk/gen/payments/v1/onboarding_pb";
import { PayoutDestinationStatus, ProofUploadStatus } from "#sdk/gen/payments/v1/payout_destination_pb";
import { TaxEvidenceStatus } from "#sdk/gen/payments/v1/tax_evidence_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { identityChecks } from "../identity/identity-checks";
import { hasPermission } from "../rpc/caller-context";
import { admissionRecords, isRegisteredForm } from "./admission-records";
import { openIdentityChecks } from "./identity-checks";
import { newestDestinations, settleReview } from "./review";

export const PLATFORM_TERMS_VERSION = "2026-01";
/**
 * Companies whose register number ends like this have to pass a business identity check as well.
 */
const DOUBTFUL_REGISTER_ENDING = "13";
/** For new people of an approved fleet to confirm their identity. */
const CHANGE_REVIEW_MS = 14 * 86_400_000;

/** The version of the terms that applies now; tests can change it. */
export const platformTermsVersion = ({ store }: Pick<Backend, "store">) =>
  String(store.values.get("platform-terms-version") ?? PLATFORM_TERMS_VERSION);

export const acceptedTermsKey = (organizationId: string) => `platform-terms/${organizationId}`;

/**
 * These states block a submission and make the fleet responsible for the item. SCANNING is among
 * them, so a submission waits for the scan; READY and PENDING do not hold it up.
 */
const NEEDS_FLEET: readonly State[] = [State.MISSING, State.ACTION_REQUIRED, State.SCANNING];
/**
 * While a case is in pending_review the details stay fixed, so that what is reviewed does not
 * change underway.
 */
const EDITABLE = ["draft", "changes_requested", "approved"];

/** Whether a company may change what the platform knows of it. */
export const isEditable = ({ status }: FleetVerificationCase): boolean => EDITABLE.includes(status);

/** The worse of two states, for what consists of several papers. */
const worst = (states: State[]): State =>
  [State.ACTION_REQUIRED, State.MISSING, State.SCANNING, State.PENDING, State.READY].find((state) =>
    states.includes(state),
  ) ?? State.COMPLETE;

/**
 * The types are alternatives: one paper of any of them is enough. Papers that are all required
 * have to be asked for one by one and combined with worst.
 */
function paperState({ documents }: FleetVerificationCase, types: string[], now: Date): State {
  const handedIn = documents.filter(({ documentType, completedAt }) => types.includes(documentType) && completedAt);
  // An accepted paper counts even if a newer one still waits for review, so handing in a
  // replacement does not set the fleet back. Without an accepted one the latest decides, which
  // lets a new upload take over from a rejected one.
  const paper = handedIn.findLast(({ reviewStatus }) => reviewStatus === "accepted") ?? handedIn.at(-1);
  if (!paper) return State.MISSING;
  if (paper.reviewStatus === "rejected" || ["infected", "error"].includes(paper.scanStatus))
    return State.ACTION_REQUIRED;
  if (paper.scanStatus === "pending") return State.SCANNING;
  // Days in ISO form sort correctly as text. A paper valid until 2026-03-31 still holds on that
  // UTC day and needs replacing from 2026-04-01. This comes before the accepted case below,
  // because accepted papers run out too.
  if (paper.validUntil && paper.validUntil < now.toISOString().slice(0, 10)) return State.ACTION_REQUIRED;
  return paper.reviewStatus === "accepted" ? State.COMPLETE : State.READY;
}

/**
 * A status without an entry counts as MISSING in readinessOf.
 */
const TAX_STATES: Partial<Record<TaxEvidenceStatus, State>> = {
  [TaxEvidenceStatus.SCAN_PENDING]: State.SCANNING,
  [TaxEvidenceStatus.PENDING_REVIEW]: State.READY,
  [TaxEvidenceStatus.APPROVED]: State.COMPLETE,
  [TaxEvidenceStatus.SCAN_FAILED]: State.ACTION_REQUIRED,
  [TaxEvidenceStatus.CHANGES_REQUESTED]: State.ACTION_REQUIRED,
};

/** The register says enough of most companies. Others have to prove themselves to the vendor. */
function companyCheckState(backend: Backend, organizationId: string): State {
  const { saved, profile } = admissionRecords(backend).companyOf(organizationId);
  if (!saved || !isRegisteredForm(profile?.legalForm ?? "")) return State.NOT_APPLICABLE;
  // A number ending in 12 is complete at once, one ending in 13 goes on to the identity check.
  if (!profile?.registerNumber.endsWith(DOUBTFUL_REGISTER_ENDING)) return State.COMPLETE;
  const { status } = identityChecks(backend).find({ organizationId, purpose: "business", personId: "" });
  // A check in review gives PENDING, which does not block the submission; anything short of that
  // asks the fleet to act.
  return status === "approved" ? State.COMPLETE : status === "in_review" ? State.PENDING : State.ACTION_REQUIRED;
}

/** How far a fleet is on its way to the marketplace's orders. */
export function readinessOf(backend: Backend, caller: Caller): FleetMarketplaceReadiness {
  const { store, clock } = backend;
  const { organizationId } = caller;
  // Has to run before the records are read, or the states below would lag behind scans and
  // decisions that are already due.
  settleReview(backend, organizationId);
  const now = clock.now();
  const records = admissionRecords(backend);
  const held = records.caseOf(organizationId);
  const company = records.companyOf(organizationId);
  const isApproved = held.status === "approved";
  const isInReview = held.status === "pending_review";
  // Details that are filled in count as READY until the whole case is approved.
  const filledIn = isApproved ? State.COMPLETE : State.READY;

  const openChecks = openIdentityChecks(backend, organizationId);
  const hasPeople = records.peopleOf(organizationId).persons.length > 0;
  const heavy = company.profile?.heavyVehicles ?? false;
  // A fleet without heavy vehicles needs the registration only; with them all three papers are
  // required, and the worst state among them counts.
  const carrierPapers = ["vehicle_registration", ...(heavy ? ["liability_insurance", "transport_licence"] : [])];

  const taxProfile = records.taxCaseOf(organizationId).profile;
  // Takes the last evidence that fits the current tax profile; evidence that does not fit is
  // passed over, even if it was approved.
  const evidence = store.taxEvidence
    .list(organizationId)
    .findLast(({ matchesCurrentProfile }) => matchesCurrentProfile);
  const [account] = newestDestinations(backend, organizationId);
  const proof = account?.proof?.status;
  // The order matters: a draft is MISSING whatever its proof says, and a verified account is
  // COMPLETE without a look at the proof. A confirmed account that has no proof, or one not yet
  // uploaded, is MISSING as well.
  const bankState =
    !account || account.status === PayoutDestinationStatus.DRAFT
      ? State.MISSING
      : account.status === PayoutDestinationStatus.VERIFIED
        ? State.COMPLETE
        : account.status === PayoutDestinationStatus.REJECTED || proof === ProofUploadStatus.SCAN_FAILED
          ? State.ACTION_REQUIRED
          : proof === ProofUploadStatus.SCAN_PENDING
            ? State.SCANNING
            : proof === ProofUploadStatus.READY
              ? State.READY
              : State.MISSING;

  // Open identity checks give PENDING, so a fleet can submit while two of its people have yet to
  // confirm. settleReview then holds back the approval until none are left.
  const setup: [Kind, State][] = [
    [Kind.BUSINESS_DETAILS, company.saved ? filledIn : State.MISSING],
    [Kind.BUSINESS_VERIFICATION, companyCheckState(backend, organizationId)],
    [Kind.PEOPLE_VERIFICATION, !hasPeople ? State.MISSING : openChecks > 0 ? State.PENDING : filledIn],
    [Kind.BUSINESS_REGISTRATION_DOCUMENT, paperState(held, ["gewerbeanmeldung", "handelsregisterauszug"], now)],
    [Kind.CARRIER_DOCUMENTS, worst(carrierPapers.map((type) => paperState(held, [type], now)))],
    [Kind.TAX_PROFILE, taxProfile ? (TAX_STATES[evidence?.status ?? 0] ?? State.MISSING) : State.MISSING],
    [Kind.BANK_PAYOUT_ACCOUNT, bankState],
  ];
  const hasMandate = store.values.has(acceptedTermsKey(organizationId));
  // Kept apart from setup so that they do not block: submitFleetPlatformAccess asks for canSubmit
  // before it records the accepted terms, so a missing mandate would otherwise prevent the first
  // submission.
  const checks: [Kind, State][] = [
    [Kind.INVOICE_MANDATE, hasMandate ? State.COMPLETE : State.MISSING],
    [Kind.MANUAL_REVIEW, isApproved ? State.COMPLETE : State.PENDING],
  ];

  const blockingCodes = setup.filter(([, state]) => NEEDS_FLEET.includes(state)).map(([kind]) => kind);
  const changesRequested = held.status === "changes_requested";
  const canSubmit = !isApproved && !isInReview && blockingCodes.length === 0;
  // CHANGES_REQUESTED is tested before canSubmit, so a returned case keeps that state even when
  // nothing blocks it and canSubmit is already true.
  const state = isApproved
    ? Submission.APPROVED
    : isInReview
      ? Submission.IN_REVIEW
      : changesRequested
        ? Submission.CHANGES_REQUESTED
        : canSubmit
          ? Submission.READY_TO_SUBMIT
          : Submission.COLLECTING;
  // Runs only while an approved fleet has open identity checks: counted from 1 March 12:00 UTC it
  // ends on 15 March 12:00 UTC. Once everybody has confirmed there is no deadline.
  const changeReviewDeadline =
    isApproved && held.changeReviewSince && openChecks > 0
      ? new Date(timestampDate(held.changeReviewSince).getTime() + CHANGE_REVIEW_MS)
      : undefined;
  // Access ends at the very moment of the deadline, although the case stays approved, and returns
  // when the last open check is done.
  const isAllowed = isApproved && !(changeReviewDeadline && changeReviewDeadline <= now);

  return create(FleetMarketplaceReadinessSchema, {
    usesPlatformAccount: true,
    eligible: isAllowed,
    allowed: isAllowed,
    mode: "enforced",
    caseStatus: held.status,
    items: [
      ...setup.map(([code, status]) => ({
        code,
        status,
        kind: Stage.SETUP,
        required: true,
        owner: NEEDS_FLEET.includes(status) ? Owner.FLEET : Owner.NONE,
      })),
      ...checks.map(([code, status]) => ({
        code,
        status,
        kind: Stage.CHECK,
        required: true,
        owner: status === State.COMPLETE ? Owner.NONE : Owner.TROVELA,
      })),
    ],
    evaluatedAt: timestampFromDate(now),
    submission: {
      state,
      blockingCodes,
      canSubmit,
      viewerCanAcceptTerms: hasPermission(caller, "fleetBilling"),
      reviewReason: changesRequested ? held.latestReviewReason : "",
      submittedAt: held.submittedAt,
    },
    changeReviewDeadline: changeReviewDeadline && timestampFromDate(changeReviewDeadline),
    turn: isApproved
      ? Turn.APPROVED
      : isInReview
        ? Turn.TO_REVIEW
        : changesRequested
          ? Turn.WAITING_FOR_FLEET
          : Turn.NOT_SUBMITTED,
    turnSince: held.updatedAt,
    approvalBlockers: openChecks > 0 ? [Kind.PEOPLE_VERIFICATION] : [],
    platformTermsVersion: platformTermsVersion(backend),
  });
}
