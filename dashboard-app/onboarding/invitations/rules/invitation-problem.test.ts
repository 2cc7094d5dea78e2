/*
 * Pins how failures of different shapes map to a problem: codes at three depths, codes matched by
 * a part, plain messages, and errors that already carry their problem.
 */
import { expect, it } from "vitest";
import { InvitationError, invitationProblem } from "./invitation-problem";

// The 503 row has a message but must stay generic: the check for unanswered requests comes before
// the message is used.
it.each([
  [{ code: "organization:invitation_expired" }, { key: "expired" }],
  [{ body: { code: "organization:invitation_already_accepted" } }, { key: "alreadyAccepted" }],
  [{ error: { body: { code: "organization:invitation_not_found" } } }, { key: "missingInvitation" }],
  [{ code: "EMAIL_VERIFICATION_REQUIRED" }, { key: "requiresEmailVerification" }],
  [new Error("You are not the recipient of it"), { key: "wrongAccount" }],
  [{ code: "OTHER", message: " Too late " }, { text: "Too late" }],
  [{ message: " " }, { key: "generic" }],
  [{ status: 503, message: "Unavailable" }, { key: "generic" }],
  [undefined, { key: "generic" }],
  [new InvitationError({ key: "alreadyHandled" }), { key: "alreadyHandled" }],
])("%o means %o", (error, problem) => expect(invitationProblem(error)).toEqual(problem));
