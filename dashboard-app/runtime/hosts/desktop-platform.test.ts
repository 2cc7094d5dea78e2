/*
 * Runs the desktop platform against a fake host and checks its requests and its session changes.
 * The tests change the session either through the platform, as a page would, or straight at the
 * host, as if the change came from elsewhere. The platform follows a host event asynchronously, so
 * those tests wait for the outcome. The `reloadPage` mock shows whether the platform gave up on a
 * clean-up.
 */
import { expect, it, vi } from "vitest";
import type { DashboardSessionEvent } from "../platform/dashboard-platform";
import { createFakeHost, fakeSession } from "../testing/fake-host";
import { createDesktopPlatform } from "./desktop-platform";

function start(options: Parameters<typeof createFakeHost>[0] = {}) {
  const host = createFakeHost(options);
  const reloadPage = vi.fn();
  const platform = createDesktopPlatform({ bridge: host.bridge, embeddedStripe: true, reloadPage });
  return { host, platform, reloadPage };
}

const get = (path: string) => ({ destination: "api", method: "GET", path }) as const;

it("holds back what the host would refuse, and lets saving go first", async () => {
  const order: string[] = [];
  let running = 0;
  let most = 0;
  const { platform } = start({
    async answer({ path }) {
      order.push(path);
      running += 1;
      most = Math.max(most, running);
      // Keeps each request open for a moment, so that requests overlap and `most` records how many
      // the host had at once.
      await new Promise((resolve) => setTimeout(resolve, 2));
      running -= 1;
      return new Response("ok");
    },
  });
  const reads = Array.from({ length: 60 }, (_, index) => platform.network.request(get(`/api/${index}`)));
  // Asked for last, after all 60 reads.
  const save = platform.network.request({
    destination: "connect",
    method: "POST",
    path: "/orders.v1.OrderService/CreateOrder",
  });
  const answers = await Promise.all([...reads, save]);
  expect(answers.every(({ ok }) => ok)).toBe(true);
  expect(most).toBe(16);
  // The first 16 reads, at indexes 0 to 15, are under way before the save is asked for. Index 16
  // means that it took the first free place, ahead of the 44 reads still waiting.
  expect(order.indexOf("/orders.v1.OrderService/CreateOrder")).toBe(16);
});

it("asks again when the host still counts a request that has ended", async () => {
  const { platform, host } = start({ maxRequests: 12 });
  const answers = await Promise.all(Array.from({ length: 16 }, () => platform.network.request(get("/api/a"))));
  expect(answers.every(({ ok }) => ok)).toBe(true);
  // All 16 calls succeed, yet the host has recorded more than 16 requests, so some were sent again
  // without their callers noticing.
  expect(host.requests.length).toBeGreaterThan(16);
});

it("sends nothing for a session that is over", async () => {
  const { platform, host } = start();
  // Epoch 0 is not the current session's, and the empty list below shows that the call fails
  // before it reaches the host.
  await expect(platform.network.request({ ...get("/api/a"), expectedSessionEpoch: 0 })).rejects.toThrow(
    "Desktop network session changed",
  );
  expect(host.requests).toEqual([]);
});

it("marks a sign-out whose caller leads on, and only that one", async () => {
  const { platform, host } = start();
  const events: DashboardSessionEvent[] = [];
  platform.auth.onSessionChanged((event) => events.push(event));
  await platform.auth.signOut({ navigationOwnedByCaller: true });
  expect(await platform.auth.getUser()).toBeNull();
  // A second sign-out, which no caller of signOut asked for. The mark was used up by the first
  // event, so this one must come without it.
  host.changeSession(null, "signed-out");
  await vi.waitFor(() => expect(events).toHaveLength(2));
  expect(events.map(({ navigationOwnedByCaller }) => navigationOwnedByCaller)).toEqual([true, undefined]);
});

it("tells of the last of two changes that come at once", async () => {
  const { platform, host, reloadPage } = start();
  const epochs: unknown[] = [];
  platform.auth.onSessionChanged(({ epoch }) => epochs.push(epoch));
  host.changeSession(fakeSession("user-1", "org-2"), "organization-switched");
  host.changeSession(fakeSession("user-1", "org-3"), "organization-switched");
  // The first change is overtaken before listeners hear of it. Being overtaken counts as no
  // failure, hence no reload below.
  await vi.waitFor(() => expect(epochs).toEqual([3]));
  expect(await platform.auth.getSessionIdentity()).toMatchObject({ organizationId: "org-3" });
  expect(reloadPage).not.toHaveBeenCalled();
});

it("leaves the old session behind although the next change is already open", async () => {
  const { platform, host, reloadPage } = start();
  const refuse = () => Promise.reject(new Error("The desktop session scope changed"));
  const { storage } = host.bridge;
  // Each of the two refuses one call and then works as before, like a host that has moved on in
  // the middle of a clean-up.
  vi.spyOn(storage, "remove").mockImplementationOnce(refuse);
  vi.spyOn(storage, "captureSessionEpoch").mockImplementationOnce(refuse);
  await platform.auth.switchOrganization("org-2");
  expect(await platform.auth.getSessionIdentity()).toMatchObject({ organizationId: "org-2" });
  expect((await platform.network.request(get("/api/a"))).ok).toBe(true);
  expect(reloadPage).not.toHaveBeenCalled();
});

it("stays closed and begins the page anew when it cannot leave the old session behind", async () => {
  const { platform, host, reloadPage } = start();
  // A retiring listener that throws makes the whole transition fail. The host's epoch has not
  // moved since, so recover() asks for a new page.
  platform.auth.onSessionRetiring(() => {
    throw new Error("A screen could not forget");
  });
  host.changeSession(fakeSession("user-1", "org-2"), "organization-switched");
  await vi.waitFor(() => expect(reloadPage).toHaveBeenCalledTimes(1));
  // Reloading is only a mock here, so the old platform lives on and must keep refusing requests.
  await expect(platform.network.request(get("/api/a"))).rejects.toThrow("session changed");
  // The page that loads next works.
  const next = createDesktopPlatform({ bridge: host.bridge, embeddedStripe: true, reloadPage });
  // The closed state belongs to the old platform object and not to the host, so a second platform
  // on the same bridge starts open.
  expect((await next.network.request(get("/api/a"))).ok).toBe(true);
});
