/*
 * Keeps applications to drive and moves them through a review that is driven by the clock alone.
 * No timer runs: a lookup compares the time since submission with two limits, and saves and
 * announces the status if it has changed. The settling function makes the same lookup for every
 * stored application, so the outcome does not wait for the applicant. Which step comes next is
 * worked out from the draft and the status and is not stored.
 */
import type { z } from "zod";
import type { driverOnboardingSchemas, storedPhoneField } from "#sdk/forms";
import type { Backend } from "../backend";
import { notify } from "../notifications/notify";
import { DRIVER_JOIN_REQUEST_KEY, type DriverJoinRequest } from "../rest/driver-join-requests";

/**
 * Taken from the form schemas in their stored-phone variant, so the draft type follows the forms.
 */
type Schemas = ReturnType<typeof driverOnboardingSchemas<typeof storedPhoneField>>;
export type ApplicationDraft = z.output<Schemas["draft"]>;
export type ApplicationStep = "identity" | "training" | "accountType" | "compliance" | "payout" | "complete";

/** Somebody's application to drive, as the platform keeps it. */
export type DriverApplication = {
  draft: ApplicationDraft;
  /**
   * The draft as it was handed in; null before that, and again after a return to driving
   * independently.
   */
  submitted: ApplicationDraft | null;
  status: "draft" | "submitted" | "under_review" | "approved" | "changes_requested";
  updatedAt: string;
  submittedAt: string | null;
};

/** How long the platform's staff takes. */
const REVIEW_BEGINS_MS = 15_000;
/**
 * Both limits count from the submission, so the review itself lasts 45 seconds.
 */
const REVIEW_ENDS_MS = 60_000;

/** Whoever has applied to drive for himself was promised to hear of it. */
const APPROVED = {
  kind: "driver.onboarding_changes_requested",
  text: {
    de: ["Ihre Bewerbung ist angenommen", "Sie können jetzt Aufträge übernehmen."],
    en: ["Your application is approved", "You can take orders now."],
  },
  data: { reviewStatus: "approved" },
} satisfies Parameters<typeof notify>[2];

/**
 * The prefix also marks the applications among the other stored values, which is how settling
 * finds them.
 */
const APPLICATIONS = "driver-application/";
const applicationKey = (userId: string) => APPLICATIONS + userId;
/**
 * Made from the user's id alone, so an applicant has one join request, which is reused.
 */
export const ownJoinRequestId = (userId: string) => `applicant-${userId}`;

export function driverApplications(backend: Backend) {
  const { store, clock } = backend;
  const now = () => clock.now().toISOString();

  /** The application with what the reviewers have decided meanwhile. */
  function find(userId: string): DriverApplication | undefined {
    const application = store.values.get(applicationKey(userId)) as DriverApplication | undefined;
    const isReviewed = application?.status === "submitted" || application?.status === "under_review";
    // An application to a fleet does not move with time, because there a fleet decides. Drafts and
    // decided applications are returned as they are too.
    if (!application || !isReviewed || application.draft.accountType === "fleet") return application;
    const waitedMs = clock.now().getTime() - Date.parse(application.submittedAt ?? "");
    // After 20 seconds it is under review. If nobody looks until 70 seconds have passed, it goes
    // from submitted straight to approved.
    const status =
      waitedMs >= REVIEW_ENDS_MS ? "approved" : waitedMs >= REVIEW_BEGINS_MS ? "under_review" : "submitted";
    // Without a change nothing is saved, so looking does not touch updatedAt.
    if (status === application.status) return application;
    // Sent once: the approved status saved next keeps later lookups from getting this far.
    if (status === "approved") notify(backend, userId, APPROVED);
    return save(userId, { ...application, status });
  }

  function save(userId: string, application: DriverApplication): DriverApplication {
    const saved = { ...application, updatedAt: now() };
    // What is undefined is not there.
    store.values.set(applicationKey(userId), JSON.parse(JSON.stringify(saved)));
    // The store holds its own copy, made through JSON, so later changes to this object do not
    // reach it.
    return saved;
  }

  return {
    find,
    save,
    // A blank application is made up on the spot and not stored until somebody saves it.
    open: (userId: string): DriverApplication =>
      find(userId) ?? { draft: {}, submitted: null, status: "draft", updatedAt: now(), submittedAt: null },
    joinRequest: (userId: string) =>
      store.values.get(DRIVER_JOIN_REQUEST_KEY + ownJoinRequestId(userId)) as DriverJoinRequest | undefined,
  };
}

/** Lets the reviewers go on, also while no applicant looks. */
export function settleApplications(backend: Backend): void {
  const { find } = driverApplications(backend);
  for (const key of backend.store.values.keys()) {
    if (key.startsWith(APPLICATIONS)) find(key.slice(APPLICATIONS.length));
  }
}

/** What the platform asks for next. */
export function nextStep({ draft, status }: DriverApplication): ApplicationStep {
  // Nothing is left for the applicant to do, even if the draft has gaps. Requested changes are not
  // among these, so that application goes through the steps again.
  if (status === "submitted" || status === "under_review" || status === "approved") return "complete";
  const { identity, profile, training, accountType, compliance, payout } = draft;
  const address = profile?.address;
  // The first gap decides, so the order of these checks is the order of the steps.
  if (!identity?.fullName || !identity.dateOfBirth || !address?.street || !address.city) return "identity";
  if (!training?.completed) return "training";
  if (!accountType) return "accountType";
  const isIndependent = accountType === "independent";
  const { driverLicense, identityDocument, tradeLicense } = compliance ?? {};
  // Both kinds show the two sides of the driving licence. An independent driver adds two pages of
  // the trade licence, the others an identity document.
  const papers = [
    driverLicense?.front,
    driverLicense?.back,
    ...(isIndependent
      ? [tradeLicense?.pages[0], tradeLicense?.pages[1]]
      : [identityDocument?.front, identityDocument?.back]),
  ];
  // These cases lead back to compliance even when all the papers are there.
  const isOutdated = status === "changes_requested" || draft.smartInvalidation?.pendingComplianceReconfirm;
  if (isOutdated || papers.some((paper) => !paper?.id)) return "compliance";
  // Only independent drivers are asked for payout details, and only an explicit false in
  // skipForNow settles the matter.
  return isIndependent && payout?.skipForNow !== false ? "payout" : "complete";
}
