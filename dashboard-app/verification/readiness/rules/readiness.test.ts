/*
 * Checks the pure rules on readiness and papers without a network or a screen: how a partly
 * unknown answer is read, which state a paper is in, which paper counts, and which files may be
 * chosen. Papers come from one helper with sound defaults, and the clock is handed in as a fixed
 * time, so that the results do not depend on the day of the run.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  FleetMarketplaceReadinessSchema,
  OnboardingRequirementKind as Kind,
  OnboardingRequirementState as State,
} from "#sdk/gen/payments/v1/onboarding_pb";
import { orderedSetupItems, toFleetMarketplaceReadiness } from "./readiness-record";
import {
  checkVerificationFile,
  pickCurrentVerificationDocument,
  type VerificationDocument,
  verificationDocumentStatus,
} from "./verification-case";

// The number 99 stands for a kind that the tables do not know, and the mode "new" for one that the
// record does not. Items come without a stage, so setup or check is derived from the code.
it("keeps what it knows of the platform's answer and fills in the rest", () => {
  const readiness = toFleetMarketplaceReadiness(
    create(FleetMarketplaceReadinessSchema, {
      mode: "new",
      items: [
        { code: Kind.TAX_PROFILE },
        { code: 99 as Kind, status: State.COMPLETE },
        { code: Kind.VAT_VALIDATION, status: State.SCANNING },
        { code: Kind.BUSINESS_DETAILS, status: State.READY },
        { code: Kind.CARRIER_DOCUMENTS, status: State.NOT_APPLICABLE },
      ],
      approvalBlockers: [99 as Kind, Kind.MANUAL_REVIEW],
      platformTermsVersion: " 2026-01 ",
    }),
  );
  expect(readiness).toMatchObject({
    mode: "off",
    turn: "checking",
    approvalBlockers: ["MANUAL_REVIEW"],
    platformTermsVersion: "2026-01",
    submission: { state: "collecting", canSubmit: false },
  });
  // The order is still the platform's and the unknown item is gone. TAX_PROFILE was given no
  // status and reads as pending.
  expect(readiness.items.map(({ code, kind, status }) => `${code} ${kind} ${status}`)).toEqual([
    "TAX_PROFILE setup pending",
    "VAT_VALIDATION check scanning",
    "BUSINESS_DETAILS setup ready",
    "CARRIER_DOCUMENTS setup not_applicable",
  ]);
  // The details move ahead of the tax profile, while the carrier documents drop out as not
  // applicable.
  expect(orderedSetupItems(readiness.items).map(({ code }) => code)).toEqual(["BUSINESS_DETAILS", "TAX_PROFILE"]);
});

/**
 * A finished, cleanly scanned paper without a verdict or last day; each test overrides just what
 * it is about.
 */
const paper = (fields: Partial<VerificationDocument>): VerificationDocument => ({
  id: "d1",
  documentType: "liability_insurance",
  filename: "police.pdf",
  contentType: "application/pdf",
  sizeBytes: 1,
  scanStatus: "clean",
  reviewStatus: "",
  completedAt: "2026-05-01T10:00:00.000Z",
  createdAt: "2026-05-01T10:00:00.000Z",
  validUntil: null,
  reviewReason: "",
  reviewNote: "",
  ...fields,
});

/**
 * In the middle of a day on purpose, so that the part of a day has to be rounded: 10 July ends
 * 30.375 days later, which counts as 30 and is expiring, while 11 July counts as 31 and is valid.
 */
const now = Date.parse("2026-06-10T15:00:00Z");

it.each([
  [{ reviewStatus: "rejected", scanStatus: "pending", validUntil: "2020-01-01" }, "declined"],
  [{ reviewStatus: "accepted", scanStatus: "pending" }, "scanning"],
  [{ reviewStatus: "accepted", validUntil: "2026-06-09" }, "expired"],
  [{ reviewStatus: "accepted", validUntil: "2026-06-10" }, "expiring"],
  [{ reviewStatus: "", validUntil: "2026-06-10" }, "uploaded"],
  [{ reviewStatus: "accepted", validUntil: "2026-07-10" }, "expiring"],
  [{ reviewStatus: "accepted", validUntil: "2026-07-11" }, "valid"],
  [{ reviewStatus: "accepted", validUntil: "someday" }, "valid"],
])("calls a paper with %j %s", (fields, state) => {
  expect(verificationDocumentStatus(paper(fields), now)).toBe(state);
});

it("counts the accepted paper until a newer one is accepted too", () => {
  const accepted = paper({ id: "old", reviewStatus: "accepted" });
  // Newer but rejected: it does not push out the accepted paper, yet is still given as the
  // renewal, so that its fate can be shown.
  const newer = paper({ id: "new", reviewStatus: "rejected", createdAt: "2026-06-01T10:00:00.000Z" });
  const unfinished = paper({ id: "half", completedAt: null, createdAt: "2026-06-02T10:00:00.000Z" });
  const pick = (...documents: VerificationDocument[]) => {
    const { current, renewal } = pickCurrentVerificationDocument(documents, "liability_insurance");
    return [current?.id, renewal?.id];
  };
  expect(pick(accepted, newer, unfinished)).toEqual(["old", "new"]);
  expect(pick(newer, paper({ id: "first" }))).toEqual(["new", undefined]);
  expect(pick(unfinished)).toEqual([undefined, undefined]);
});

// The first and last rows sit on either side of the limit: 26,214,400 bytes pass, one more does
// not.
it.each([
  [{ type: " IMAGE/PNG ", size: 26_214_400 }, null],
  [{ type: "image/webp", size: 10 }, "type"],
  [{ type: "application/pdf", size: 0 }, "size"],
  [{ type: "application/pdf", size: 26_214_401 }, "size"],
])("checks a chosen file: %j gives %s", (file, problem) => {
  expect(checkVerificationFile(file)).toBe(problem);
});
