/*
 * Runs the host's auth service and its session changes against a platform started for the tests,
 * from the sign-in in the browser to the sign-out. `startHost` builds one host on a folder,
 * `signInWithBrowser` plays the browser's part, and `startSignedIn` joins the two. The tests then
 * judge a change by three things: the events for the page with their epochs, the stored values,
 * and what is left in the folder. Faults set on the platform stand for answers that fail or get
 * lost.
 */
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest";
import { type Platform, SEED_PASSWORD, startPlatform } from "#platform";
import { DESKTOP_AUTH_CALLBACK } from "#sdk/addresses";
import type { SessionChangedEvent } from "#sdk/bridge";
import { createCredentialFetch } from "#shell/credentials";
import { createSessionEpoch } from "#shell/session";
import { createSensitiveStateStore } from "#shell/storage";
import { createTemporaryFolder, createTestSecrets, createTestSession, readFolder } from "#shell/testing";
import {
  createDesktopAuthService,
  createSessionChanges,
  type DesktopAuthService,
  DesktopSessionAbsentError,
} from "./index";

const sabine = "sabine.kessler@trovela.example";
const jana = "jana.hoffmann@trovela.example";
const tobias = "tobias.arndt@trovela.example";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());
// The platform itself lives on through all tests and only its faults are cleared. What a test
// changes there, such as a password or a membership, is still changed for the tests after it.
beforeEach(() => platform.faults.clear());

/** The host's session, on one connection: an answer that nobody reads would stop everything. */
function startHost({ folder = createTemporaryFolder(), secrets = createTestSecrets() } = {}) {
  // Collects the addresses in the order of the requests instead of showing them, so `opened[1]`
  // belongs to the second `requestAuth`.
  const opened: string[] = [];
  const events: SessionChangedEvent[] = [];
  const cut = vi.fn();
  const sessionEpoch = createSessionEpoch({ onTransitionBegin: cut });
  const store = createSensitiveStateStore({ path: join(folder, "state.enc"), secrets });
  const auth = createDesktopAuthService({
    apiBaseUrl: new URL(platform.origin),
    authSignInUrl: new URL("/login?app=dashboard", platform.origin),
    fetch: createCredentialFetch({ requestSessions: [createTestSession()], resolverSession: createTestSession() }),
    secrets,
    userDataPath: folder,
    openInBrowser: async (url) => {
      opened.push(url);
    },
  });
  const changes = createSessionChanges({
    auth,
    sessionEpoch,
    // Stored values belong to an identity: a sign-out wipes them all, while other changes hand the
    // store the identities before and after.
    onSessionTransition: (before, after, reason) =>
      reason === "signed-out" ? store.clearAll() : store.transition(before, after),
    onSessionChanged: (event) => {
      // The page starts over at once.
      expect(sessionEpoch.capture()).toBe(event.epoch);
      events.push(event);
    },
  });
  // `folder` and `secrets` are part of the result so that it can be passed to `startHost` again.
  // The new host then finds the same files and can decrypt them, but shares no memory with the old
  // one, as after a restart.
  return { auth, changes, cut, events, folder, opened, secrets, sessionEpoch, store };
}

/** Does what the hosted sign-in page does in the browser, and returns the link that it opens. */
async function signInWithBrowser(address: string, email: string): Promise<string> {
  // This is the global `fetch`, not the host's. The browser's session cookie therefore stays out
  // of the host, which gets a session of its own when it redeems the link.
  const post = (path: string, body: unknown, cookie = "") =>
    fetch(`${platform.origin}/auth/api${path}`, {
      method: "POST",
      headers: { "content-type": "application/json", cookie },
      body: JSON.stringify(body),
    });
  const { searchParams } = new URL(address);
  const state = searchParams.get("state");
  const session = await post("/sign-in/email", { email, password: SEED_PASSWORD });
  const cookie = session.headers
    .getSetCookie()
    .map((line) => line.split(";")[0])
    .join("; ");
  // The hand-over binds the browser's session to the state and challenge from the address. The
  // host later sends the matching verifier with the identifier that comes back.
  const handOver = await post(
    "/electron/hand-over",
    { state, code_challenge: searchParams.get("code_challenge") },
    cookie,
  );
  const { identifier } = (await handOver.json()) as { identifier: string };
  return DESKTOP_AUTH_CALLBACK + Buffer.from(JSON.stringify({ identifier, state })).toString("base64url");
}

async function startSignedIn(email = sabine) {
  const host = startHost();
  await host.auth.requestAuth("de");
  const link = await signInWithBrowser(host.opened[0] ?? "", email);
  expect(await host.changes.completeSignIn(link)).toBe(true);
  // The sign-in has already taken the epoch to 1 and reported it. Without its event in the list,
  // the first change that a test makes shows up alone, with epoch 2.
  host.events.length = 0;
  return { ...host, link };
}

it("signs in through the browser, once for each link, and is still signed in after a restart", async () => {
  const output = [vi.spyOn(console, "log"), vi.spyOn(console, "warn"), vi.spyOn(console, "error")];
  const host = startHost();
  expect(await host.auth.getUser()).toBeNull();
  await host.auth.requestAuth("de");
  const address = new URL(host.opened[0] ?? "");
  // `requestAuth` replaces only the path of the sign-in address, so `app=dashboard` from the
  // configured address must survive in front of the added parameters.
  expect(address.pathname + address.search).toMatch(/^\/de\/login\?app=dashboard&client_id=trovela-desktop-dashboard&/);
  const waiting = readFolder(host.folder);
  expect(waiting).toContain("pending-pkce.enc");
  // The state has to outlast a restart while the browser is open, yet it must not be readable in
  // the folder.
  expect(waiting).not.toContain(address.searchParams.get("state"));

  const link = await signInWithBrowser(address.href, sabine);
  expect(await host.changes.completeSignIn(link)).toBe(true);
  expect(host.events).toEqual([{ epoch: 1, reason: "authenticated" }]);
  expect(await host.auth.getUser()).toMatchObject({ email: sabine, firstName: "Sabine" });
  // The first completion used up the pending sign-in, so the same link finds no state that
  // matches.
  await expect(host.changes.completeSignIn(link)).rejects.toThrow(
    "Matching pending desktop authentication is unavailable or expired",
  );

  const restarted = startHost(host);
  const identity = { subject: "user-sabine", organizationId: "org-rheinland" };
  expect(await restarted.auth.getSessionIdentity()).toEqual(identity);
  const files = readFolder(host.folder);
  expect(files).toContain("auth-state.json");
  const cookie = await restarted.auth.getSessionCookie();
  // The cookie is looked for as a whole and by its value alone, since the file could hold name and
  // value apart from each other.
  for (const secret of [cookie, cookie.split("=")[1], await restarted.auth.getServiceToken(), "user-sabine"]) {
    expect(files).not.toContain(secret);
  }
  for (const spy of output) expect(spy).not.toHaveBeenCalled();
});

it("accepts only the latest sign-in, and none that a sign-out has cancelled", async () => {
  const { auth, changes, cut, events, opened } = startHost();
  await auth.requestAuth("en");
  await auth.requestAuth("en");
  const first = await signInWithBrowser(opened[0] ?? "", sabine);
  const second = await signInWithBrowser(opened[1] ?? "", sabine);
  // The second `requestAuth` replaced the pending state, so the first link no longer matches,
  // although the browser's part of it went well.
  await expect(changes.completeSignIn(first)).rejects.toThrow("unavailable or expired");
  // Any web page can open such a link: it must not cut off what somebody is doing.
  expect(cut).not.toHaveBeenCalled();
  await changes.signOut();
  await expect(changes.completeSignIn(second)).rejects.toThrow("unavailable or expired");
  expect(events.map(({ reason }) => reason)).toEqual(["signed-out"]);
  // A link that is no callback at all gives false instead of an error, so the caller can treat it
  // as some other link.
  expect(await changes.completeSignIn("com.trovela.dashboard:/orders/1")).toBe(false);
});

it("takes a sign-in whose answer got lost for one that may have happened", async () => {
  const { auth, changes, events, opened } = startHost();
  await auth.requestAuth("en");
  const link = await signInWithBrowser(opened[0] ?? "", sabine);
  platform.faults.add({ path: "/auth/api/electron/token", drop: "after" });
  // `onDispatched` was called before the request left, and no answer came that could lead to
  // `onNotCommitted`. The sign-in therefore counts as possibly done, and the page is told to start
  // over even though the call fails.
  await expect(changes.completeSignIn(link)).rejects.toThrow();
  expect(events).toEqual([{ epoch: 1, reason: "authenticated" }]);
});

it("switches the organization, with a token and stored values of its own", async () => {
  const { auth, changes, events, store } = await startSignedIn();
  const before = { subject: "user-sabine", organizationId: "org-rheinland" };
  store.set(before, "order-draft-storage", "draft");
  // This organization is already the active one. The identity stays the same, so there is no event
  // and the draft remains.
  await changes.switchOrganization("org-rheinland");
  expect(events).toEqual([]);
  expect(store.get(before, "order-draft-storage")).toBe("draft");

  await changes.switchOrganization("org-kessler");
  // The sign-in was epoch 1 and the switch to the same organization did not count, which makes
  // this one 2 and not 3.
  expect(events).toEqual([{ epoch: 2, reason: "organization-switched" }]);
  const after = { subject: "user-sabine", organizationId: "org-kessler" };
  expect(await auth.getSessionIdentity()).toEqual(after);
  expect(store.get(after, "order-draft-storage")).toBeNull();
});

it("lets nobody go on while another change is still open", async () => {
  const sessionEpoch = createSessionEpoch({ onTransitionBegin: () => undefined });
  let refuse = () => {};
  // Holds just the members that this test needs. Any other one would be undefined when called, so
  // a new call in the session changes may need an entry here.
  const auth: Partial<DesktopAuthService> = {
    hasSession: () => true,
    invalidateServiceToken: () => undefined,
    getSessionIdentity: async () => null,
    switchOrganization: async () => undefined,
    executeOperation: () => new Promise((_, reject) => (refuse = () => reject(new Error("refused")))),
  };
  const ends: string[] = [];
  const changes = createSessionChanges({
    auth: auth as DesktopAuthService,
    sessionEpoch,
    onSessionTransition: () => undefined,
    onSessionChanged: ({ reason }) => ends.push(reason),
  });
  const invitation = { operation: "organization.acceptInvitation", invitationId: "unknown" } as const;
  const accepted = changes.executeOperation(invitation).catch(() => undefined);
  const switched = changes.switchOrganization("org-kessler").then(() => ends.push(`epoch ${sessionEpoch.capture()}`));
  // Lets all settled promises run their course. A switch that did not wait for the open operation
  // would have added its entries by now.
  await new Promise(setImmediate);
  expect(ends).toEqual([]);
  refuse();
  await Promise.all([accepted, switched]);
  // The two overlapping changes end together in one event and one step of the epoch, from 0 to 1.
  // The event comes before the switch resolves, so its caller already sees the new epoch.
  expect(ends).toEqual(["organization-switched", "epoch 1"]);
});

it("leads back from an organization that refuses the user", async () => {
  const { auth, changes, events } = await startSignedIn();
  await expect(changes.switchOrganization("org-lahn")).rejects.toThrow("not a member");
  // The service leaves nobody's organization active.
  expect(events).toEqual([{ epoch: 2, reason: "organization-switched" }]);
  // The session still exists but has no organization to issue a token for. That must be an error
  // and not null, because null would mean that nobody is signed in.
  await expect(auth.getSessionIdentity()).rejects.toThrow("Authenticated service token is unavailable");
  await changes.switchOrganization("org-rheinland");
  expect(await auth.getSessionIdentity()).toMatchObject({ organizationId: "org-rheinland" });
});

it.each([
  { name: "answers with an error", fault: { status: 500 } },
  { name: "cannot be reached", fault: { drop: "before" } },
] as const)("signs out on this machine when the service $name", async ({ fault }) => {
  const { auth, changes, events, folder, sessionEpoch, store } = await startSignedIn();
  store.set({ subject: "user-sabine", organizationId: "org-rheinland" }, "order-draft-storage", "draft");
  platform.faults.add({ path: "/auth/api", ...fault });
  const cut = vi.fn(() => sessionEpoch.assert());
  // Deliberately not awaited: the next line checks that the old scope is invalid at once, before
  // the service has had a chance to answer or fail.
  const signedOut = changes.signOut();
  expect(cut).toThrow("The desktop session scope changed");
  await signedOut;
  expect(events).toEqual([{ epoch: 2, reason: "signed-out" }]);
  // The fault is still in place, so these answers come from the host alone. With the cookies
  // cleared, `getUser` and `getSessionIdentity` return null and `getServiceToken` throws before
  // anything is sent.
  expect(await auth.getUser()).toBeNull();
  expect(await auth.getSessionIdentity()).toBeNull();
  await expect(auth.getServiceToken()).rejects.toThrow(DesktopSessionAbsentError);
  // The folder must be empty, not merely unreadable: the cookie file goes with its last entry, and
  // the stored draft goes with the transition.
  expect(readFolder(folder)).toBe("");
});

it("keeps what is stored while the token service is away for a moment", async () => {
  const { changes, events, store } = await startSignedIn();
  const identity = { subject: "user-sabine", organizationId: "org-rheinland" };
  store.set(identity, "order-draft-storage", "draft");
  // A token that cannot be fetched while the session still stands is not reported as
  // `DesktopSessionAbsentError`. Taking it for a sign-out would wipe the draft.
  platform.faults.add({ path: "/auth/api/oauth2/token", times: 2, status: 503 });
  const operation = "organization.removeMember";
  const colleague = { organizationId: "org-rheinland", memberIdOrEmail: "renate.fuchs@trovela.example" };
  expect(await changes.executeOperation({ operation, ...colleague })).toMatchObject({ ok: true });
  expect(events).toEqual([]);
  expect(store.get(identity, "order-draft-storage")).toBe("draft");
});

it.each<{ name: string; notice: (auth: DesktopAuthService) => Promise<unknown> }>([
  { name: "a refused token", notice: (auth) => auth.getServiceToken(true).catch(() => undefined) },
  { name: "a look at the user", notice: (auth) => auth.getUser() },
])("learns by $name that the service has ended the session, and says so once", async ({ notice }) => {
  const { auth, changes, events } = await startSignedIn();
  // Makes the host hold a token before the session ends. `getServiceToken` must refuse later all
  // the same, which it does by asking for the cookie before it looks at the held token.
  await auth.getServiceToken();
  const cookie = await auth.getSessionCookie();
  // Signs out past the host, with the host's own cookie, so the host still believes in its session
  // until `notice` makes it ask.
  await fetch(`${platform.origin}/auth/api/sign-out`, { method: "POST", headers: { cookie } });
  await notice(auth);
  await expect(auth.getServiceToken()).rejects.toThrow(DesktopSessionAbsentError);
  // Two calls at once and one afterwards cover both ways in which several failing requests can
  // report the same loss; a single event may come of them.
  await Promise.all([changes.endLostSession(), changes.endLostSession()]);
  await changes.endLostSession();
  expect(events).toEqual([{ epoch: 2, reason: "signed-out" }]);
});

it("moves on after operations that change who is signed in, and only then", async () => {
  const { auth, changes, events } = await startSignedIn(jana);
  const list = await changes.executeOperation({ operation: "organization.list" });
  expect(list).toMatchObject({ ok: true, data: [{ id: "org-hoffmann", type: "personal" }] });
  const session = await changes.executeOperation({ operation: "session.get" });
  expect(session).toMatchObject({ ok: true, data: { session: { activeOrganizationId: "org-hoffmann" } } });
  // Searches names as well as values, in any case, so a field such as a session token would fail
  // here even if it were renamed slightly.
  expect(JSON.stringify(session)).not.toMatch(/token/i);
  expect(events).toEqual([]);

  const organization = { name: "Hoffmann Umzüge", slug: "hoffmann-umzuege", type: "business" };
  const created = await changes.executeOperation({ operation: "organization.create", ...organization });
  expect(created).toMatchObject({ ok: true, data: { slug: "hoffmann-umzuege" } });
  // The new organization becomes the active one, so its creation is reported as a switch although
  // nobody asked for one.
  expect(events).toEqual([{ epoch: 2, reason: "organization-switched" }]);

  // The answer is lost, and the identity looks the same; still the password may be another one.
  platform.faults.add({ path: "/auth/api/change-password", drop: "after", times: 1 });
  const passwords = { currentPassword: SEED_PASSWORD, newPassword: `${SEED_PASSWORD}2` };
  const changed = await changes.executeOperation({ operation: "password.change", ...passwords });
  // The lost answer becomes a result with status 503. That lies outside the range from 400 to 499,
  // so it proves nothing about the password, and the event follows.
  expect(changed).toMatchObject({ ok: false, error: { code: "AUTH_SERVICE_UNAVAILABLE", status: 503 } });
  expect(events.at(-1)).toEqual({ epoch: 3, reason: "authenticated" });

  // The first attempt did reach the service, so the current password given here is no longer
  // right. Status 400 proves that nothing changed, and the count of events stays at 2.
  const refused = await changes.executeOperation({ operation: "password.change", ...passwords });
  expect(refused).toMatchObject({ ok: false, error: { status: 400 } });
  expect(events).toHaveLength(2);
  expect(await auth.getUser()).toMatchObject({ email: jana });
});

it("has the answers to the page's first questions before they are asked, once and for the same session only", async () => {
  // Both hosts load the same cookies from the folder when they are created. They have to exist
  // before `later` changes its session, because the file is not read again.
  const host = startHost(await startSignedIn());
  const later = startHost(host);
  const questions = [
    { operation: "organization.getFull", organizationId: "org-rheinland" },
    { operation: "organization.getActiveMember" },
  ] as const;
  host.auth.readAhead();
  later.auth.readAhead();
  // Reads follow each other: behind these, both have their answers.
  await Promise.all([host.auth.getSessionCookie(), later.auth.getSessionCookie()]);

  await later.changes.switchOrganization("org-kessler");
  // The switch keeps the cookie generation, so the age and session checks alone would still accept
  // the old answer. It is gone because any request other than a GET clears what is held.
  expect(await later.auth.executeOperation(questions[1])).toMatchObject({ data: { organizationId: "org-kessler" } });
  await later.auth.requestAuth("en");
  await later.changes.completeSignIn(await signInWithBrowser(later.opened[0] ?? "", tobias));
  expect(await later.auth.getUser()).toMatchObject({ email: tobias });

  // From here on an answer can only be one that `host` already holds. Those count as fresh for 10
  // seconds by the real clock, so everything since `readAhead`, including the second sign-in, has
  // to fit into that time.
  platform.faults.add({ path: "/auth/api", drop: "before" });
  expect(await host.auth.getUser()).toMatchObject({ email: sabine });
  // The first `getUser` took the held answer away, so this one has to ask the service and fails.
  await expect(host.auth.getUser()).rejects.toThrow();
  for (const question of questions) {
    expect(await host.auth.executeOperation(question)).toMatchObject({ ok: true });
    // Unlike `getUser`, an operation reports an unreachable service as a result and does not
    // reject.
    expect(await host.auth.executeOperation(question)).toMatchObject({ ok: false });
  }
});

it("lasts for this run only where there is no secret storage", async () => {
  const secrets = createTestSecrets();
  // Has to be set before the host is created, since the storage decides at that moment whether to
  // read its file or discard it.
  secrets.available = false;
  const host = startHost({ folder: createTemporaryFolder(), secrets });
  await host.auth.requestAuth("en");
  expect(await host.changes.completeSignIn(await signInWithBrowser(host.opened[0] ?? "", sabine))).toBe(true);
  expect(await host.auth.getUser()).toMatchObject({ email: sabine });
  expect(readFolder(host.folder)).toBe("");
  // The cookies were only in the first host's memory, so a second one on the same folder starts
  // with nobody signed in.
  expect(await startHost(host).auth.getUser()).toBeNull();
});
