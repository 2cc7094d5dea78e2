/*
 * Plays the vendor's page on which somebody goes through an identity check. The token in the path
 * leads to the subject; at first the page shows a button for each ending, and pressing one loads
 * the same path with `?end=`, which notes the outcome and tells the framing page. The outcome
 * takes effect only a moment later, when the check is next looked up.
 */
import { pageFrame } from "../auth/page-frame";
import type { Backend } from "../backend";
import { type CheckStatus, identityChecks } from "./identity-checks";

/** The ways in which a check can end, with what the vendor's page tells the one that frames it. */
const ENDINGS: Record<string, { label: string; status?: CheckStatus; event: object }> = {
  approved: { label: "Show ID and face", status: "approved", event: { type: "didit:completed" } },
  declined: { label: "Show an expired ID", status: "declined", event: { type: "didit:completed" } },
  review: { label: "Show a blurred ID", status: "in_review", event: { type: "didit:completed" } },
  camera: { label: "Refuse the camera", event: { type: "didit:error", data: { type: "cameraAccessDenied" } } },
  expired: {
    label: "Wait too long",
    status: "expired",
    event: { type: "didit:error", data: { type: "sessionExpired" } },
  },
  cancelled: { label: "Cancel", event: { type: "didit:cancelled" } },
};

/** The vendor's page for a session, at `/identity-check/session/<token>`. `?end=approved` is what its button does. */
export function answerIdentityPage(backend: Backend, request: Request): Response | null {
  const { pathname, searchParams } = new URL(request.url);
  // One more part may stand before `session`, as in `/identity-check/xy/session/abc`, and is
  // ignored.
  const [, token = ""] = /^\/identity-check\/(?:[\w-]+\/)?session\/([\w-]+)\/?$/.exec(pathname) ?? [];
  const checks = identityChecks(backend);
  const subject = checks.subjectOf(token);
  // Covers a path that doesn't fit as well as an unknown token.
  if (!subject) return null;

  const ending = ENDINGS[searchParams.get("end") ?? ""];
  // Refusing the camera and cancelling carry no status: the framing page hears of them, but the
  // check stays as it was.
  if (ending?.status) checks.decide(subject, ending.status);
  const buttons = Object.entries(ENDINGS).map(
    ([name, { label }]) => `<button name="end" value="${name}">${label}</button>`,
  );
  const body = ending
    ? `<p>You can close this page.</p><script>parent.postMessage(${JSON.stringify(ending.event)}, "*")</script>`
    : `<form>${buttons.join("")}</form>`;
  const page = pageFrame({ title: "Confirm your identity", body });
  return new Response(page, { headers: { "content-type": "text/html; charset=utf-8" } });
}
