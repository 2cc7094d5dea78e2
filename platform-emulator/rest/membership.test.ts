/*
 * Runs the ways into a workspace against one started platform: e-mail and phone invitations, join
 * links with the fleet's consent, and the cases in which each must fail. The tests share that
 * platform and its outbox, and they change who belongs where, so their order matters: the first
 * two expect the untouched seed data, from which later ones move Jana, Nora and Holger on. Codes
 * that users receive are read from the outbox's newest entry, right after the call that sent it.
 */
import { afterAll, beforeAll, expect, it } from "vitest";
import { type Platform, SEED_PASSWORD, startPlatform } from "../index";
import { restFor } from "../testing/rest";
import { cookieOf, postAuth, signInOnDesktop } from "../testing/sign-in";

let platform: Platform;
// Started once for the whole suite; a membership won in one test is still there in the next.
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

// Each row gives the account, its organizations in order, the types it still lacks and the kind of
// workspace that opens first.
it.each([
  ["jana.hoffmann", ["org-hoffmann"], ["business", "fleet", "driver"], "customer:personal"],
  ["karsten.bergmann", ["org-bergmann"], ["personal", "fleet", "driver"], "customer:business"],
  ["sabine.kessler", ["org-rheinland", "org-kessler"], ["business", "driver"], "fleet-control"],
  ["anton.weber", ["org-rheinland"], ["personal", "business", "fleet", "driver"], "fleet-driver"],
  ["emre.yildiz", ["org-yildiz"], ["personal", "business", "fleet"], "driver:independent"],
])("tells %s the workspaces %o", async (name, ids, missingOrgTypes, workspaceType) => {
  const call = await restFor(platform, `${name}@trovela.example`);
  const { status, body } = await call("GET", "/api/users/me/onboarding");
  expect(status).toBe(200);
  // Compared in order, because the first organization is also expected to be the active one below.
  expect(body.organizations.map(({ id }: { id: string }) => id)).toEqual(ids);
  const startupIntent = { type: "workspace", organizationId: ids[0], workspaceType };
  expect(body).toMatchObject({ activeOrganizationId: ids[0], missingOrgTypes, startupIntent });
});

it("lets somebody new choose a first workspace", async () => {
  const call = await restFor(platform, "nora.lindner@trovela.example");
  expect((await call("GET", "/api/users/me/onboarding")).body).toMatchObject({
    organizations: [],
    activeOrganizationId: null,
    missingOrgTypes: ["personal", "business", "fleet", "driver"],
    startupIntent: { type: "workspace-select" },
  });
  // Without any organization, the refusal is about the missing workspace and not about a missing
  // role.
  expect(await call("GET", "/api/fleet/join-link")).toMatchObject({
    status: 412,
    body: { code: "organization_required" },
  });
});

it("lets somebody into a workspace by invitation", async () => {
  const jana = await restFor(platform, "jana.hoffmann@trovela.example");
  // The blanks, the path and the query all have to be stripped until "invitation-jana-bergmann" is
  // left.
  const { body: found } = await jana("POST", "/api/membership/resolve", {
    reference: " https://trovela.example/de/accept-invite/invitation-jana-bergmann?x=1 ",
  });
  const { source, id } = found.result.invitation;
  expect(await jana("POST", `/api/membership/invitations/${source}/${id}/accept`)).toMatchObject({
    body: { organizationId: "org-bergmann", organizationType: "business" },
  });
  const { body } = await jana("GET", "/api/users/me/onboarding");
  // The match also fixes the length, so Jana has exactly two organizations, her own still first.
  expect(body.organizations).toMatchObject([{ role: "owner" }, { id: "org-bergmann", role: "operator" }]);
  // An answered invitation is no longer pending and therefore can't be found a second time.
  expect((await jana("POST", `/api/membership/invitations/${source}/${id}/accept`)).status).toBe(404);
});

it("invites people by their mobile number", async () => {
  const [holger, emre] = await Promise.all(
    ["holger.lahn", "emre.yildiz"].map((name) => restFor(platform, `${name}@trovela.example`)),
  );
  // This narrows the types; the mapped array has one client per name.
  if (!holger || !emre) throw new Error("Nobody is there");
  const request = { phone: "+49 221 55501008", role: "driver", channels: ["sms"], language: "de" };
  const { invite } = (await holger("POST", "/api/fleet/phone-membership-invites", request)).body;
  expect(invite).toMatchObject({ status: "pending", deliveryStatus: { sms: "delivered", whatsapp: "not_requested" } });
  // The number was entered with blanks, but the message goes to it without them.
  expect(platform.outbox.at(-1)).toMatchObject({ to: "+4922155501008", subject: "Lahn Kurier GmbH lädt Sie ein" });
  const resend = () => holger("POST", `/api/fleet/phone-membership-invites/${invite.id}/resend`);
  // The invitation itself counts as a delivery, so sending again at once is too early.
  expect(await resend()).toMatchObject({ status: 429, body: { code: "rate_limited" } });

  // No code is handed over here: the invitation shows up because Emre's confirmed number is the
  // invited one.
  const [invitation] = (await emre("GET", "/api/membership")).body.invitations;
  expect(invitation).toMatchObject({ source: "phone", organizationName: "Lahn Kurier GmbH" });
  expect((await emre("POST", `/api/membership/invitations/phone/${invitation.id}/accept`)).status).toBe(200);
  // Expects a single invite for the fleet, so this has to run before the tests below that invite
  // more people by phone.
  expect((await holger("GET", "/api/fleet/phone-membership-invites")).body.invitations).toMatchObject([
    { status: "accepted" },
  ]);
});

it("lets somebody new in by the link that went to his phone, and nobody by the id that the fleet sees", async () => {
  const [holger, nora] = await Promise.all(
    ["holger.lahn", "nora.lindner"].map((name) => restFor(platform, `${name}@trovela.example`)),
  );
  if (!holger || !nora) throw new Error("Nobody is there");
  const request = { phone: "+49 155 5550 2277", role: "driver" };
  const { invite } = (await holger("POST", "/api/fleet/phone-membership-invites", request)).body;
  const accept = (id: string) => nora("POST", `/api/membership/invitations/phone/${id}/accept`);
  // The fleet's answer carries the invite's id, while accepting asks for the code, which travels
  // in the message alone.
  expect((await accept(invite.id)).status).toBe(404);
  // The whole text of the message serves as reference; the code is picked out of the link inside
  // it.
  const { body } = await nora("POST", "/api/membership/resolve", { reference: platform.outbox.at(-1)?.text });
  expect(body.result.invitation).toMatchObject({ source: "phone", organizationName: "Lahn Kurier GmbH" });
  // The resolved id is the code itself, which is why it is accepted without a confirmed number.
  expect(await accept(body.result.invitation.id)).toMatchObject({ body: { organizationId: "org-lahn" } });
});

it("lets nobody back in by what had invited him", async () => {
  // Inviting by e-mail and removing members go through the auth endpoints, which need the session
  // cookie besides the REST client.
  const admin = { cookie: await signInOnDesktop(platform, "holger.lahn@trovela.example") };
  const holger = await restFor(platform, "holger.lahn@trovela.example");
  const organizationId = "org-lahn";
  const email = "nils.brandt@trovela.example";
  const byMail = { email, role: "driver", organizationId };
  const mailed = (await (await postAuth(platform, "/organization/invite-member", byMail, admin)).json()) as {
    id: string;
  };
  const byPhone = (role: string) =>
    holger("POST", "/api/fleet/phone-membership-invites", { phone: "+49 155 5550 3388", role });
  // The calls run one after the other. The second for the same number keeps the invite and
  // replaces its role, so "fleet_manager" becomes "driver" under one id.
  const [first, again] = [(await byPhone("fleet_manager")).body.invite, (await byPhone("driver")).body.invite];
  expect(again).toMatchObject({ id: first.id, role: "driver" });
  // Read before the sign-up, while the invite's message is still the newest.
  const message = platform.outbox.at(-1)?.text;

  const account = { email, password: SEED_PASSWORD, name: "Nils Brandt" };
  expect(cookieOf(await postAuth(platform, "/sign-up/email", account))).toBeTruthy();
  const nils = await restFor(platform, email);
  // Anybody could have signed up with this address.
  expect((await nils("GET", "/api/membership")).body.invitations).toEqual([]);
  const resolve = async (reference?: string) => (await nils("POST", "/api/membership/resolve", { reference })).body;
  // Knowing the id is enough for an e-mail invitation even though the address is unconfirmed.
  expect(await resolve(mailed.id)).toMatchObject({ result: { invitation: { source: "email" } } });
  const { id } = (await resolve(message)).result.invitation;
  const accept = (source: string, code: string) => nils("POST", `/api/membership/invitations/${source}/${code}/accept`);
  expect((await accept("phone", id)).status).toBe(200);

  // The first phone invite has been accepted by now, so this one gives Nils a fresh code while he
  // is already a member.
  await byPhone("driver");
  // Takes everything after "join=", which works as long as the code ends the message.
  const later = platform.outbox.at(-1)?.text.split("join=")[1] ?? "";
  expect(later).not.toBe(id);
  const dismissed = { memberIdOrEmail: email, organizationId };
  expect((await postAuth(platform, "/organization/remove-member", dismissed, admin)).status).toBe(200);
  // Tries the code that was used, the one sent after he joined and the e-mail invitation that he
  // never answered. Removing him has to have made all of them worthless.
  const answers = await Promise.all([accept("phone", id), accept("phone", later), accept("email", mailed.id)]);
  expect(answers.map(({ status }) => status)).toEqual([404, 404, 404]);
});

it("lets nobody into a workspace that was closed", async () => {
  const [ole, emre] = await Promise.all(
    ["ole.hansen", "emre.yildiz"].map((name) => restFor(platform, `${name}@trovela.example`)),
  );
  if (!ole || !emre) throw new Error("Nobody is there");
  // The link and an invitation are both made before the closure, so that there is something for it
  // to end.
  const { url } = (await ole("GET", "/api/fleet/join-link")).body;
  await ole("POST", "/api/fleet/phone-membership-invites", { phone: "+4922155501008", role: "driver" });
  const plan = (await ole("GET", "/api/users/me/organization-deletion-plan")).body;
  const { organizationId, organizationSlug: confirmationSlug } = plan;
  // The plan decides whether the fleet can be deleted or has to be closed with its records kept;
  // either way the slug confirms it.
  const closure = plan.canDelete ? "organization-delete" : "organization-retained-closure";
  const closed = await ole("POST", `/api/users/me/${closure}`, { organizationId, confirmationSlug });
  expect(closed).toMatchObject({ status: 200, body: { success: true } });
  const open = (await emre("GET", "/api/membership")).body.invitations;
  // Filtered by name, since Emre may hold invitations from other organizations.
  expect(open.filter(({ organizationName }: { organizationName: string }) => /Hansen/.test(organizationName))).toEqual(
    [],
  );
  // The link, the id and the short name are the three ways to name a workspace, and none may lead
  // there any more.
  for (const reference of [url, organizationId, confirmationSlug]) {
    expect((await emre("POST", "/api/membership/resolve", { reference })).status).toBe(404);
  }
});

it("lets a driver into a fleet whose link he has opened, once the fleet agrees", async () => {
  const [holger, sabine, anton] = await Promise.all(
    ["holger.lahn", "sabine.kessler", "anton.weber"].map((name) => restFor(platform, `${name}@trovela.example`)),
  );
  if (!holger || !sabine || !anton) throw new Error("Nobody is there");
  const { url } = (await sabine("GET", "/api/fleet/join-link?locale=de")).body;
  // The workspace comes back under the link's code instead of its own id. Sending that on is what
  // makes the request's source "join_link" below.
  const { workspace } = (await holger("POST", "/api/membership/resolve", { reference: url })).body.result;
  expect(workspace).toMatchObject({ name: "Rheinland Transporte GmbH", type: "fleet" });
  await holger("POST", "/api/membership/access-requests", { workspaceId: workspace.id });

  expect(await anton("GET", "/api/membership/access-requests/review")).toMatchObject({
    status: 403,
    body: { code: "forbidden", message: "Ihre Rolle erlaubt das nicht." },
  });
  const { requests } = (await sabine("GET", "/api/membership/access-requests/review")).body;
  const request = requests.find((entry: { name: string }) => entry.name === "Holger Lahn");
  expect(request).toMatchObject({ source: "join_link", email: "holger.lahn@trovela.example" });
  // Holger reviews for his own fleet, org-lahn, and the request belongs to org-rheinland, so to
  // him it doesn't exist.
  expect((await holger("POST", `/api/membership/access-requests/${request.id}/approve`)).status).toBe(404);
  await sabine("POST", `/api/membership/access-requests/${request.id}/approve`);
  const { organizations } = (await holger("GET", "/api/users/me/onboarding")).body;
  // The new membership comes second and with the role that a fleet's approval gives.
  expect(organizations).toMatchObject([{ id: "org-lahn" }, { id: "org-rheinland", role: "driver" }]);
});

it("refuses strangers, wrong bodies and what is not built", async () => {
  // A bare fetch carries no session, unlike the clients above.
  expect((await fetch(`${platform.origin}/api/membership`)).status).toBe(401);
  const jana = await restFor(platform, "jana.hoffmann@trovela.example");
  // The blank is trimmed before its length is checked, so it counts as empty.
  expect(await jana("POST", "/api/membership/resolve", { reference: " " })).toMatchObject({
    status: 400,
    body: { code: "invalid_request" },
  });
  expect(await jana("GET", "/api/nothing/here")).toMatchObject({ status: 501, body: { code: "not_implemented" } });
});
