/*
 * Tests how a fleet deals with its people against a running platform: reminding members who have
 * not finished their setup, and competing for a driver who looks for a fleet. Both tests share one
 * platform and its stored data, so what one changes the next can see. Requests go through restFor,
 * which signs in as the named person.
 */
import { afterAll, beforeAll, expect, it } from "vitest";
import { type Platform, startPlatform } from "../index";
import { restFor } from "../testing/rest";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

const organizationId = "org-rheinland";

it("reminds a member once, of exactly what was shown", async () => {
  const renate = await restFor(platform, "renate.fuchs@trovela.example");
  const { members } = (await renate("GET", `/api/fleet/member-setup?organizationId=${organizationId}`)).body;
  // toMatchObject also compares the length of arrays, so exactly two members must be listed, in
  // this order.
  expect(members).toMatchObject([
    { name: "Tanja Seidel", currentStep: "phone", canRemind: true },
    { currentStep: "terms" },
  ]);
  const path = `/api/fleet/member-setup/${members[0].memberId}`;
  const { preview } = (await renate("POST", `${path}/preview`, { organizationId, locale: "de" })).body;
  // Sends the shown fingerprint and request id r1 unless a test overrides them, so each call below
  // differs in one thing only.
  const remind = (changes: object = {}) =>
    renate("POST", `${path}/remind`, {
      ...{ organizationId, locale: "de", fingerprint: preview.fingerprint, requestId: "r1" },
      ...changes,
    });
  expect(await remind({ fingerprint: "old" })).toMatchObject({ status: 409, body: { code: "preview_changed" } });
  // The same requestId sent twice succeeds both times, yet the next line finds a single message in
  // the outbox.
  expect([(await remind()).status, (await remind()).status]).toEqual([200, 200]);
  expect(platform.outbox.filter(({ text }) => text === preview.message)).toHaveLength(1);
  // A new requestId is a new reminder, and that comes too soon after the first.
  expect(await remind({ requestId: "r2" })).toMatchObject({ status: 429, body: { code: "rate_limited" } });
  // Asking in the name of another organization is refused, though the member is the same.
  const elsewhere = await renate("POST", `${path}/preview`, { organizationId: "org-lahn", locale: "de" });
  expect(elsewhere).toMatchObject({ status: 409, body: { code: "workspace_changed" } });
});

it("lets one fleet at a time talk to a driver who looks for one", async () => {
  const [renate, holger] = await Promise.all(
    ["renate.fuchs", "holger.lahn"].map((name) => restFor(platform, `${name}@trovela.example`)),
  );
  if (!renate || !holger) throw new Error("Nobody is there");
  const ROOT = "/api/fleet/drivers/join-requests";
  const offer = { employmentType: "full_time", compensation: "18 €", vehicleProvided: true, message: null };
  const see = async (call: typeof renate) => {
    const { joinRequests } = (await call("GET", ROOT)).body;
    return joinRequests.find(({ id }: { id: string }) => id === "seeker-1");
  };
  expect((await renate("PATCH", `${ROOT}/seeker-1/accept`, offer)).status).toBe(200);
  // Renate's offer holds the driver, so Holger's identical one comes too late.
  expect((await holger("PATCH", `${ROOT}/seeker-1/accept`, offer)).status).toBe(409);
  expect(await see(renate)).toMatchObject({ status: "in_review", fleetId: organizationId, offer });
  // Holger learns that somebody is talking to the driver, but not who, on what terms or how to
  // reach him.
  expect(await see(holger)).toMatchObject({ fleetId: "another", offer: null, driver: { phone: null } });
  await renate("PATCH", `${ROOT}/seeker-1/release`, {});
  // After the release the same request reads differently: closed for Renate, who let him go, and
  // open for Holger.
  expect([(await see(renate)).status, (await see(holger)).status]).toEqual(["dismissed", "reopened"]);
  // A dispatcher may not invite an admin.
  const dispatcher = await restFor(platform, "tobias.arndt@trovela.example");
  const invite = { phone: "+4915155509999", role: "admin", channels: ["sms"] };
  expect((await dispatcher("POST", "/api/fleet/phone-membership-invites", invite)).status).toBe(403);
});
