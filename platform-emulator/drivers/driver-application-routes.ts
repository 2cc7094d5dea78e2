/*
 * Serves the REST routes by which a person fills in, submits and follows an application to drive.
 * Patches are merged into a stored draft, and submitting either shows a request to the fleets or
 * checks that an independent driver has everything ready. The application and the join request are
 * separate records, tied together by the user's id. Handlers refuse by throwing, and they do so
 * before they save, so a refused call leaves the draft as it was. Changes to a join request go
 * through one helper, which stores it and tells the fleets.
 */
import { randomUUID } from "node:crypto";
import { EMPLOYMENT_TYPES, REST_BODY_SCHEMAS } from "#sdk/forms";
import { buildFleetJoinTopic } from "#sdk/gateway";
import { admissionRecords } from "../admission/admission-records";
import type { Backend } from "../backend";
import { identityChecks } from "../identity/identity-checks";
import { DRIVER_JOIN_REQUEST_KEY, type DriverJoinRequest } from "../rest/driver-join-requests";
import {
  forbidden,
  memberWith,
  RestRefusal,
  type RestRequest,
  type RestRoute,
  route,
  routeWithBody,
} from "../rest/rest-route";
import { letIn } from "../rest/ways-in";
import {
  type ApplicationDraft,
  type DriverApplication,
  driverApplications,
  nextStep,
  ownJoinRequestId,
} from "./driver-application";

import { payoutSetupOf } from "./driver-payout-setup";

const ROOT = "/api/driver-onboarding";

/** How somebody becomes a driver: for himself, or with a fleet that finds him. */
export function driverApplicationRoutes(backend: Backend): RestRoute[] {
  const { store, clock, accounts, events } = backend;
  const applications = driverApplications(backend);

  /** Whoever drives for himself applies for his own workspace, and for no other. */
  function find({ person, caller }: Pick<RestRequest, "person" | "caller">): DriverApplication {
    const application = applications.open(person.userId);
    // The workspace matters only once the draft says independent. Somebody who has not chosen yet,
    // or who applies to a fleet, gets through without one.
    if (application.draft.accountType === "independent" && caller?.organizationType !== "driver") {
      // No workspace at all is told apart from the wrong one: 412 asks for a choice, 403 rejects
      // the one made.
      if (!caller)
        throw new RestRefusal(412, "organization_required", "Select a workspace before continuing onboarding.");
      const message = "Active organization does not match this independent driver workspace.";
      throw new RestRefusal(403, "organization_mismatch", message);
    }
    return application;
  }

  // Adds to the stored application what is worked out on each read: the next step, the kind of
  // identity proof and the state of the join request. None of it is saved back.
  function describe(application: DriverApplication, userId: string) {
    const request = applications.joinRequest(userId);
    // Before a fleet has taken up the request there is no fleet id, and the names below stay
    // empty.
    const fleet = accounts.organization.find(({ id }) => id === request?.fleetId);
    return {
      ...application,
      currentStep: nextStep(application),
      stripeAccountId: null,
      identityMode: application.draft.accountType === "independent" ? "check" : "documents",
      joinRequest: request && {
        id: request.id,
        status: request.status,
        offer: request.offer && { ...request.offer, organizationName: String(fleet?.name ?? "") },
        activeOrganizationName: request.status === "confirmed" ? String(fleet?.name ?? "") : null,
      },
    };
  }

  const answer = (application: DriverApplication, userId: string) => ({
    draft: describe(application, userId),
    status: application.status,
    success: true,
  });

  /** The request that fleets see. Only the one who filed it is answered here. */
  function ownRequest({ person }: Pick<RestRequest, "person">): DriverJoinRequest {
    const request = applications.joinRequest(person.userId);
    if (!request) throw new RestRefusal(404, "join_request_not_found", "there is no application");
    return request;
  }

  // The gate for answering an offer. The request must be in review and carry both an offer and a
  // fleet, so confirming twice ends in a 409: the first call has already moved the status on.
  function offeredRequest(request: Pick<RestRequest, "person">): DriverJoinRequest & { fleetId: string } {
    const found = ownRequest(request);
    // Setting the fleet id again after the check gives the result a type in which it cannot be
    // null.
    if (found.status === "in_review" && found.offer && found.fleetId) return { ...found, fleetId: found.fleetId };
    throw new RestRefusal(409, "join_request_unavailable", "there is no offer any more");
  }

  // Replaces the stored request with a changed copy and stamps the time last, so a passed
  // updatedAt does not survive.
  function changeRequest(request: DriverJoinRequest, fields: Partial<DriverJoinRequest> = {}): void {
    const changed = { ...request, ...fields, updatedAt: clock.now().toISOString() };
    store.values.set(DRIVER_JOIN_REQUEST_KEY + request.id, changed);
    const fleets = accounts.organization.filter(({ type }) => type === "fleet");
    // Each organization of type fleet hears of it, not just the one named in the request, because
    // a request that is reopened or withdrawn changes what the others can take up.
    for (const { id } of fleets) events.publish(buildFleetJoinTopic(String(id)), { requestId: request.id });
  }

  // Writes the join request from scratch. A second submission keeps the id but begins anew, with
  // no offer, no messages and no fleets that have dismissed it.
  function showToFleets(userId: string, { identity, profile, training }: ApplicationDraft): void {
    const createdAt = clock.now().toISOString();
    const { postalCode = "", city = "", country = "DE" } = profile?.address ?? {};
    // The status is worked out before anything is stored, so it still sees whether an earlier
    // request exists. An applicant who named no employment types is offered for all of them, while
    // an empty list stays empty.
    changeRequest({
      id: ownJoinRequestId(userId),
      status: applications.joinRequest(userId) ? "reopened" : "pending",
      createdAt,
      updatedAt: createdAt,
      driver: {
        name: identity?.fullName ?? "",
        email: identity?.email ?? "",
        phone: String(identity?.phone ?? ""),
      },
      profile: { city, postalCode, country, distanceKm: null },
      screening: {
        employmentTypes: profile?.fleetEmploymentTypes ?? [...EMPLOYMENT_TYPES],
        licenseClasses: profile?.licenseClasses ?? [],
        licenseSince: profile?.licenseSince ?? null,
        trainingCompleted: training?.completed ?? false,
      },
      fleetId: null,
      offer: null,
      dismissedBy: [],
      messages: [],
    });
  }

  /** What an independent driver still owes before anybody looks at the application. */
  function assertComplete(application: DriverApplication, { person, caller }: Pick<RestRequest, "person" | "caller">) {
    // Builds the error and leaves the throw to the caller, so each line below shows that it ends
    // the check.
    const refuse = (code: string, message: string) => new RestRefusal(409, code, message);
    // Judged as a draft, because a submitted or approved application would count as complete and
    // one with requested changes would stop at compliance, whatever the draft holds.
    const step = nextStep({ ...application, status: "draft" });
    // Missing payout details get their own code. The other unfinished steps share one that names
    // the step.
    if (step === "payout") throw refuse("bank_details_required", "bank details are missing");
    if (step !== "complete") throw refuse("application_incomplete", `the step ${step} is not finished`);
    const organizationId = caller?.organizationId ?? "";
    // The draft merely says that the payout step was done. From here on the records of the
    // organization are asked.
    const { payoutAccount, termsAccepted, taxEvidenceRecorded } = payoutSetupOf(backend, organizationId);
    const { profile } = admissionRecords(backend).taxCaseOf(organizationId);
    // An account that is still being reviewed is enough at this point. Only a missing one stops
    // the application.
    if (payoutAccount === "missing") throw refuse("bank_details_required", "bank details are missing");
    if (!termsAccepted) throw refuse("tax_mandate_acceptance_required", "the terms are not accepted");
    if (!profile) throw refuse("tax_profile_incomplete", "tax details are missing");
    if (!taxEvidenceRecorded) throw refuse("tax_evidence_required", "a tax letter is missing");
    // The check must belong to this person as a driver in this organization, so one passed for
    // another purpose does not count.
    const check = identityChecks(backend).find({ organizationId, purpose: "driver", personId: person.userId });
    if (check.status !== "approved") throw refuse("identity_check_required", "the identity check is not passed");
  }

  return [
    route("GET", ROOT, (request) => answer(find(request), request.person.userId)),

    routeWithBody("PATCH", ROOT, REST_BODY_SCHEMAS.driverOnboardingDraft, (request) => {
      const { userId } = request.person;
      // The underscored field is an instruction and not part of the application, so it is taken
      // out before the merge.
      const { _clearSmartInvalidation, ...patch } = request.body;
      const isChoosing = patch.accountType !== undefined;
      // A patch that sets the account type skips the workspace check. Otherwise somebody with an
      // independent draft and the wrong workspace could not change the choice that locks him out.
      const application = isChoosing ? applications.open(userId) : find(request);
      // Once handed in, the draft is closed to patches until changes are requested or the driver
      // leaves the fleet route.
      if (application.status !== "draft" && application.status !== "changes_requested") {
        throw new RestRefusal(409, "application_submitted", "the application is being reviewed");
      }
      const draft = merge(application.draft, patch);
      if (_clearSmartInvalidation) delete draft.smartInvalidation;
      else if (application.draft.compliance && isSomebodyElse(application.draft, draft)) {
        // The papers were handed in for another name or birth date, so the compliance step opens
        // again. A new phone number does not do this; a new surname does.
        draft.smartInvalidation = { pendingComplianceReconfirm: true };
      }
      return answer(applications.save(userId, { ...application, draft }), userId);
    }),

    routeWithBody("POST", `${ROOT}/submit`, REST_BODY_SCHEMAS.driverOnboardingSubmit, (request) => {
      const { userId } = request.person;
      // The body may carry last changes, which are merged before anything is checked.
      const draft = merge(find(request).draft, request.body);
      const application = { ...applications.open(userId), draft };
      // Both ways come before the save. If something is missing for an independent driver, the
      // throw leaves the status and the submission time untouched.
      if (draft.accountType === "fleet") showToFleets(userId, draft);
      else assertComplete(application, request);
      const submittedAt = clock.now().toISOString();
      // Keeps the draft as handed in beside the working one. The submission time is what the
      // review of an independent application is measured from.
      const saved = applications.save(userId, { ...application, submitted: draft, status: "submitted", submittedAt });
      return answer(saved, userId);
    }),

    route("GET", `${ROOT}/payout`, (request) => {
      const { organizationId } = memberWith(request, "fleetBilling");
      // The query must name the organization that the caller acts for. It is compared, not used to
      // choose one.
      if (request.query.get("organizationId") !== organizationId) throw forbidden("that is another organization");
      return { payoutSetup: payoutSetupOf(backend, organizationId), success: true };
    }),

    routeWithBody("POST", `${ROOT}/payout`, REST_BODY_SCHEMAS.driverOnboardingPayout, (request) => {
      const { userId } = request.person;
      // Skipping ends only when a payout account is known, if perhaps unverified.
      const { payoutAccount } = payoutSetupOf(backend, memberWith(request, "fleetBilling").organizationId);
      if (payoutAccount === "missing") throw new RestRefusal(409, "bank_details_required", "bank details are missing");
      const application = find(request);
      // The step counts as done only with an explicit false here; a missing value leaves an
      // independent driver at payout.
      const draft = merge(application.draft, { payout: { skipForNow: false } });
      return answer(applications.save(userId, { ...application, draft }), userId);
    }),

    route("GET", `${ROOT}/payout-requirements`, () => ({ syncErrorCode: null, requirements: {}, success: true })),

    routeWithBody("POST", `${ROOT}/join-request/confirm`, REST_BODY_SCHEMAS.driverJoinRequestAction, (request) => {
      const found = offeredRequest(request);
      letIn(backend, request.person.userId, found.fleetId, "driver");
      // The fleet id stays on the request, since the description takes the active organization's
      // name from it.
      changeRequest(found, { status: "confirmed" });
      return { finalized: true, status: "confirmed", success: true };
    }),

    routeWithBody("POST", `${ROOT}/join-request/decline`, REST_BODY_SCHEMAS.driverJoinRequestAction, (request) => {
      const found = offeredRequest(request);
      // The fleet is noted as dismissed before its id is cleared from the request, so the record
      // still tells whose offer was declined.
      const dismissedBy = [...found.dismissedBy, found.fleetId];
      changeRequest(found, { status: "reopened", fleetId: null, offer: null, dismissedBy, messages: [] });
      return { status: "reopened", success: true };
    }),

    routeWithBody(
      "POST",
      `${ROOT}/join-request/drive-independently`,
      REST_BODY_SCHEMAS.driverJoinRequestAction,
      (request) => {
        const { userId } = request.person;
        // Without a request this ends in a 404 before the draft is touched.
        changeRequest(ownRequest(request), { status: "withdrawn", fleetId: null, offer: null, messages: [] });
        // Which workspace he drives in is for him to say next.
        const { accountType: _, payout: __, ...draft } = applications.open(userId).draft;
        // With account type and payout gone, and the status back at draft, an applicant whose
        // identity and training are complete is asked for the account type next, and patches are
        // accepted again.
        applications.save(userId, { ...applications.open(userId), draft, submitted: null, status: "draft" });
        return { status: "draft", success: true };
      },
    ),

    route("GET", `${ROOT}/join-request/messages`, (request) => ({
      messages: applications.joinRequest(request.person.userId)?.messages ?? [],
      success: true,
    })),

    routeWithBody("POST", `${ROOT}/join-request/messages`, REST_BODY_SCHEMAS.driverJoinRequestMessage, (request) => {
      // Writing needs an open offer. Reading does not, and gives an empty list when there is no
      // request.
      const found = offeredRequest(request);
      const createdAt = clock.now().toISOString();
      const message = { id: randomUUID(), author: "driver" as const, message: request.body.message, createdAt };
      changeRequest(found, { messages: [...found.messages, message] });
      return { message, success: true };
    }),
  ];
}

/** Each section keeps the fields that a patch leaves out. */
function merge(draft: ApplicationDraft, patch: object): ApplicationDraft {
  // Merges one level deep. A profile with an address, patched with employment types, has both
  // afterwards, but a patch with a new address replaces the old address as a whole.
  const sections = Object.entries(patch).map(([name, value]) => {
    const current = draft[name as keyof ApplicationDraft];
    const isSection = typeof value === "object" && value !== null && typeof current === "object";
    return [name, isSection ? { ...current, ...value } : value];
  });
  // Gives a new object and leaves the old draft alone, which lets the caller compare the two.
  return { ...draft, ...Object.fromEntries(sections) };
}

/**
 * Takes name and birth date as the person. Filling in one that was empty counts as a change too.
 */
const isSomebodyElse = (before: ApplicationDraft, after: ApplicationDraft): boolean =>
  before.identity?.fullName !== after.identity?.fullName ||
  before.identity?.dateOfBirth !== after.identity?.dateOfBirth;
