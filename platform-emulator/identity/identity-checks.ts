import { randomBytes } from "node:crypto";
import type { Backend } from "../backend";

export type CheckStatus = "not_started" | "pending" | "approved" | "in_review" | "declined" | "expired";

/** One check of a person or a company with the vendor. */
export type IdentityCheck = {
  status: CheckStatus;
  revision: number;
  /** How often it was begun anew. */
  attempts: number;
  /** Of the session that is open. */
  token: string;
  /** What the vendor will say, and when. */
  outcome: { status: CheckStatus; at: string } | null;
  linkSentTo: string;
  linkSentAt: string | null;
};

export type CheckSubject = { organizationId: string; purpose: "driver" | "person" | "business"; personId: string };

const MAX_ATTEMPTS = 3;
/** The vendor thinks for a moment. */
const DECISION_MS = 2_000;
const REVIEW_MS = 30_000;

const keyOf = ({ organizationId, purpose, personId }: CheckSubject) =>
  `identity-check/${organizationId}/${purpose}/${personId}`;
const sessionKey = (token: string) => `identity-session/${token}`;

/** The identity checks that the platform has with its vendor. */
export function identityChecks({ store, clock }: Pick<Backend, "store" | "clock">) {
  function find(subject: CheckSubject): IdentityCheck {
    // How far a company has come is asked for by these.
    const approvedKey = `identity-approved/${subject.organizationId}/${subject.personId}`;
    const check = (store.values.get(keyOf(subject)) as IdentityCheck | undefined) ?? {
      status: store.values.get(approvedKey) === true ? "approved" : "not_started",
      revision: 1,
      attempts: 0,
      token: "",
      outcome: null,
      linkSentTo: "",
      linkSentAt: null,
    };
    if (!check.outcome || Date.parse(check.outcome.at) > clock.now().getTime()) return check;
    const { status, at } = check.outcome;
    if (status === "approved") store.values.set(approvedKey, true);
    // What a person has to look at is declined in the end: the picture was not sharp.
    const declinedAt = new Date(Date.parse(at) + REVIEW_MS).toISOString();
    const outcome = status === "in_review" ? ({ status: "declined", at: declinedAt } as const) : null;
    return save(subject, { ...check, status, outcome, revision: check.revision + 1 });
  }

  function save(subject: CheckSubject, check: IdentityCheck): IdentityCheck {
    store.values.set(keyOf(subject), check);
    return check;
  }

  const mayRetry = ({ attempts }: IdentityCheck) => attempts < MAX_ATTEMPTS;

  return {
    find,
    save,
    mayRetry,

    /** Opens a session with the vendor, or takes up the open one. */
    begin(subject: CheckSubject): IdentityCheck {
      const check = find(subject);
      if (check.status === "pending") return check;
      const token = randomBytes(18).toString("base64url");
      store.values.set(sessionKey(token), subject);
      return save(subject, { ...check, status: "pending", token, attempts: check.attempts + 1 });
    },

    subjectOf: (token: string) => store.values.get(sessionKey(token)) as CheckSubject | undefined,

    /** What somebody has done on the vendor's page. */
    decide(subject: CheckSubject, status: CheckStatus): void {
      const at = new Date(clock.now().getTime() + DECISION_MS).toISOString();
      save(subject, { ...find(subject), outcome: { status, at } });
    },
  };
}
