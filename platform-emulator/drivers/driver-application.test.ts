/*
 * Plays two applications through the REST routes: one where a driver and a fleet find each other,
 * and one refused for its workspace. Both run on a single platform, started once, so what one
 * leaves behind is there for the next. The first is one long story in which each request builds on
 * the state before it.
 */
import { afterAll, beforeAll, expect, it } from "vitest";
import { type Platform, startPlatform } from "../index";
import { restFor } from "../testing/rest";

const ROOT = "/api/driver-onboarding";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

const identity = {
  fullName: "Nora Lindner",
  email: "nora.lindner@trovela.example",
  phone: "+4922155501009",
  dateOfBirth: "1990-05-06",
};
const address = { street: "Lindenallee 12", postalCode: "50667", city: "Köln", country: "DE" };
const training = { completed: true, completedAt: "2026-03-01T08:00:00Z", version: "driver-training-v1" };

it("brings an applicant and a fleet together", async () => {
  const nora = await restFor(platform, "nora.lindner@trovela.example");
  const sabine = await restFor(platform, "sabine.kessler@trovela.example");
  const session = async () => (await nora("GET", ROOT)).body.draft;
  const intent = async () => (await nora("GET", "/api/users/me/onboarding")).body.startupIntent;
  // Nobody has saved anything yet, so the blank draft is what answers.
  expect(await session()).toMatchObject({ status: "draft", currentStep: "identity" });

  await nora("PATCH", ROOT, { identity, profile: { address } });
  await nora("PATCH", ROOT, { training });
  expect(await intent()).toEqual({ type: "onboarding", onboardingType: "driver" });
  const profile = { fleetEmploymentTypes: ["part_time"] };
  const { draft } = (await nora("PATCH", ROOT, { accountType: "fleet", payout: { skipForNow: true }, profile })).body;
  // What the patch leaves out stays.
  expect(draft.draft.profile).toEqual({ address, ...profile });
  // Sends back the draft just received, so the submission changes nothing in it.
  expect((await nora("POST", `${ROOT}/submit`, draft.draft)).status).toBe(200);
  expect(await intent()).toEqual({ type: "fleet_matching" });
  // The application is handed in, and the draft no longer takes patches.
  expect((await nora("PATCH", ROOT, { training })).status).toBe(409);

  const requests = "/api/fleet/drivers/join-requests";
  const offer = { employmentType: "part_time", compensation: "18 €", vehicleProvided: true, message: null };
  // Looked up by name, since other applicants may be in the list.
  const found = (await sabine("GET", requests)).body.joinRequests.find(
    ({ driver }: { driver: { name: string } }) => driver.name === identity.fullName,
  );
  // The phone number was given in the application, but the fleet does not see it at this stage.
  expect(found).toMatchObject({ status: "pending", driver: { phone: null } });
  // The request is still pending and has no offer, so there is nothing to confirm.
  expect((await nora("POST", `${ROOT}/join-request/confirm`, {})).status).toBe(409);
  await sabine("PATCH", `${requests}/${found.id}/accept`, offer);
  expect((await session()).joinRequest.offer).toEqual({ ...offer, organizationName: "Rheinland Transporte GmbH" });
  expect(platform.outbox.at(-1)).toMatchObject({ to: identity.email, kind: "email" });

  expect((await nora("POST", `${ROOT}/join-request/confirm`, {})).body).toMatchObject({ finalized: true });
  expect(await intent()).toMatchObject({ type: "workspace", workspaceType: "fleet-driver" });
  // Takes the new membership away again, to show that the startup intent follows the memberships
  // and not the confirmed request.
  platform.accounts.member = platform.accounts.member.filter(({ userId }) => userId !== "user-nora");
  expect(await intent()).toEqual({ type: "workspace-select" });
});

it("takes an independent driver's application only for his own workspace", async () => {
  const sabine = await restFor(platform, "sabine.kessler@trovela.example");
  // Succeeds although the workspace is wrong, because choosing the account type skips that check.
  // The next read does not.
  expect((await sabine("PATCH", ROOT, { identity, accountType: "independent" })).status).toBe(200);
  // A 403 and not a 412: she has an active workspace, but it is not a driver's.
  expect(await sabine("GET", ROOT)).toMatchObject({ status: 403, body: { code: "organization_mismatch" } });
});
