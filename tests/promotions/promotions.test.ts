/*
 * Follows a driver through his promotions: applying for a banner, proving it with a photo and
 * joining a mission. Each action first meets a failure set on the platform, and the same button is
 * then pressed again. The tests work on one shared dashboard.
 */
import { Code } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { rpcFault } from "#platform";
import { pictureFile, sharedDashboard } from "../support";

/**
 * Gives a function, so a test gets page and platform only once it runs.
 */
const dashboard = sharedDashboard({ signedInAs: "emre.yildiz@trovela.example", path: "/en/driver/promotions" });

it("applies for the banner with a vehicle and proves it with a photo", async () => {
  const { page, platform } = dashboard();
  const applying = "/promotions.v1.PromotionService/ApplyForBanner";
  platform.faults.add({ ...rpcFault(applying, Code.Unavailable), times: 1 });
  await page.getByRole("button", { name: "Apply now" }).press("Enter");
  const apply = page.getByRole("dialog").getByRole("button", { name: "Apply (1)" });
  await apply.press("Enter");
  await page.getByText("The application could not be sent.").waitFor();
  // The first attempt failed outright. This one arrives without an answer, yet the page must show
  // one pending application and the store must hold no second.
  platform.faults.add({ path: applying, times: 1, drop: "after" });
  await apply.press("Enter");
  await page.getByText("0 approved · 1 pending").waitFor();
  expect(platform.store.bannerApplications.list("org-yildiz")).toHaveLength(1);

  // The platform's people have looked at it when the driver comes back.
  platform.clock.advance(31_000);
  // The page is loaded again to show the decision, which the platform has made after 31 seconds of
  // its own clock.
  await page.reload();
  await page.getByText("1 approved · 0 pending").waitFor();
  const file = page.locator("input[type=file]");
  // An image type that the page refuses, so the PNG has to be chosen afterwards.
  await file.setInputFiles(pictureFile("van.heic", "image/heic"));
  await page.getByText("This file type is not supported.").waitFor();
  await file.setInputFiles(pictureFile("van.png"));
  // The storage refuses one upload. The picture stays chosen, so the second press sends it without
  // another choice.
  platform.faults.add({ path: "/storage/", times: 1, status: 403 });
  const send = page.getByRole("button", { name: "Send photo" });
  await send.click();
  await page.getByText("Upload failed").waitFor();
  await send.click();
  await page.getByRole("table", { name: "Sent proofs" }).getByText("Pending").waitFor();
});

it("joins a mission", async () => {
  const { page, platform } = dashboard();
  await page.getByRole("button", { name: "Missions" }).first().click();
  const mission = page.getByRole("article", { name: "Five in two weeks" });
  platform.faults.add({ ...rpcFault("/promotions.v1.MissionService/JoinMission", Code.Unavailable), times: 1 });
  await mission.getByRole("button", { name: "Join mission" }).click();
  await mission.getByText("You could not join this mission.").waitFor();
  // The button has to survive the failure, as joining is tried again without a reload.
  await mission.getByRole("button", { name: "Join mission" }).click();
  await mission.getByRole("link", { name: "Find jobs" }).waitFor();
  await page.getByText("€40 cash reward").waitFor();
  await page.getByRole("button", { name: "Referrals" }).first().click();
  await page.getByRole("button", { name: "Invite" }).first().waitFor();
});
