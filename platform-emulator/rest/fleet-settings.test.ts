/*
 * Runs a fleet's settings, a user's profile and the public service areas through a real platform
 * over HTTP. One platform serves the whole file, with an owner and a driver signed in once, so
 * changes such as a blocked driver or a left marketplace last into later tests. Answers are parsed
 * with the SDK's own schemas where they exist, and the order service is called over Connect to
 * show that rules saved by REST bind it too.
 */
import { ConnectError, createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { classifyStopExclusion, type ServiceAreaConfig, versionedCompanyRulesSchema } from "#sdk/forms";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { OrderOrigin, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { type Platform, startPlatform, transportFor } from "../index";
import { restFor } from "../testing/rest";

type Call = Awaited<ReturnType<typeof restFor>>;

/**
 * Set in beforeAll and shared by the tests below; none of them starts with fresh data.
 */
let platform: Platform;
let owner: Call;
let driver: Call;
beforeAll(async () => {
  platform = await startPlatform();
  owner = await restFor(platform, "sabine.kessler@trovela.example");
  driver = await restFor(platform, "anton.weber@trovela.example");
});
afterAll(() => platform.stop());

it("shows a fleet its drivers and where they are", async () => {
  const { drivers } = (await owner("GET", "/api/fleet/drivers")).body;
  expect(drivers).toHaveLength(18);
  // A driver on the move is picked because only a stored state can provide both fresh presence and
  // coordinates.
  const moving = drivers.find(({ status }: { status: string }) => status === "busy");
  expect(moving).toMatchObject({ presenceHealth: "fresh", location: { latitude: expect.any(Number) } });
  // The single route must give exactly what the list gives, as both come from the same
  // description.
  expect((await owner("GET", `/api/fleet/drivers/by-id/${moving.userId}`)).body.driver).toEqual(moving);
  // This user is not among the fleet's drivers, so the answer is 404 rather than a description.
  expect((await owner("GET", "/api/fleet/drivers/by-id/user-jana")).status).toBe(404);
  expect((await driver("GET", "/api/fleet/drivers")).status).toBe(403);
});

it("keeps company rules, holds dispatchers to them and refuses changes of an older version", async () => {
  const { rules, version } = versionedCompanyRulesSchema.parse((await owner("GET", "/api/fleet/company-rules")).body);
  // Sent without `since`, so that the check on the saved rule proves the server filled in the day.
  const blocked = { ...rules, blockedDrivers: [{ driverId: "user-driver-01", reason: "Pause" }] };
  // Keeps the version read at the start. The first call raises the stored version, so the same
  // call made again is out of date and gets 409.
  const write = () => owner("PUT", "/api/fleet/company-rules", { rules: blocked, expectedVersion: version });
  const saved = versionedCompanyRulesSchema.parse((await write()).body);
  expect(saved.rules.blockedDrivers[0]?.since).toMatch(/^\d{4}-\d\d-\d\d$/);
  expect(await write()).toMatchObject({ status: 409, body: { code: "version_conflict" } });

  const orders = createClient(OrderService, await transportFor(platform, "tobias.arndt@trovela.example"));
  // Needs an order that is still pending and belongs to the fleet itself, for assignInternalOrder
  // to get as far as the company rules.
  const open = platform.store.orders
    .list("org-rheinland")
    .find(({ status, origin }) => status === OrderStatus.PENDING && origin === OrderOrigin.FLEET_INTERNAL);
  const assign = orders.assignInternalOrder({
    id: open?.id,
    etag: open?.etag,
    assignment: { driverUserId: "user-driver-01" },
  });
  // The catch turns the rejection into a value, so that the error details can be read; they carry
  // the reason the owner typed.
  const refused = ConnectError.from(await assign.catch((reason) => reason)).findDetails(ErrorInfoSchema);
  expect(refused).toMatchObject([{ reason: "DRIVER_BLOCKED_BY_COMPANY_RULES", metadata: { block_reason: "Pause" } }]);
});

it("does once what comes again under its key, also when the first answer was lost", async () => {
  const path = "/api/organizations/api-keys";
  const request = { mode: "test", scopes: ["quotes:create"], expiresInDays: null };
  // The label varies while the key attempt-1 stays, which lets one helper test both a true repeat
  // and a different request under a used key.
  const make = (label: string) => owner("POST", path, { ...request, label }, "attempt-1");
  // Drops one answer after the work is done: the client sees a failure although the key has been
  // created.
  platform.faults.add({ path, times: 1, drop: "after" });
  await expect(make("ERP")).rejects.toThrow();
  const { key } = (await make("ERP")).body;
  // One entry in the list proves that the retry created no second key. The list shows only the
  // first 13 characters of the secret.
  expect((await owner("GET", path)).body.keys).toMatchObject([{ id: key.id, start: key.key.slice(0, 13) }]);
  // The same key with another label is a different request, so it is refused instead of answered
  // with the old result.
  expect(await make("Shop")).toMatchObject({ status: 409, body: { code: "idempotency_key_reused" } });
});

it("closes the marketplace to a fleet that leaves it", async () => {
  // Reads the entitlement anew on each call, as the client would see it after the change.
  const isOpen = async () => {
    const { organizationEntitlements } = (await owner("GET", "/api/users/me/onboarding")).body;
    return organizationEntitlements.find(({ module }: { module: string }) => module === "marketplace_dispatch").enabled;
  };
  expect(await isOpen()).toBe(true);
  expect((await owner("PATCH", "/api/fleet/platform-features", { enabled: false })).body.enabled).toBe(false);
  expect(await isOpen()).toBe(false);
});

it("keeps a user's name, language and picture", async () => {
  // A first name alone is refused; the profile is written as a whole.
  expect((await driver("PUT", "/api/users/profile", { first_name: "Toni" })).status).toBe(400);
  const change = { first_name: "Toni", last_name: "Weber", language: "en", e_receipt_enabled: true };
  expect((await driver("PUT", "/api/users/profile", change)).body).toMatchObject({ ...change, name: "Toni Weber" });

  // Announces four bytes, which is the length of the file sent below.
  const request = { contentLength: 4, contentType: "image/png" };
  const { uploadUrl, imageUrl } = (await driver("POST", "/api/users/avatar/upload-url", request)).body;
  const form = new FormData();
  form.set("file", new File(["\x89PNG"], "me.png", { type: "image/png" }));
  // The upload goes straight to the returned address with plain fetch, without the driver's
  // session.
  expect((await fetch(uploadUrl, { method: "POST", body: form })).status).toBe(200);
  expect((await fetch(imageUrl)).headers.get("content-type")).toBe("image/png");
  // The profile points to the picture once it is uploaded, with no further call to save it.
  expect((await driver("GET", "/api/users/profile")).body.avatar_url).toBe(imageUrl);
});

it("tells anybody where it picks up and delivers", async () => {
  // Plain fetch without signing in, since this configuration is public.
  const { data } = (await (await fetch(`${platform.origin}/api/config/service-areas?locale=de`)).json()) as {
    data: ServiceAreaConfig;
  };
  const cologne = { latitude: 50.94, longitude: 6.96 };
  const leipzig = { latitude: 51.34, longitude: 12.37 };
  const heligoland = { latitude: 54.18, longitude: 7.89 };
  const reason = (from: typeof cologne, to: typeof cologne) => classifyStopExclusion(data, from, to).reasonCode;
  // Direction matters: Leipzig is fine as a destination but not as a pickup. Heligoland is refused
  // by an exclusion, even with a pickup in Cologne. An empty reason means that the trip is
  // possible.
  expect([reason(cologne, leipzig), reason(leipzig, cologne), reason(cologne, heligoland)]).toEqual([
    "",
    "OUTSIDE_PICKUP",
    "EXCLUDED",
  ]);
});
