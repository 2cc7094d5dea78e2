/*
 * Lists, resolves, requests and decides memberships over one group of platform addresses. A pasted
 * reference resolves either to an invitation, which can then be accepted or declined, or to a
 * workspace, whose id can go into a request for access. On the other side, members list such
 * requests and decide them by id. Schemas check the answers that callers use, and ids are encoded
 * before they enter a path.
 */
import * as z from "zod/mini";
import { encodePathSegment, requestDashboardJson } from "#app/runtime";

const text = z.nullish(z.string());

const invitationSchema = z.looseObject({
  source: z.string(),
  id: z.string(),
  organizationName: text,
  organizationType: text,
});

/**
 * A missing list becomes an empty one, so callers can go through both without a check. The default
 * stands in for undefined, not for null, which still fails.
 */
const ownMembershipsSchema = z.looseObject({
  invitations: z._default(z.array(invitationSchema), []),
  requests: z._default(z.array(z.looseObject({ organizationName: text })), []),
});

const workspaceSchema = z.looseObject({ id: z.string(), name: text, type: text });

/**
 * The kind decides which field must be present, so checking it tells callers whether invitation or
 * workspace is there.
 */
const resolvedSchema = z.looseObject({
  result: z.discriminatedUnion("kind", [
    z.looseObject({ kind: z.literal("invitation"), invitation: invitationSchema }),
    z.looseObject({ kind: z.literal("workspace"), workspace: workspaceSchema }),
  ]),
});

const joinedSchema = z.looseObject({ organizationId: z.string(), organizationType: text });

const reviewSchema = z.looseObject({
  requests: z._default(
    z.array(z.looseObject({ id: z.string(), source: text, name: text, phoneNumber: text, email: text })),
    [],
  ),
});

/**
 * Trimming comes before the length checks: "  " becomes "" and fails the minimum of 1, while " abc
 * " counts as 3 characters.
 */
const referenceBody = z.strictObject({ reference: z.string().check(z.trim(), z.minLength(1), z.maxLength(1024)) });
const accessBody = z.strictObject({ workspaceId: z.string().check(z.trim(), z.minLength(6), z.maxLength(256)) });

export type MembershipInvitation = z.output<typeof invitationSchema>;
export type MembershipWorkspaces = z.output<typeof ownMembershipsSchema>;
export type MembershipReference = z.output<typeof resolvedSchema>["result"];
export type AccessRequestForReview = z.output<typeof reviewSchema>["requests"][number];
export type AccessDecision = "approve" | "reject";

const ROOT = "/api/membership";

/** The user's open invitations, and the workspaces that the user has asked to join. */
export function listMembershipWorkspaces(signal?: AbortSignal): Promise<MembershipWorkspaces> {
  return requestDashboardJson({ method: "GET", path: ROOT, responseSchema: ownMembershipsSchema, signal });
}

/** Finds what a pasted link, code or workspace id stands for. */
export async function resolveMembershipReference(reference: string): Promise<MembershipReference> {
  const { result } = await requestDashboardJson({
    method: "POST",
    path: `${ROOT}/resolve`,
    body: { reference },
    requestSchema: referenceBody,
    responseSchema: resolvedSchema,
  });
  // Unwrapped, so callers can branch on the kind directly.
  return result;
}

/**
 * Answers nothing but success: the response may have any shape. The id is trimmed and must then
 * have 6 to 256 characters.
 */
export async function requestWorkspaceAccess(workspaceId: string): Promise<void> {
  await requestDashboardJson({
    method: "POST",
    path: `${ROOT}/access-requests`,
    body: { workspaceId },
    requestSchema: accessBody,
    responseSchema: z.unknown(),
  });
}

type InvitationKey = Pick<MembershipInvitation, "source" | "id">;

/**
 * Source and id together name an invitation. Each is encoded on its own, so a slash within one
 * cannot add a piece to the path; an empty source is refused before anything is sent.
 */
const invitationPath = ({ source, id }: InvitationKey) =>
  `${ROOT}/invitations/${encodePathSegment(source)}/${encodePathSegment(id)}`;

/** Joins, and tells which organization it was. */
export async function acceptMembershipInvitation(invitation: InvitationKey) {
  // The path is built inside the async function, so a refused id reaches the caller as a rejected
  // promise, not as a throw.
  const path = `${invitationPath(invitation)}/accept`;
  return requestDashboardJson({ method: "POST", path, responseSchema: joinedSchema });
}

/**
 * Unlike accepting, this returns nothing, since no organization has been joined.
 */
export async function declineMembershipInvitation(invitation: InvitationKey): Promise<void> {
  const path = `${invitationPath(invitation)}/decline`;
  await requestDashboardJson({ method: "POST", path, responseSchema: z.unknown() });
}

/** Who asks to join the open organization. */
export async function listAccessRequestsForReview(signal?: AbortSignal): Promise<AccessRequestForReview[]> {
  const path = `${ROOT}/access-requests/review`;
  return (await requestDashboardJson({ method: "GET", path, responseSchema: reviewSchema, signal })).requests;
}

export async function decideAccessRequest(requestId: string, decision: AccessDecision): Promise<void> {
  // The decision becomes a piece of the path.
  if (decision !== "approve" && decision !== "reject") throw new Error("Invalid access request decision");
  // The request "r/1" with "approve" ends in access-requests/r%2F1/approve.
  const path = `${ROOT}/access-requests/${encodePathSegment(requestId)}/${decision}`;
  await requestDashboardJson({ method: "POST", path, responseSchema: z.unknown() });
}
