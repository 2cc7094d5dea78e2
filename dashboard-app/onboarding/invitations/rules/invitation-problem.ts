import { isUnanswered } from "#app/runtime/queries";

/** Why an invitation could not be accepted: a text of the catalog, or the service's own words. */
export type InvitationProblem =
  | {
      key:
        | "missingInvitation"
        | "expired"
        | "alreadyAccepted"
        | "requiresEmailVerification"
        | "wrongAccount"
        | "alreadyHandled"
        | "missingOrganization"
        | "generic";
    }
  | { text: string };

/** A failure with a text of the catalog. */
export class InvitationError extends Error {
  override readonly name = "InvitationError";
  constructor(readonly problem: InvitationProblem) {
    super("key" in problem ? problem.key : problem.text);
  }
}

const PROBLEMS = new Map<string, InvitationProblem>([
  ["organization:invitation_not_found", { key: "missingInvitation" }],
  ["organization:invitation_expired", { key: "expired" }],
  ["organization:invitation_already_accepted", { key: "alreadyAccepted" }],
  ["YOU_ARE_NOT_THE_RECIPIENT_OF_THE_INVITATION", { key: "wrongAccount" }],
]);

type Failure = { code?: unknown; body?: { code?: unknown }; error?: unknown; message?: unknown };
const toFailure = (error: unknown): Failure => (typeof error === "object" && error !== null ? error : {});

/** The auth service tells its code in the error, in its body, or in an error inside. */
export function invitationErrorCode(error: unknown): string | undefined {
  const { code, body, error: inner } = toFailure(error);
  if (typeof code === "string") return code;
  if (typeof body?.code === "string") return body.code;
  return inner ? invitationErrorCode(inner) : undefined;
}

export function invitationProblem(error: unknown): InvitationProblem {
  if (error instanceof InvitationError) return error.problem;
  const code = invitationErrorCode(error) ?? "";
  const known = PROBLEMS.get(code);
  if (known) return known;
  if (code.toLowerCase().includes("email_verification")) return { key: "requiresEmailVerification" };
  // What a broken line says is of no use to anybody.
  if (isUnanswered(error)) return { key: "generic" };
  const { message } = toFailure(error);
  const text = typeof message === "string" ? message.trim() : "";
  if (text.includes("recipient")) return { key: "wrongAccount" };
  return text ? { text } : { key: "generic" };
}
