/*
 * Runs the session provider against an adapter made of plain functions, with tokens whose end the
 * tests choose. The cases cover sharing and caching of the access token, the outcomes of the
 * session check, a change of organization during a request, and who gets a data token. The request
 * counter shows whether an answer came from the cache or from a new fetch.
 */
import { expect, it } from "vitest";
import { createSupportChatProvider, type SupportAuthAdapter } from "./support-session";

/**
 * Only the middle part matters here: it carries exp in whole seconds, counted from now.
 */
const tokenFor = (secondsLeft: number) => {
  const claims = btoa(JSON.stringify({ exp: Math.floor(Date.now() / 1000) + secondsLeft }));
  return `a.${claims}.b`;
};

type Person = { id?: string; isAnonymous?: boolean; organizationId?: string };

/** A page on which somebody is signed in, and which counts how often it is asked for a token. */
function page(person: Person, token: () => string = () => tokenFor(600), more: Partial<SupportAuthAdapter> = {}) {
  // getSession reads this object at each call, so a test can change the person while a request is
  // under way.
  const state = { person, requests: 0 };
  const session = createSupportChatProvider({
    getSession: async () => ({
      data: { user: state.person, session: { activeOrganizationId: state.person.organizationId } },
    }),
    getSupportScopedToken: async () => {
      state.requests += 1;
      return { data: { token: token() } };
    },
    getSupportDataToken: async () => ({ token: tokenFor(600) }),
    ...more,
  });
  return { state, session };
}

it("fetches one token for all who ask at the same moment", async () => {
  const { state, session } = page({ id: "u1" });
  const [one, other] = await Promise.all([session.getAccessToken(), session.getAccessToken()]);
  expect(one).toBeTruthy();
  // The third call starts after the shared fetch has ended, so it is answered from the cache.
  expect([other, await session.getAccessToken()]).toEqual([one, one]);
  expect(state.requests).toBe(1);
});

// The provider takes 30 seconds off a token's end, so one with 20 seconds left is already 10
// seconds too old. A token without a readable end is used for 30 seconds from its request.
it.each([
  {
    name: "a signed-in user",
    person: { id: "u1", organizationId: " o1 " },
    check: { ok: true, activeOrganizationId: "o1" },
  },
  { name: "a token that ends in 20 seconds", token: tokenFor(20), check: { reason: "support-token-unavailable" } },
  { name: "a token without a readable end", token: "plain", check: { ok: true } },
  { name: "nobody", person: {}, check: { reason: "missing-user" } },
  {
    name: "a guest who cannot be signed in",
    person: {},
    more: { signInAnonymously: async () => Promise.reject(new Error("no")) },
    check: { reason: "guest-sign-in-failed" },
  },
])("checks the session of $name", async ({ person = { id: "u1" }, token, more, check }) => {
  const { session } = page(person, token ? () => token : undefined, more);
  expect(await session.ensureSupportChatSession()).toMatchObject(check);
});

it("drops a token when the organization changes while it is on its way", async () => {
  const { state, session } = page({ id: "u1", organizationId: "o1" }, () => {
    // The provider reads the session again after the token arrives, sees o2 instead of o1 and
    // discards the result. The second call then begins under o2.
    if (state.requests === 1) state.person = { id: "u1", organizationId: "o2" };
    return tokenFor(600);
  });
  expect(await session.getAccessToken()).toBeUndefined();
  expect(await session.getAccessToken()).toBeTruthy();
  expect(state.requests).toBe(2);
});

it.each([
  [{ id: "u1", organizationId: "o1" }, true],
  [{ id: "u1", organizationId: "o1", isAnonymous: true }, false],
  [{ id: "u1" }, false],
  [{ id: "u1", organizationId: "trovela-ops" }, false],
])("opens the data of %o: %s", async (person, hasToken) => {
  expect(Boolean(await page(person).session.getDataToken())).toBe(hasToken);
});
