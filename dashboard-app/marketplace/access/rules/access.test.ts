/*
 * Checks the rules for steps, open tasks, summary, gate and return paths against readiness records
 * built in memory. `readinessOf` creates a generated message and sends it through the same
 * conversion the app uses, so the tests also depend on how wire values map to statuses. Each case
 * names only the facts that differ from a draft whose listed items are complete.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { parsePlatformAccessSearch, platformAccessPath, platformAccessReturnPath } from "#app/runtime/navigation";
import { toFleetMarketplaceReadiness } from "#app/verification/readiness";
import {
  FleetMarketplaceReadinessSchema,
  OnboardingRequirementKind as Kind,
  OnboardingRequirementState as State,
  OnboardingCaseStatus as Submission,
} from "#sdk/gen/payments/v1/onboarding_pb";
import { platformAccessPages, platformAccessProgress, platformAccessStartPlan } from "./access-pages";
import {
  marketplaceBoardGateState,
  platformAccessOpenSteps,
  platformAccessPageId,
  platformAccessSummary,
} from "./access-summary";

type Facts = {
  state?: Submission;
  approved?: boolean;
  allowed?: boolean;
  eligible?: boolean;
  dueAt?: string;
  items?: Partial<Record<keyof typeof Kind, State>>;
};

/**
 * `allowed` follows `approved` unless it is given, which is why the blocked case has to pass
 * false. Entries in `items` override the four complete defaults or add to them, and each is
 * required. The due date is set on the converted record, after the message has been mapped.
 */
const readinessOf = ({ state = Submission.COLLECTING, approved, allowed, eligible, dueAt, items = {} }: Facts) => ({
  ...toFleetMarketplaceReadiness(
    create(FleetMarketplaceReadinessSchema, {
      caseStatus: approved ? "approved" : "draft",
      allowed: allowed ?? approved ?? false,
      eligible: eligible ?? false,
      submission: { state },
      items: Object.entries({
        BUSINESS_DETAILS: State.COMPLETE,
        PEOPLE_VERIFICATION: State.COMPLETE,
        CARRIER_DOCUMENTS: State.COMPLETE,
        TAX_PROFILE: State.COMPLETE,
        ...items,
      }).map(([name, status]) => ({ code: Kind[name as keyof typeof Kind] as Kind, status, required: true })),
    }),
  ),
  requirementsDueAt: dueAt ?? null,
});

it("builds the steps of an application from what the platform asks", () => {
  const readiness = readinessOf({
    items: { BUSINESS_VERIFICATION: State.ACTION_REQUIRED, TAX_PROFILE: State.MISSING },
  });
  // The empty list of papers outweighs the item for carrier documents, which is complete by
  // default. That is why the vehicle registration is expected as missing. With `heavyVehicles`
  // false it is the only carrier page.
  const pages = platformAccessPages(readiness, [], { heavyVehicles: false });
  expect(pages.map(({ id, status, done }) => `${id} ${status} ${done}`)).toEqual([
    "business_details action_required false",
    "people complete true",
    "vehicle_registration missing false",
    "tax missing false",
  ]);
  // Only the page for people is done, so 1 of 4 gives 25 percent.
  expect(platformAccessProgress(pages)).toEqual({ done: 1, total: 4, percent: 25 });
  // The open pages take 3 + 1 + 2 = 6 minutes, rounded up to 10. The company details are open too
  // but need no paper, and people is done, so no identity checks are named.
  expect(platformAccessStartPlan(pages, { structure: undefined })).toMatchObject({
    papers: [{ paper: "vehicle_registration" }, { paper: "tax_proof" }],
    identityChecks: null,
    minutes: 10,
  });
  // No pages add up to 0 minutes, and the lower limit of five applies.
  expect(platformAccessStartPlan([], { structure: undefined }).minutes).toBe(5);
});

it.each([
  ["collecting", {}, null],
  [
    "an open ID check of an approved fleet",
    { approved: true, items: { PEOPLE_VERIFICATION: State.PENDING } },
    "people",
  ],
  ["changes requested", { state: Submission.CHANGES_REQUESTED, items: { TAX_PROFILE: State.MISSING } }, null],
  ["a missing permission for invoices", { approved: true, items: { INVOICE_MANDATE: State.MISSING } }, "review"],
] as const)("names what %s leaves open", (_name, facts, page) => {
  // Papers are passed as null here, so the carrier item's complete status holds and adds no open
  // step of its own.
  const readiness = readinessOf(facts);
  const open = platformAccessOpenSteps(readiness, platformAccessPages(readiness, null));
  // Null covers two outcomes: nothing is reported at all, or there are steps but none to act on.
  // As `actionable` is left at its default, the null cases here are of the first sort.
  expect(open?.target ? platformAccessPageId(open.target) : null).toBe(page);
});

it.each([
  [{ approved: true, eligible: true }, null],
  [{}, ["title", "blockedBody"]],
  [{ allowed: true }, ["title", "graceBody"]],
  [{ state: Submission.IN_REVIEW }, ["submission.in_review.title", "submission.in_review.body"]],
  [
    { state: Submission.CHANGES_REQUESTED, items: { TAX_PROFILE: State.ACTION_REQUIRED } },
    ["submission.changes_requested.title", "submission.changes_requested.bodyStep"],
  ],
  [
    { approved: true, dueAt: "2026-07-01T00:00:00.000Z", items: { TAX_PROFILE: State.MISSING } },
    ["updateRequired.title", "updateRequired.bodyUntil"],
  ],
  [
    { approved: true, allowed: false, items: { TAX_PROFILE: State.MISSING } },
    ["updateRequired.title", "updateRequired.bodyBlocked"],
  ],
])("sums up %j", (facts, keys) => {
  const readiness = readinessOf(facts);
  const summary = platformAccessSummary(readiness, platformAccessPages(readiness, null));
  // A null summary passes through as null, which matches the case of the eligible fleet without
  // open steps.
  expect(summary && [summary.titleKey, summary.bodyKey]).toEqual(keys);
});

it.each([
  [{ approved: true, eligible: true }, "open"],
  [{ approved: true, eligible: true, items: { PEOPLE_VERIFICATION: State.PENDING } }, "limited"],
  [{ allowed: true, dueAt: "2026-07-01T00:00:00.000Z" }, "limited"],
  [{ allowed: true }, "blocked"],
  [{ dueAt: "2026-07-01T00:00:00.000Z" }, "blocked"],
])("opens the marketplace for %j: %s", (facts, gate) => {
  // The second argument only counts without a record, so it has no influence on these cases. The
  // pending identity check shows that being eligible does not by itself open the marketplace
  // fully.
  expect(marketplaceBoardGateState(readinessOf(facts), true)).toBe(gate);
});

it("leads back to where somebody came from", () => {
  // Parses and resolves in one go, as the page does with its address.
  const back = (search: string) => platformAccessReturnPath(parsePlatformAccessSearch(new URLSearchParams(search)));
  expect(back("from=billing")).toBe("/fleet/billing");
  // An unknown origin falls back to the platform page, unless a purpose is given that has a
  // destination of its own, as in the next case.
  expect(back("from=elsewhere")).toBe("/fleet/platform");
  expect(back("from=elsewhere&purpose=online-payment")).toBe("/fleet/fleet?tab=direct-orders");
  expect(platformAccessPath("tax", { from: "settings" })).toBe("/fleet/platform-access?step=tax&from=settings");
  // Neither a null step nor the origin "platform" leaves a parameter in the path.
  expect(platformAccessPath(null, { from: "platform" })).toBe("/fleet/platform-access");
});
