/*
 * Runs the acceptance against a mocked platform and compares the states that it reports. The table
 * replaces single functions of a platform on which everything succeeds; the other tests cover
 * repeated calls, a sign-in between two starts, and closing.
 */
import { expect, it, vi } from "vitest";
import { type AcceptancePlatform, type AcceptanceState, createInvitationAcceptance } from "./invitation-acceptance";

const user = { email: "lea@trovela.example", emailVerified: true };

/**
 * The states are collected in the order of their report, so the last one is the outcome.
 */
function begin(given: Partial<AcceptancePlatform>, id = "i1") {
  const states: AcceptanceState[] = [];
  const platform = {
    readUser: vi.fn(async () => user),
    accept: vi.fn(async () => ({ member: {} })),
    openWorkspace: vi.fn(async () => ({ name: "Rheinland", path: "/de/fleet" })),
    ...given,
  };
  return { states, platform, acceptance: createInvitationAcceptance(id, platform, (state) => states.push(state)) };
}

it.each<[string, Partial<AcceptancePlatform>, string, object]>([
  ["a known user", {}, "i1", { step: "success", joined: { path: "/de/fleet" } }],
  ["nobody", { readUser: async () => null }, "i1", { step: "requires-auth" }],
  [
    "an unverified address",
    { readUser: async () => ({ ...user, emailVerified: false }) },
    "i1",
    { step: "requires-verification" },
  ],
  ["no invitation", {}, " ", { step: "error", problem: { key: "missingInvitation" } }],
  ["an answer without data", { accept: async () => null }, "i1", { step: "error", problem: { key: "alreadyHandled" } }],
])("ends for %s", async (_name, platform, id, state) => {
  // start() logs each failure that it catches, which would clutter the test output.
  vi.spyOn(console, "error").mockReturnValue();
  const { acceptance, states } = begin(platform, id);
  await acceptance.start();
  expect(states.at(-1)).toMatchObject(state);
});

it("accepts once, however often it is asked", async () => {
  const { acceptance, platform, states } = begin({});
  // The second and third call find the first one running and only ask for another round, which the
  // success then makes needless.
  await Promise.all([acceptance.start(), acceptance.start(), acceptance.start()]);
  await acceptance.accept();
  await acceptance.start();
  expect(platform.accept).toHaveBeenCalledTimes(1);
  expect(states.at(-1)?.step).toBe("success");
});

it("goes on when somebody has signed in meanwhile, and is silent once it is closed", async () => {
  let signedIn = false;
  const { acceptance, states } = begin({ readUser: async () => (signedIn ? user : null) });
  await acceptance.start();
  signedIn = true;
  await acceptance.start();
  // "checking" is missing because it is only the page's initial state and is not reported.
  expect(states.map(({ step }) => step)).toEqual(["accepting", "requires-auth", "accepting", "success"]);
  const other = begin({});
  const run = other.acceptance.start();
  // start() runs up to its first await before it returns, so "accepting" is already reported here;
  // nothing after close() is.
  other.acceptance.close();
  await run;
  expect(other.states).toEqual([{ step: "accepting", problem: null }]);
});
