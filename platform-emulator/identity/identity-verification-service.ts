/*
 * Answers the calls about identity checks and takes in those of the company register. The calls
 * here first settle who asks and whom the check is about, then look up the stored check and put it
 * into the form of the answer. Looking up is not mere reading: an outcome that has come due is
 * applied then and raises the revision. Starting a check therefore demands that the client knows
 * the current revision, and leads either to a session address in the answer or to a link by email.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { IDENTITY_CHECK_ORIGIN } from "#sdk/addresses";
import {
  type IdentityVerificationService,
  IdentityVerificationStatus as Status,
  IdentityVerificationSubject as Subject,
  VerificationDelivery,
  type VerificationSubject,
} from "#sdk/gen/payments/v1/identity_verification_pb";
import { admissionRecords, isRegisteredForm } from "../admission/admission-records";
import { takesIdentityCheck } from "../admission/identity-checks";
import { languageOf } from "../auth/user-language";
import type { Backend } from "../backend";
import { callerIn, callerWith } from "../rpc/caller-context";
import { forbidden, invalid } from "../rpc/refusal";
import { companyRegisterMethods } from "./company-register";
import { type CheckStatus, type CheckSubject, type IdentityCheck, identityChecks } from "./identity-checks";

/**
 * Goes out with each state and has to come back unchanged when a check is started.
 */
export const IDENTITY_ENVIRONMENT = "sandbox";

/**
 * Typed over every `CheckStatus`, so a new one doesn't compile until it has its counterpart here.
 */
const STATUSES: Record<CheckStatus, Status> = {
  not_started: Status.NOT_STARTED,
  pending: Status.PENDING,
  approved: Status.PROVIDER_APPROVED,
  in_review: Status.IN_REVIEW,
  declined: Status.DECLINED,
  expired: Status.EXPIRED,
};

/**
 * A start that names another version is aborted. Changing this together with the texts makes
 * people read the new notice before they go on.
 */
const NOTICE_VERSION = "2026-03";
const NOTICES = {
  en: "Didit checks your ID and compares it with your face. Trovela gets the result, your name and your date of birth.\nThe pictures are deleted after 30 days.",
  de: "Didit prüft Ihren Ausweis und vergleicht ihn mit Ihrem Gesicht. Trovela erhält das Ergebnis, Ihren Namen und Ihr Geburtsdatum.\nDie Bilder werden nach 30 Tagen gelöscht.",
};

/** What a person reads before the check, in German unless English is asked for. */
export function identityNotice(locale: string) {
  // `en-GB` gives English; `fr` gives German.
  const language = locale.startsWith("en") ? "en" : "de";
  return { version: NOTICE_VERSION, text: NOTICES[language], locale: language };
}

/** Checks with the vendor who people are. */
export function identityVerificationMethods(
  backend: Backend,
): Partial<ServiceImpl<typeof IdentityVerificationService>> {
  const checks = identityChecks(backend);

  const describe = (check: IdentityCheck) => ({
    status: STATUSES[check.status],
    recordRevision: String(check.revision),
    environment: IDENTITY_ENVIRONMENT,
    retryAvailable: checks.mayRetry(check),
  });

  type Asked = { subject?: VerificationSubject | undefined; organizationId: string; expectedActorId: string };

  /** Whom the caller may have checked: drivers themselves, the people of a fleet by those who run it. */
  function subjectOf({ subject, organizationId, expectedActorId }: Asked, context: HandlerContext): CheckSubject {
    // Drivers need no permission because the check is about themselves: a `personId` in their
    // request is ignored in favour of their own user id.
    const isDriver = subject?.purpose === Subject.INDEPENDENT_DRIVER;
    const caller = isDriver
      ? callerIn(context, organizationId)
      : callerWith(context, "fleetAdministration", organizationId);
    if (caller.userId !== expectedActorId) throw forbidden("somebody else is signed in");
    const ownOrganization = { organizationId: caller.organizationId };
    if (isDriver) return { ...ownOrganization, purpose: "driver", personId: caller.userId };
    // The organization alone names this check, so there is one for each company and no person in
    // its key.
    if (subject?.purpose === Subject.FLEET_BUSINESS) return { ...ownOrganization, purpose: "business", personId: "" };
    // Only the people of a fleet are left here, and they must be named. A request without a
    // subject also ends here, after the permission check.
    if (subject?.purpose !== Subject.FLEET_PERSON || !subject.personId) throw invalid("say who is to be checked");
    return { ...ownOrganization, purpose: "person", personId: subject.personId };
  }

  return {
    ...companyRegisterMethods(backend),

    listFleetIdentityVerifications: ({ organizationId: asked, expectedActorId, locale }, context) => {
      const { organizationId, userId } = callerWith(context, "fleetAdministration", asked);
      if (userId !== expectedActorId) throw forbidden("somebody else is signed in");
      const records = admissionRecords(backend);
      const { saved, profile } = records.companyOf(organizationId);
      // Until the company's data is saved with a registered legal form, no company check is asked
      // for and `business` stays undefined.
      const needsCompanyCheck = saved && isRegisteredForm(profile?.legalForm ?? "");
      // The caller's own address, compared with that of each person below to mark which of them is
      // signed in.
      const email = emailOf(backend, { organizationId, purpose: "person", personId: userId });
      return {
        required: true,
        business: needsCompanyCheck
          ? describe(checks.find({ organizationId, purpose: "business", personId: "" }))
          : undefined,
        businessNotice: identityNotice(locale),
        people: records
          .peopleOf(organizationId)
          .persons.filter(takesIdentityCheck)
          .map((person) => {
            const check = checks.find({ organizationId, purpose: "person", personId: person.id });
            const { firstName, lastName, representative, ownershipBasisPoints } = person;
            return {
              ...{ personId: person.id, firstName, lastName, representative, ownershipBasisPoints },
              state: describe(check),
              emailHint: person.email && maskEmail(person.email),
              linkSentTo: check.linkSentTo,
              linkSentAt: check.linkSentAt ? timestampFromDate(new Date(check.linkSentAt)) : undefined,
              currentUser: person.email !== "" && person.email === email,
            };
          }),
        personNotice: identityNotice(locale),
        registrySearchAvailable: true,
      };
    },

    // Asking may itself move the check on, so a client that asks repeatedly gets to see the
    // vendor's decision.
    getIdentityVerification: (request, context) => ({
      required: true,
      state: describe(checks.find(subjectOf(request, context))),
      notice: identityNotice(request.locale),
    }),

    startIdentityVerification: (request, context) => {
      const subject = subjectOf(request, context);
      // A client that saw revision 1 while the check was pending finds 2 here once the vendor has
      // decided. It is then turned away below and has to read the state again.
      const known = checks.find(subject);
      const isCurrent =
        request.expectedRecordRevision === String(known.revision) &&
        request.expectedEnvironment === IDENTITY_ENVIRONMENT &&
        request.noticeVersion === NOTICE_VERSION;
      if (!isCurrent) throw new ConnectError("the check has moved on", Code.Aborted);
      if (!request.noticeAcknowledged) throw invalid("the notice must be acknowledged");
      // Declined and expired checks may begin anew; these two may not. A check in review turns to
      // declined later and can be started again then.
      if (known.status === "approved" || known.status === "in_review") {
        throw new ConnectError("the check is over", Code.FailedPrecondition);
      }
      // A pending check passes even with no attempts left, since `begin` takes up its open session
      // without counting. Otherwise three attempts are the limit: once the third has been
      // declined, `attempts` is 3 and a fourth start is refused.
      if (known.status !== "pending" && !checks.mayRetry(known)) {
        throw new ConnectError("no attempts are left", Code.ResourceExhausted);
      }
      // Comes after all refusals because it may use up an attempt.
      const check = checks.begin(subject);
      const sessionUrl = `${IDENTITY_CHECK_ORIGIN}/session/${check.token}`;
      // Any delivery but email gets the address and the token in the answer. With email both are
      // left out, and the client learns only the masked recipient.
      if (request.delivery !== VerificationDelivery.EMAIL) {
        return { state: describe(check), sessionUrl, sessionToken: check.token };
      }
      return { state: describe(check), linkSentTo: sendLink(subject, sessionUrl) };
    },
  };

  // The session is open by now. When no address is known, this throws and the check stays pending,
  // so the next start takes up the same session.
  function sendLink(subject: CheckSubject, url: string): string {
    const email = emailOf(backend, subject);
    if (!email) throw invalid("no address is known");
    const language = languageOf(backend.accounts.user.find((row) => row.email === email));
    const subjects = { de: "Identität bestätigen", en: "Confirm your identity" };
    backend.deliver({ to: email, kind: "email", subject: subjects[language], text: url });
    const linkSentTo = maskEmail(email);
    // Looks the check up again because `save` replaces the whole record. Only the masked address
    // is kept with it.
    checks.save(subject, { ...checks.find(subject), linkSentTo, linkSentAt: backend.clock.now().toISOString() });
    return linkSentTo;
  }
}

/**
 * Keeps the first character and the domain: a mailbox called `nora` shows as `n•••`. The number of
 * dots is fixed, so the length of the name stays hidden. Text without an `@` is returned as it is.
 */
const maskEmail = (email: string) => email.replace(/^(.).*(?=@)/, "$1•••");

/**
 * Looks among the people of the fleet first. An empty address there counts as the answer; the
 * accounts are asked only when no such person, or no address at all, is on record.
 */
function emailOf(backend: Backend, { organizationId, personId }: CheckSubject): string {
  const person = admissionRecords(backend)
    .peopleOf(organizationId)
    .persons.find(({ id }) => id === personId);
  return person?.email ?? String(backend.accounts.user.find(({ id }) => id === personId)?.email ?? "");
}
