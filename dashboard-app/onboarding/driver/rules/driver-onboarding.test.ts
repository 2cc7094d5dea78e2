/*
 * Exercises the rules for drafts, steps and papers, and the merge of edits from two windows, with
 * plain objects and no platform behind them. The fixtures hold just the fields that a rule looks
 * at, and the tables name the case in the title of each test.
 */
import { expect, it } from "vitest";
import { type EditedDraft, overNewerDraft } from "../data/use-driver-onboarding-draft-form";
import { documentInSlot, evaluateDriverCompliance, withDocumentInSlot, withTradeLicensePage } from "./driver-documents";
import { canonicalDraftText, normalizeDriverOnboardingDraft } from "./driver-onboarding-draft";
import { driverOnboardingProgress, resolveDriverOnboardingStep } from "./driver-onboarding-progress";

const paper = (id: string) => ({ id, name: `${id}.pdf`, size: 1, uploadedAt: "2026-03-01T08:00:00Z" });
const training = {
  completed: true as const,
  completedAt: "2026-03-01T08:00:00Z",
  version: "driver-training-v1" as const,
};

it("keeps the sections of a draft that hold", () => {
  // `vehicleType: 7` makes the vehicle section fail, which forces the parse section by section.
  // Month 4 is May, as JavaScript counts months from 0, so the expected day is `1990-05-06`.
  const draft = { training, vehicle: { vehicleType: 7 }, identity: { dateOfBirth: new Date(1990, 4, 6) }, other: 1 };
  expect(normalizeDriverOnboardingDraft(draft)).toMatchObject({ training, identity: { dateOfBirth: "1990-05-06" } });
  expect(normalizeDriverOnboardingDraft(draft)).not.toHaveProperty("vehicle");
  // A list is not a record, so nothing of it is kept, even though its entry would be a valid
  // section.
  expect(normalizeDriverOnboardingDraft([training])).toEqual({});
  expect(normalizeDriverOnboardingDraft({ identity: { phone: "0049 221 55501009" } }).identity?.phone).toBe(
    "+4922155501009",
  );
  expect(canonicalDraftText({ a: [{ c: 1, b: 2 }], d: 3 })).toBe(canonicalDraftText({ d: 3, a: [{ b: 2, c: 1 }] }));
});

// Each row holds the platform's step, the chosen step and the one expected. `compliance` has index
// 3 and `training` index 1, so choosing it is ahead of the platform and gives `training`;
// `unknown` has index -1 and falls back to the platform's step too.
it.each([
  [undefined, "identity", "identity"],
  ["payout", "training", "training"],
  ["training", "compliance", "training"],
  ["complete", null, "payout"],
  [undefined, null, "payout"],
  ["training", "unknown", "training"],
])("with the platform at %s, somebody at %s sees %s", (server, chosen, step) => {
  expect(resolveDriverOnboardingStep(server ?? "", chosen)).toBe(step);
});

it("keeps what two windows have changed of one application", () => {
  const [home, flat] = ["Lindenallee 12", "Domplatz 1"].map((street) => ({ street, city: "Köln" }));
  // Three states meet here: `found` is where the editing began, `typed` is what this window made
  // of it, and `now` is the newer draft from elsewhere.
  const found: EditedDraft = { identity: { phone: "1" }, profile: { address: home, licenseClasses: ["B"] } };
  const typed: EditedDraft = {
    ...found,
    profile: { address: flat, licenseClasses: ["B", "C1"] },
    compliance: { identityDocument: { type: "passport" } },
  };
  const compliance = { driverLicense: { front: paper("f") } };
  const now: EditedDraft = { profile: { address: { ...home, city: "Bonn" }, licenseClasses: ["B", "BE"] }, compliance };
  // The address is taken as one value, so the typed one wins with its city Köln and Bonn is lost.
  // The licence classes are merged entry by entry: `C1` from here and `BE` from there both stay.
  // For the compliance section the newer draft wins, and the typed passport is gone.
  expect(overNewerDraft(found, typed, now)).toEqual({
    identity: { phone: "1" },
    profile: { address: flat, licenseClasses: ["B", "C1", "BE"] },
    compliance,
  });
});

it("counts the steps before the first open one", () => {
  const session = { draft: { training }, status: "draft" as const };
  // The training is finished but lies behind the open identity step, so the count stays at 0.
  expect(driverOnboardingProgress(session)).toMatchObject({ completedCount: 0, activeStep: "identity" });
  expect(driverOnboardingProgress({ ...session, status: "under_review" })).toMatchObject({ complete: true });
});

it("fills the pages of a trade registration in their order", () => {
  // Page index 1 in an empty list would leave a gap, so no trade licence is created at all.
  expect(withTradeLicensePage(undefined, 1, paper("p2")).tradeLicense).toBeUndefined();
  const first = withDocumentInSlot(undefined, "trade_license", paper("p1"));
  const both = withTradeLicensePage(first, 1, paper("p2"));
  expect(documentInSlot(both, "trade_license", 1)?.id).toBe("p2");
});

const licence = { driverLicense: { front: paper("f"), back: paper("b") } };
const identityDocument = { type: "id_card" as const, front: paper("if"), back: paper("ib") };
const tradeLicense = { pages: [paper("p1")] };

// Several rows lack more than one thing and so pin the priority as well. Under `the ID` both trade
// pages are missing too, yet the documents are named first. With `fleet` no trade licence is
// needed, so the last row lacks nothing.
it.each([
  ["a photo", { compliance: licence, hasProfilePhoto: false }, "missing_profile_photo"],
  ["the ID", { compliance: licence }, "missing_required_documents"],
  ["the check", { compliance: { ...licence, identityDocument }, identityCheckPassed: false }, "missing_identity_check"],
  ["page 1", { compliance: licence, identityCheckPassed: true }, "missing_trade_license"],
  ["page 2", { compliance: { ...licence, tradeLicense }, identityCheckPassed: true }, "missing_trade_license_page_2"],
  ["nothing", { accountType: "fleet" as const, compliance: { ...licence, identityDocument } }, undefined],
])("lacks %s", (_, given, blockerReason) => {
  // `given` is spread last, so a row overrides the independent account and the profile photo where
  // it has to.
  const check = { accountType: "independent" as const, hasProfilePhoto: true, ...given };
  expect(evaluateDriverCompliance(check).blockerReason).toBe(blockerReason);
});
