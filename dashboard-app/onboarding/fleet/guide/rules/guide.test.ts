/*
 * Checks the rules for first steps and later steps, and the reading of the status answer, as plain
 * functions without rendering or network. The first-step cases start from one baseline fleet and
 * change a few fields, so each row shows what its change causes. Ids are compared in full and in
 * order, which makes the order part of what is tested.
 */
import { expect, it } from "vitest";
import { isGuideActive, readGettingStarted } from "../status";
import { buildGettingStartedItems, type GettingStartedInput } from "./getting-started-items";
import { buildNextStepItems } from "./next-steps";

/**
 * Every count that readGettingStarted requires is present, because the last test passes this
 * object through it.
 */
const signals = {
  driverMemberCount: 0,
  dispatcherMemberCount: 0,
  marketplaceClaimCount: 0,
  orderCount: 0,
  pendingInvitationCount: 0,
  podDestinationCount: 0,
};
/**
 * Only internal_orders is enabled, so the customer portal steps come out locked in the tests
 * below.
 */
const entitlements = [{ module: "internal_orders", enabled: true }];
/**
 * platformRelevant is left out and falls back to false, so this is a fleet with its own orders
 * unless a case says otherwise.
 */
const fleet: GettingStartedInput = {
  goal: "dispatch_own_drivers",
  entitlements,
  signals,
  platformAccess: "open",
  missingVehicleTypes: [],
  isLoadingVehicleTypes: false,
  vehicleCount: 0,
  isIssuerReady: false,
  hasBookingPage: false,
  nextAction: null,
};

// In the second row the suggested invite_driver is refused because an invitation is pending, and
// invitation_pending is passed over, which leaves add_vehicle. In the third, setup_billing maps to
// review_billing, which is not listed and so is put in front.
it.each<{ says: string; change: Partial<GettingStartedInput>; items: string[]; next: string }>([
  {
    says: "a fleet with own orders",
    change: {},
    items: ["invite_driver", "add_vehicle", "confirm_document_details", "create_first_order"],
    next: "invite_driver",
  },
  {
    says: "one whose driver is invited",
    change: { signals: { ...signals, pendingInvitationCount: 1 }, nextAction: "invite_driver" },
    items: ["invitation_pending", "add_vehicle", "confirm_document_details", "create_first_order"],
    next: "add_vehicle",
  },
  {
    says: "one for the platform",
    change: { platformRelevant: true, goal: "marketplace_orders", nextAction: "setup_billing" },
    items: ["review_billing", "platform_access", "invite_driver", "add_vehicle", "browse_marketplace"],
    next: "review_billing",
  },
])("leads $says", ({ change, items, next }) => {
  // The spread is shallow: a case that changes signals has to give the whole object, as the
  // invited row does.
  const built = buildGettingStartedItems({ ...fleet, ...change });
  expect(built.map(({ id }) => id)).toEqual(items);
  expect(built.find(({ isNext }) => isNext)?.id).toBe(next);
});

it("keeps vehicles open while a chosen type is missing", () => {
  const change = { platformRelevant: true, vehicleCount: 3, missingVehicleTypes: ["Van", "Truck"] };
  expect(buildGettingStartedItems({ ...fleet, ...change }).find(({ id }) => id === "add_vehicle")).toMatchObject({
    state: "todo",
    hintValues: { types: "Van · Truck" },
  });
});

it("locks what the plan lacks, and leads to the plans", () => {
  // The goal's step comes last for a fleet without platform orders. Nothing is added behind it,
  // because the next step, invite_driver, is already in the list.
  const [item] = buildGettingStartedItems({ ...fleet, goal: "booking_pages" }).slice(-1);
  expect(item).toMatchObject({
    id: "publish_booking_page",
    state: "locked",
    href: "/fleet/billing/plans",
    checkable: false,
  });
});

// In the first row more_drivers comes from both the proof steps and the platform steps, and stays
// once, at its earlier place. try_disposition appears only in the second, where the platform is
// the sole use.
it.each([
  [
    { disposition: false, proofOnly: true, platform: true },
    "proof_defaults more_drivers customer_places operating_areas missions",
  ],
  [{ disposition: false, proofOnly: false, platform: true }, "operating_areas more_drivers missions try_disposition"],
])("offers a fleet with %j what comes next", (usage, ids) => {
  const items = buildNextStepItems({ usage, signals: {}, stored: undefined, entitlements });
  expect(items.map(({ id }) => id).join(" ")).toBe(ids);
});

it("leads to the subcontractor who is not connected", () => {
  // subcontractorsLinked has to be false here, not undefined, or the step would be dropped from
  // the list. The space in the account id shows that it is encoded in the link.
  const items = buildNextStepItems({
    usage: { disposition: true, proofOnly: false, platform: false },
    signals: { subcontractorsLinked: false, unlinkedAccountId: "a b", tariffs: true },
    stored: { working_style: "dismissed" },
    entitlements,
  });
  const find = (wanted: string) => items.find(({ id }) => id === wanted);
  expect(find("invite_subcontractors")?.href).toBe("/fleet/fleet?tab=crm&accountId=a%20b");
  expect(find("working_style")?.state).toBe("dismissed");
  expect(find("pricing")?.state).toBe("done");
  expect(find("booking_page")).toMatchObject({ state: "locked", href: "/fleet/billing/plans" });
});

it.each([
  [{}, true],
  [{ dismissedAt: "2026-01-01" }, false],
  [{ signals: { ...signals, orderCount: 1 } }, false],
  [{ signals: { ...signals, marketplaceClaimCount: 1 } }, false],
])("leads a fleet with %j: %s", (change, isActive) => {
  // The unknown action "dance" has to come back as null without failing the whole answer. The
  // change is spread last so that it overrides the defaults before it.
  const answer = { success: true, dismissedAt: null, signals, nextAction: "dance", ...change };
  const status = readGettingStarted(answer);
  expect(isGuideActive(status)).toBe(isActive);
  expect(status.nextAction).toBeNull();
  expect(() => readGettingStarted({ ...answer, success: false })).toThrow();
});
