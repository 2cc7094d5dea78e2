/*
 * Handles joining an organization by invitation or by a request that its managers decide on. A
 * pasted reference is cut down to a code, id or short name and resolved first as an invitation,
 * then as a workspace; accepting an invitation or filing a request follows as a separate call.
 * Accepted invitations and approved requests both end in the same function that lets somebody in.
 * The organizations, members and users come from the backend's shared tables, which are searched
 * anew on each request.
 */
import { z } from "zod";
import type { OrganizationRole } from "#auth-config";
import type { Backend } from "../backend";
import { hasPermission } from "../rpc/caller-context";
import { closeAccessRequest, listAccessRequests, requestAccess } from "./access-requests";
import { type Invitation, invitationsTo } from "./invitations";
import { fleetOfJoinCode } from "./join-link";
import { describeOrganization } from "./onboarding-status";
import {
  forbidden,
  memberOf,
  notFound,
  RestRefusal,
  type RestRequest,
  type RestRoute,
  route,
  routeWithBody,
} from "./rest-route";
import { letIn } from "./ways-in";

/**
 * Trimming comes before the length check, so a reference of blanks is refused as too short.
 */
const resolveBody = z.strictObject({ reference: z.string().trim().min(1).max(1024) });
const accessBody = z.strictObject({ workspaceId: z.string().trim().min(6).max(256) });

/** How people come into the organizations of others: by invitation, or by asking. */
export function membershipRoutes(backend: Backend): RestRoute[] {
  const { accounts } = backend;
  const organization = (id: unknown) => accounts.organization.find((row) => row.id === id);

  const describeInvitation = ({ source, id, organizationId }: Invitation) => {
    // A row that can't be found is described as an empty one instead of failing the whole list.
    const { name, type } = describeOrganization(organization(organizationId) ?? {});
    return { source, id, organizationName: name, organizationType: type };
  };

  /** The organization that an id, a short name or a join code names; private and closed ones can't be joined. */
  const findWorkspace = (reference: string) => {
    const joined = fleetOfJoinCode(backend, reference);
    // A join code goes first; only if it leads to no organization is the text compared with ids
    // and short names.
    const found = organization(joined) ?? accounts.organization.find((row) => [row.id, row.slug].includes(reference));
    // An organization without members counts as closed. If nothing was found, the id is undefined
    // and no member matches, so both cases end in the same 404.
    const isOpen = accounts.member.some(({ organizationId }) => organizationId === found?.id);
    if (!isOpen || (found?.type !== "business" && found?.type !== "fleet")) throw notFound("workspace");
    const { id, name, type } = describeOrganization(found);
    // The source is kept with the request, so that reviewers see whether the link or the id was
    // used.
    return { id, name, type, source: joined ? ("join_link" as const) : ("workspace_id" as const) };
  };

  const answerInvitation = (request: RestRequest, status: "accepted" | "rejected") => {
    const { source, id } = request.params;
    // The id is passed as the code too, which lets somebody with an unconfirmed address or number
    // answer the invitation he was sent. The search then checks both source and id, because a
    // confirmed user gets his other open invitations back as well.
    const invitation = invitationsTo(backend, request.person.userId, id).find(
      (entry) => entry.source === source && entry.id === id,
    );
    if (!invitation) throw notFound("invitation");
    // Changes the stored status at once, so the same invitation can't be answered again.
    invitation.answer(status);
    return invitation;
  };

  // Either permission will do, since both fleets and businesses review their requests here.
  const reviewer = (request: RestRequest) => {
    const caller = memberOf(request);
    if (hasPermission(caller, "fleetAdministration") || hasPermission(caller, "businessManagement")) return caller;
    throw forbidden();
  };

  return [
    route("GET", "/api/membership", ({ person: { userId } }) => ({
      invitations: invitationsTo(backend, userId).map(describeInvitation),
      requests: listAccessRequests(backend)
        .filter((request) => request.userId === userId)
        .map(({ id, organizationId }) => ({ id, organizationName: organization(organizationId)?.name })),
    })),

    routeWithBody("POST", "/api/membership/resolve", resolveBody, ({ person, body }) => {
      // A join parameter wins; otherwise the last part of the path counts, without its query:
      // "/de/accept-invite/abc?x=1" gives "abc", and a bare code stays as it is.
      const reference = referenceIn(body.reference);
      // Compared once more by id, since the list may hold invitations other than the one named.
      const invitation = invitationsTo(backend, person.userId, reference).find(({ id }) => id === reference);
      if (invitation) return { result: { kind: "invitation", invitation: describeInvitation(invitation) } };
      const { name, type } = findWorkspace(reference);
      // Whoever asks with a fleet's link goes on naming the link, so that the fleet sees where he came from.
      return { result: { kind: "workspace", workspace: { id: reference, name, type } } };
    }),

    routeWithBody("POST", "/api/membership/access-requests", accessBody, ({ person: { userId }, body }) => {
      // Looks the workspace up again, as the id sent here may be a join code, an id or a short
      // name.
      const { id: organizationId, source } = findWorkspace(body.workspaceId);
      if (accounts.member.some((row) => row.userId === userId && row.organizationId === organizationId)) {
        throw new RestRefusal(409, "already_member", "you are a member of this workspace already");
      }
      const { id } = requestAccess(backend, { userId, organizationId, source });
      return { id, success: true };
    }),

    route("POST", "/api/membership/invitations/{source}/{id}/accept", (request) => {
      // Throws before anybody is let in if the invitation is unknown, expired or answered. The
      // role comes from the invitation and not from the request.
      const { organizationId, role } = answerInvitation(request, "accepted");
      letIn(backend, request.person.userId, organizationId, role);
      return { organizationId, organizationType: organization(organizationId)?.type, success: true };
    }),

    route("POST", "/api/membership/invitations/{source}/{id}/decline", (request) => {
      answerInvitation(request, "rejected");
      return { success: true };
    }),

    route("GET", "/api/membership/access-requests/review", (request) => {
      const { organizationId } = reviewer(request);
      const requests = listAccessRequests(backend).filter((entry) => entry.organizationId === organizationId);
      return {
        requests: requests.flatMap(({ id, userId, source, createdAt }) => {
          const user = accounts.user.find((row) => row.id === userId);
          // A request whose user no longer exists is left out of the list.
          if (!user) return [];
          const { name, email, phoneNumber } = user;
          return { id, source, name, email, phoneNumber: phoneNumber ?? null, createdAt };
        }),
      };
    }),

    route("POST", "/api/membership/access-requests/{id}/{decision}", (request) => {
      const { organizationId, organizationType } = reviewer(request);
      const { id, decision } = request.params;
      const filed = listAccessRequests(backend).find((entry) => entry.id === id);
      // An unknown id gives undefined, which differs from the caller's organization too. Requests
      // of others and missing ones thus look the same.
      if (filed?.organizationId !== organizationId) throw notFound("access request");
      // The path takes any word as the decision, so others have to be turned away before one is
      // treated as a rejection.
      if (decision !== "approve" && decision !== "reject") throw notFound("decision");
      // The requester doesn't choose his role: a fleet gets a driver, any other organization a
      // plain member.
      const role: OrganizationRole = organizationType === "fleet" ? "driver" : "member";
      if (decision === "approve") letIn(backend, filed.userId, organizationId, role);
      else closeAccessRequest(backend, filed);
      return { success: true };
    }),
  ];
}

/** What somebody pastes may be a whole link. */
const referenceIn = (text: string) =>
  /[?&]join=([^&#]+)/.exec(text)?.[1] ??
  text
    .replace(/[?#].*$/, "")
    .split("/")
    .filter(Boolean)
    .at(-1) ??
  "";
