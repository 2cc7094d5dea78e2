/*
 * Runs the mission and banner calls against a started platform, through real clients signed in as
 * seeded users. All tests share one platform, so stored changes and clock advances carry over from
 * one to the next. Time passes by moving the platform's clock, not by waiting.
 */
import { createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { MissionService } from "#sdk/gen/promotions/v1/missions_pb";
import { PromotionProofStatus, PromotionService, PromotionVehicleKind } from "#sdk/gen/promotions/v1/promotions_pb";
import { type Platform, startPlatform } from "../index";
import { transportFor } from "../testing/sign-in";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

const programKey = "banner-default";

// Autumn-routes being completed means that its tier was reached, so at least one reward must be
// there.
it("pays a driver for his orders, and lets him join a mission", async () => {
  const missions = createClient(MissionService, await transportFor(platform, "emre.yildiz@trovela.example"));
  const { missions: listed } = await missions.listMissions({});
  // The order is that of the campaign table, reduced to those for drivers. Early-bird is merely
  // available because it needs joining, whatever orders there are.
  expect(listed.map(({ campaign, status }) => [campaign?.id, status])).toEqual([
    ["winter-routes", "active"],
    ["early-bird", "available"],
    ["autumn-routes", "completed"],
  ]);
  const { rewards } = await missions.listRewards({});
  expect(rewards.length).toBeGreaterThan(0);
  const { mission } = await missions.joinMission({ campaignId: "early-bird" });
  expect(mission).toMatchObject({ status: "active", canJoin: false });
  // Joining turned the mission active, and canJoin is true only while it is available.
  await expect(missions.joinMission({ campaignId: "early-bird" })).rejects.toThrow("cannot be joined");
});

// The steps build on each other: apply, let the clock run, upload, submit, let it run again.
it("takes one photo a month of a vehicle with the banner", async () => {
  const banner = createClient(PromotionService, await transportFor(platform, "emre.yildiz@trovela.example"));
  const [vehicle] = platform.store.fleetVehicles.list("org-yildiz");
  const vehicles = [{ kind: PromotionVehicleKind.DRIVER, vehicleId: vehicle?.id ?? "" }];
  const { applications } = await banner.applyForBanner({ programKey, vehicles });
  // The same vehicle cannot be entered twice in the programme.
  await expect(banner.applyForBanner({ programKey, vehicles })).rejects.toThrow("takes part already");

  const bytes = Buffer.from("a photo");
  // The first seven characters of the ISO time, year and month in the form YYYY-MM. It is read
  // before the clock moves and used for the whole test.
  const monthYear = platform.clock.now().toISOString().slice(0, 7);
  const proof = { programKey, applicationId: applications[0]?.id ?? "", monthYear };
  const file = { fileName: "van.jpg", fileSize: BigInt(bytes.length), fileType: "image/jpeg" };
  // Refused straight after applying; the same call passes once the clock has moved on 31 seconds.
  await expect(banner.prepareProofUpload({ ...proof, ...file })).rejects.toThrow("does not take part");
  platform.clock.advance(31_000);
  const { uploadUrl, uploadHeaders } = await banner.prepareProofUpload({ ...proof, ...file });
  // Having an upload address is not enough: the bytes must be there before the proof can be
  // submitted.
  await expect(banner.submitProof({ ...proof, uploadUrl })).rejects.toThrow("has not arrived");
  // Goes straight to the address with the headers that came with it, not through the client.
  await fetch(uploadUrl, { method: "PUT", headers: uploadHeaders, body: bytes });
  await banner.submitProof({ ...proof, uploadUrl });
  // The month has its photo now, so even the same file is refused.
  await expect(banner.submitProof({ ...proof, uploadUrl })).rejects.toThrow("has a photo already");
  // The proof is expected to be approved after these 31 seconds, with no further call.
  platform.clock.advance(31_000);
  const { proofs } = await banner.listMyProofs({ programKey });
  expect(proofs).toMatchObject([{ monthYear, status: PromotionProofStatus.APPROVED }]);
});

it("lets a fleet's driver prove only his own vehicle, and only while the fleet allows it", async () => {
  const [driver, manager] = await Promise.all(
    ["anton.weber", "renate.fuchs"].map(async (name) =>
      createClient(PromotionService, await transportFor(platform, `${name}@trovela.example`)),
    ),
  );
  const anton = platform.accounts.user.find(({ email }) => email === "anton.weber@trovela.example");
  const { applications } = (await driver?.getMyApplication({ programKey, includeVehicleApplications: true })) ?? {};
  const file = { fileName: "van.jpg", fileSize: 7n, fileType: "image/jpeg" };
  // Asks for an upload for the first matching application whose vehicle is assigned to this
  // driver, or is not, depending on isOwn. A vehicle without a driver falls under "not his own".
  const prepare = async (isOwn: boolean) => {
    const application = applications?.find(
      ({ vehicle, status }) =>
        status === 2 &&
        (platform.store.fleetVehicles.get(vehicle?.vehicleId ?? "")?.assignedDriverId === anton?.id) === isOwn,
    );
    // Read on each call, so that it follows the clock.
    const month = platform.clock.now().toISOString().slice(0, 7);
    return driver?.prepareProofUpload({
      ...file,
      programKey,
      applicationId: application?.id ?? "",
      fleetVehicleId: application?.vehicle?.vehicleId ?? "",
      monthYear: month,
    });
  };
  await expect(prepare(false)).rejects.toThrow("your role");
  expect((await prepare(true))?.uploadUrl).toBeTruthy();
  // Must stay after the successful call: the next line repeats that call and expects a refusal,
  // which shows that the policy made the difference.
  await manager?.updateFleetProofUploadPolicy({ programKey, fleetProofUploadPolicy: 1 });
  await expect(prepare(true)).rejects.toThrow("your role");
});
