/*
 * Checks the rules of the fleet setup without rendering anything or calling a server: reading a
 * price page link, checking a company, choosing the steps, and writing and reading back a profile.
 * The profile tests share one begun profile and one completion, with "T1" to "T3" as times, so
 * that an expected value shows which write it came from.
 */
import { expect, it } from "vitest";
import { parseFleetProfile } from "#app/fleet/settings";
import { checkCompany } from "./fleet-company";
import { completedFleetProfile, newFleetProfile, profileWithUsage } from "./fleet-profile-writes";
import { usageOfProfile, withProposedUsage } from "./fleet-usage";
import { fleetSetupSteps, openSetupStep } from "./setup-steps";
import { parseTmsReturnLink } from "./tms-return-link";

/**
 * Valid as it stands; most refused cases below change one thing about it. It names a tmsPath, so
 * its page has to be billing/plans.
 */
const link = "/de/fleet/billing/plans?source=tms-signup&tmsPath=disposition&marketplace=1&term=annual&modules=a,b";

// Without a tmsPath the page has to be fleet/platform, and only "1" switches the marketplace on,
// so "yes" reads as false. A second slash or a backslash at the start would make a URL parser take
// what follows for a host. "1a" fails because a module id starts with a letter.
it.each([
  [link, { path: "disposition", marketplace: true, term: "annual", moduleIds: ["a", "b"] }],
  ["/de/fleet/platform?source=tms-signup&marketplace=yes", { marketplace: false, term: null, moduleIds: [] }],
  [`${link}&x=${"x".repeat(2000)}`, null],
  [`/${link}`, null],
  [`/\\${link}`, null],
  [`${link}#top`, null],
  [link.replace("tms-signup", "elsewhere"), null],
  [link.replace("billing/plans", "platform"), null],
  [link.replace("a,b", "1a"), null],
  [null, null],
])("reads of the address %j what was chosen", (address, selection) => {
  expect(parseTmsReturnLink(address)).toEqual(selection);
});

/**
 * The country is in lower case on purpose: the first case expects it back as "DE".
 */
const typed = { name: "Lindner", street: "Ring 1", postalCode: "50667", city: "Köln", country: "de", vat: "" };

// Only the name tells too long from missing; a street of 181 characters gets the same problem as
// an empty one. The third case shows that several fields are reported at once.
it.each([
  [{ vat: "de 123 456 789" }, { company: { ...typed, country: "DE", vat: "DE123456789" } }],
  [{ street: "x".repeat(181) }, { problems: { street: "streetRequired" } }],
  [{ name: "x".repeat(121), vat: "?" }, { problems: { name: "nameTooLong", vat: "vatInvalid" } }],
  [{ name: " ", country: "XX" }, { problems: { name: "nameRequired", country: "countryRequired" } }],
])("checks a company with %j", (change, result) => {
  expect(checkCompany({ ...typed, ...change })).toEqual(result);
});

// Of eight steps, a known mode without the platform drops the two platform steps, which leaves 6.
// With the platform and a lone driver only "drivers" goes, which leaves 7.
it.each([
  { answers: { hasMode: false, platform: false, drivesAlone: false }, left: 8 },
  { answers: { hasMode: true, platform: false, drivesAlone: false }, left: 6 },
  { answers: { hasMode: true, platform: true, drivesAlone: true }, left: 7 },
])("asks $left things", ({ answers, left }) => {
  const steps = fleetSetupSteps(answers);
  expect(steps).toHaveLength(left);
  // A skipped step counts as dealt with, so the setup goes on at the third one.
  expect(openSetupStep(steps, { size: "done", company: "skipped" })).toBe("usage");
});

const ownSelection = { path: "disposition", term: "monthly", moduleIds: ["a"] } as const;
const begun = newFleetProfile({
  usageMode: "both",
  ownSelection: { ...ownSelection, moduleIds: ["a"] },
  size: "6-15",
  now: "T1",
});
const completion = { usageMode: "both", ownPath: "disposition", ownerDrives: false, now: "T2" } as const;

it("completes a profile, and keeps what it does not know", () => {
  // `later` stands for a key that the writing code doesn't know. The completion has no facts, so
  // the last step counts as skipped, and the mode is still "both", so its time stays at T1.
  const skipped = completedFleetProfile({ ...begun, later: "kept" }, completion);
  expect(skipped).toMatchObject({
    later: "kept",
    setupStatus: "complete",
    goal: "dispatch_own_drivers",
    size: "6-15",
    signupTmsSelection: ownSelection,
    setupProgress: { size: "done", company: "done", usage: "done", fleet_facts: "skipped" },
    usageModeUpdatedAt: "T1",
    setupCompletedAt: "T2",
  });
  expect(skipped).not.toHaveProperty("vehicleTypes");
  // `as const` makes this list readonly, which the completion's string[] doesn't accept; hence the
  // new array below.
  const facts = { size: "solo", vehicleTypes: ["van"] } as const;
  const answered = completedFleetProfile(skipped, {
    ...completion,
    facts: { ...facts, vehicleTypes: ["van"] },
    now: "T3",
  });
  // Completing again moves updatedAt to T3 but keeps the first completion time.
  expect(answered).toMatchObject({ ...facts, setupCompletedAt: "T2", updatedAt: "T3" });
  // Ties the writer to the reader: a completed profile has to get through the parser.
  expect(parseFleetProfile({ fleetProfile: answered })).not.toBeNull();
});

it("forgets the path of own orders with them", () => {
  const changed = profileWithUsage(begun, { usageMode: "trovela_platform", ownPath: null, now: "T2" });
  expect(changed).toMatchObject({ usageMode: "trovela_platform", usageModeUpdatedAt: "T2" });
  expect(usageOfProfile(parseFleetProfile({ fleetProfile: changed }))).toEqual({ platform: true, own: null });
});

const chosen = { platform: true, own: "disposition" } as const;

// Null keeps the choice, while "none" removes the own path. A lock protects only the own path, so
// the platform still changes in the last case.
it.each([
  [{ platform: null, own: null }, false, chosen],
  [{ platform: false, own: "none" }, false, { platform: false, own: null }],
  [{ platform: null, own: "proof_only" }, false, { platform: true, own: "proof_only" }],
  [{ platform: false, own: "none" }, true, { platform: false, own: "disposition" }],
] as const)("takes the proposal %j while the own path is locked: %s", (proposal, isLocked, taken) => {
  expect(withProposedUsage(chosen, proposal, isLocked)).toEqual(taken);
});
