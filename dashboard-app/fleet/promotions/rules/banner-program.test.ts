/*
 * Pins down the rules of the banner programme: months, requirements, permissions, requests, photo
 * limits, coverage figures and timestamps. The tests call plain functions without a server or a
 * rendered page. Small builders create real protobuf messages, so fields that a test does not name
 * hold the defaults of the schema. Most cases sit right at a boundary, and a changed limit or
 * comparison shows up there first.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  BannerApplicationSchema,
  BannerProofSchema,
  FleetProofUploadPolicy,
  PromotionApplicationStatus,
  PromotionProofStatus,
  PromotionVehicleKind,
} from "#sdk/gen/promotions/v1/promotions_pb";
import {
  bannerPhotoProblem,
  bannerVehicleMissingRequirements,
  buildApplyForBannerRequest,
  canDriverSubmitBannerProof,
  isMonthProved,
  pickBannerVehicleId,
} from "./banner-program";
import { formatBannerTimestamp } from "./banner-timestamp";
import { toUtcMonthKey } from "./constants";
import { coverageByMonth, coverageMonths, coverageTone, summarizeBannerProofs } from "./proof-figures";

const { PENDING, APPROVED, REJECTED } = PromotionApplicationStatus;
const { FLEET, DRIVER } = PromotionVehicleKind;
const application = (fields: MessageInitShape<typeof BannerApplicationSchema>) =>
  create(BannerApplicationSchema, fields);
/**
 * Takes the status by its enum name to keep the cases short. The last argument adds fields such as
 * the application id.
 */
const proof = (monthYear: string, status: keyof typeof PromotionProofStatus, fields = {}) =>
  create(BannerProofSchema, { monthYear, status: PromotionProofStatus[status], ...fields });

// The second row is already April on the local clock, but 00:30 at two hours ahead is 22:30 UTC on
// 31 March, so it belongs to March.
it.each([
  ["2026-03-31T23:30:00Z", "2026-03"],
  ["2026-04-01T00:30:00+02:00", "2026-03"],
  ["2026-12-31T23:59:59Z", "2026-12"],
  ["2027-01-01T00:00:00Z", "2027-01"],
])("%s belongs to %s", (instant, month) => {
  expect(toUtcMonthKey(new Date(instant))).toBe(month);
});

// The first row shows that a rejected application does not block a new one. The second has the
// same vehicle id under the other kind, which does not count as taken, and a photo address of mere
// spaces, which counts as missing. The third collects all reasons in their fixed order.
it.each([
  { photos: ["a", "b"], taken: [FLEET, REJECTED], missing: [] },
  { photos: ["  ", "b"], taken: [DRIVER, PENDING], missing: ["front_photo_missing"] },
  {
    photos: ["", null],
    taken: [FLEET, PENDING],
    missing: ["front_photo_missing", "rear_photo_missing", "already_applied"],
  },
] as const)("a vehicle with the photos $photos lacks $missing", ({ photos, taken: [kind, status], missing }) => {
  const vehicle = { id: "v1", photoUrl: photos[0], secondaryPhotoUrl: photos[1] };
  const applications = [application({ status, vehicle: { kind, vehicleId: "v1" } })];
  expect(bannerVehicleMissingRequirements(vehicle, FLEET, applications)).toEqual(missing);
});

// The last argument is true throughout, so only status and policy decide. An unspecified policy
// must refuse just as ADMINS_ONLY does.
it("lets drivers prove only what is approved and where the fleet says so", () => {
  const { ADMINS_AND_DRIVERS, ADMINS_ONLY, UNSPECIFIED } = FleetProofUploadPolicy;
  const may = (status: PromotionApplicationStatus, fleetProofUploadPolicy: FleetProofUploadPolicy) =>
    canDriverSubmitBannerProof({ status, fleetProofUploadPolicy }, true);
  expect([
    may(APPROVED, ADMINS_AND_DRIVERS),
    may(PENDING, ADMINS_AND_DRIVERS),
    may(APPROVED, ADMINS_ONLY),
    may(APPROVED, UNSPECIFIED),
  ]).toEqual([true, false, false, false]);
});

// The unknown choice "x" gives way to the only vehicle, whereas with two vehicles and no choice
// nothing may be guessed.
it("takes the chosen vehicle, or the only one", () => {
  const [a, b] = [{ id: "a" }, { id: "b" }];
  expect([pickBannerVehicleId([a], "x"), pickBannerVehicleId([a, b], ""), pickBannerVehicleId([a, b], "b")]).toEqual([
    "a",
    undefined,
    "b",
  ]);
});

it("applies under a key that can be repeated", () => {
  // Exactly 16 characters, the shortest key accepted. The spaces around it are trimmed before it
  // is sent, and with one character less the builder throws.
  const key = "1234567890123456";
  const vehicles = [{ kind: FLEET, vehicleId: "v1" }];
  expect(buildApplyForBannerRequest("p", vehicles, ` ${key} `)).toEqual({
    request: { programKey: "p", vehicles },
    headers: { "Idempotency-Key": key },
  });
  expect(() => buildApplyForBannerRequest("p", vehicles, key.slice(1))).toThrow("A stable banner submission key");
});

// The limit itself is still allowed and one byte more is not. A file without a type is refused
// like one of a foreign type.
it("takes photos up to the limit", () => {
  const problems = [
    bannerPhotoProblem({ type: "image/png", size: 5_242_880 }),
    bannerPhotoProblem({ type: "image/png", size: 5_242_881 }),
    bannerPhotoProblem({ type: "image/heic", size: 1 }),
    bannerPhotoProblem({ type: "", size: 1 }),
  ];
  expect(problems).toEqual([undefined, "size", "type", "type"]);
  // A rejected photo leaves its month open for another one, while an overdue entry closes it.
  expect([
    isMonthProved([proof("2026-03", "REJECTED")], "2026-03"),
    isMonthProved([proof("2026-03", "OVERDUE")], "2026-03"),
  ]).toEqual([false, true]);
});

it("tells how months are covered", () => {
  const now = new Date("2026-03-15T12:00Z");
  // February has two entries but counts once as a covered month, and its pending one is counted
  // apart. March has one approved photo for one vehicle, hence 100 percent.
  const proofs = [proof("2026-03", "APPROVED"), proof("2026-02", "APPROVED"), proof("2026-02", "PENDING")];
  expect(summarizeBannerProofs(proofs, 1, now)).toMatchObject({
    monthsCovered: 2,
    pendingCount: 1,
    totalApproved: 2,
    thisMonthCoverage: 100,
  });
  // 79 and 39 lie just below the thresholds of 80 and 40.
  expect([100, 79, 39, undefined].map(coverageTone)).toEqual(["success", "warning", "danger", "neutral"]);
  expect([coverageMonths(now)[0], coverageMonths(now).at(-1)]).toEqual(["2025-04", "2026-03"]);

  const own = { applicationId: "a1" };
  // February is pending although a rejected photo came first, because the stronger state wins. The
  // March proof names neither application nor vehicle and so gets no cell.
  const cells = coverageByMonth({
    applicationId: "a1",
    vehicleIds: ["v1"],
    proofs: [
      proof("2026-01", "OVERDUE", own),
      proof("2026-02", "REJECTED", own),
      proof("2026-02", "PENDING", own),
      proof("2026-03", "APPROVED"),
    ],
  });
  expect([...cells]).toEqual([
    ["v1 2026-01", "rejected"],
    ["v1 2026-02", "pending"],
  ]);
});

it("reads times in every form", () => {
  // One second and 999 milliseconds after the epoch; the expected hour is one ahead of UTC. The
  // values below cannot be read as a time and give a dash instead of an error.
  expect(formatBannerTimestamp({ seconds: 1n, nanos: 999_999_999 }, "en-GB")).toBe("1 Jan 1970, 01:00");
  expect([undefined, "soon", 5].map((value) => formatBannerTimestamp(value))).toEqual(["-", "-", "-"]);
});
