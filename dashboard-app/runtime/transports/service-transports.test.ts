/*
 * Sends calls through the real transports to Connect services that each test defines, with a fake
 * desktop host carrying the requests in between. The host records what it is given, so the tests
 * can look at headers and at whether anything was sent at all. One test does without the host and
 * takes the browser's way through a stubbed fetch. The platform is installed globally, so it is
 * removed again after each test.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError, type ConnectRouter, createClient, createConnectRouter } from "@connectrpc/connect";
import { createFetchHandler } from "@connectrpc/connect/protocol";
import { afterEach, expect, it, vi } from "vitest";
import { MoneySchema } from "#sdk/gen/common/v1/types_pb";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { DashboardRuntimeConfig } from "../config/check-runtime-config";
import { installDashboardRuntimeConfig } from "../config/dashboard-runtime-config";
import { createDesktopPlatform } from "../hosts/desktop-platform";
import type { DashboardPlatform } from "../platform/dashboard-platform";
import { installDashboardPlatform } from "../platform/platform-registry";
import { sendChange } from "../queries/send-change";
import { createFakeHost, type FakeSession, fakeSession } from "../testing/fake-host";
import { platformNow } from "../time/platform-clock";
import { organizationCallOptions } from "./request-identity";
import { createServiceTransport, dispatchTransport, orderTransport } from "./service-transports";
import { toWorkspaceContextError } from "./workspace-context-error";

/**
 * Does nothing at first, so that the cleanup also works when a test fails before it installs a
 * platform.
 */
let uninstall = () => {};
afterEach(() => uninstall());

/** Real calls over real frames to services that the test writes. */
function serve(routes: (router: ConnectRouter) => void, session: FakeSession = fakeSession("user-1", "org-1")) {
  const router = createConnectRouter();
  routes(router);
  // Connect's handlers are found by request path, which is also how the fake host's answer picks
  // one.
  const handlers = new Map(router.handlers.map((handler) => [handler.requestPath, createFetchHandler(handler)]));
  const host = createFakeHost({
    session,
    async answer({ path, method, headers, body }) {
      const request = new Request(`https://api.trovela.example${path}`, { method, headers, body });
      // A path without a handler gets an empty 404 that is no Connect error; the last test relies
      // on this.
      return handlers.get(path)?.(request) ?? new Response(null, { status: 404 });
    },
  });
  // The interceptors look the platform up when a call is made, so it must be installed before the
  // first call, though the transports are imported earlier.
  uninstall = installDashboardPlatform(
    createDesktopPlatform({ bridge: host.bridge, embeddedStripe: false, reloadPage: () => {} }),
  );
  return host;
}

/**
 * Names arrive in lower case here, because iterating over Headers yields them that way.
 */
const keyOf = (request?: { headers?: Record<string, string> }) => request?.headers?.["idempotency-key"];

it("marks the same assignment with the same key, whatever its repeats", async () => {
  const host = serve((router) => {
    router.service(DispatchService, { assign: () => ({}) });
    router.service(OrderService, { assignInternalOrder: () => ({}) });
  });
  const dispatch = createClient(DispatchService, dispatchTransport);
  const assignment = { orderId: "o", etag: "1", pickupLocation: { latitude: 50.9, longitude: 6.9 } };
  await dispatch.assign(assignment);
  // The blank vehicle type is trimmed before hashing, so this must give the key of the call above,
  // which names none.
  await dispatch.assign({ ...assignment, vehicleTypeId: " " });
  // The etag is part of the hashed content: a changed order makes this a new assignment.
  await dispatch.assign({ ...assignment, etag: "2" });
  const [first, second, third] = host.requests.map(keyOf);
  // The digest has 64 hexadecimal digits, which is 256 bits.
  expect(first).toMatch(/^dashboard-dispatch-[0-9a-f]{64}$/);
  expect(second).toBe(first);
  expect(third).not.toBe(first);

  const orders = createClient(OrderService, orderTransport);
  const order = { id: "o", etag: "1", assignment: { memberId: "m" } };
  await orders.assignInternalOrder(order);
  await orders.assignInternalOrder(order);
  // Requests 0 to 2 were the dispatch calls, so the two order assignments are 3 and 4.
  expect(keyOf(host.requests[3])).toMatch(/^dashboard-order-assign-/);
  expect(keyOf(host.requests[4])).toBe(keyOf(host.requests[3]));
  // The host adds credentials and surface itself, and refuses a page that tries.
  expect(Object.keys(host.requests[0]?.headers ?? {}).sort()).toEqual([
    "accept-language",
    "connect-protocol-version",
    "connect-timeout-ms",
    "content-type",
    "idempotency-key",
    "x-correlation-id",
  ]);
});

it.each([
  { name: "a refusal", code: Code.FailedPrecondition, named: "refused" },
  { name: "a name that belongs to another call", code: Code.AlreadyExists, named: "done" },
  { name: "a lost answer", code: Code.Unavailable, named: "done" },
])("lets a record that looked the same before decide after $name: $named", async ({ code, named }) => {
  const refuse = () => {
    throw new ConnectError("", code);
  };
  serve((router) => router.service(OrderService, { assignInternalOrder: refuse, cancelOrder: refuse }));
  const orders = createClient(OrderService, orderTransport);
  // Each send fails, so "done" can come only from the second callback, which plays the look at the
  // record. "refused" means that sendChange itself rejected.
  const outcomeOf = (send: () => Promise<unknown>) => sendChange(send, async () => "done").catch(() => "refused");
  // The assignment carries a key from its interceptor, while the cancellation below has neither a
  // key nor a field that names its attempt. That is why a FailedPrecondition settles the first,
  // but leaves the second to the record.
  expect(await outcomeOf(() => orders.assignInternalOrder({ id: "o", etag: "1" }))).toBe(named);
  expect(await outcomeOf(() => orders.cancelOrder({ id: "o" }))).toBe("done");
});

it("creates no order without knowing for whom", async () => {
  serve((router) => router.service(OrderService, { createOrder: () => ({}) }), null);
  const orders = createClient(OrderService, orderTransport);
  // The interceptor throws while it works out the key, so the order never reaches the service.
  await expect(orders.createOrder({ clientIntentId: "i" })).rejects.toThrow(
    "Authenticated desktop identity is required for order idempotency",
  );
});

it("keeps amounts above 2^53 exact", async () => {
  // This is 2^53 + 1, the first whole number that a double cannot hold; passing through a
  // JavaScript number would turn it into 9007199254740992.
  const amountCents = 9_007_199_254_740_993n;
  const price = create(MoneySchema, { amountCents, currency: "EUR" });
  let received: bigint | undefined;
  serve((router) =>
    router.service(OrderService, {
      driverAcceptOrder({ offeredCarrierPrice }) {
        // Taken on the service's side, after the amount has been written to the wire and read
        // back.
        received = offeredCarrierPrice?.amountCents;
        return {};
      },
    }),
  );
  await createClient(OrderService, orderTransport).driverAcceptOrder({
    id: "o",
    etag: "1",
    offeredCarrierPrice: price,
  });
  expect(received).toBe(amountCents);
});

it("refuses a message for another organization, and tells the platform's refusals apart", async () => {
  const host = serve((router) =>
    router.service(DispatchService, {
      assign() {
        // The reason travels as a typed detail beside the message text, and must survive the way
        // back for the error to be recognized.
        const reason = create(ErrorInfoSchema, { reason: "ORGANIZATION_CONTEXT_REQUIRED" });
        throw new ConnectError("Select one", Code.FailedPrecondition, undefined, [
          { desc: ErrorInfoSchema, value: reason },
        ]);
      },
    }),
  );
  const dispatch = createClient(DispatchService, dispatchTransport);
  await expect(dispatch.assign({ organizationId: "org-2" }, organizationCallOptions("org-1"))).rejects.toThrow(
    "The request message names another organization than the request was made for.",
  );
  // The mismatch is found before sending, so the host has seen nothing.
  expect(host.requests).toEqual([]);
  // Both names agree now, so the call goes out and the refusal comes from the service.
  const error = await dispatch.assign({ organizationId: "org-1" }, organizationCallOptions("org-1")).catch((e) => e);
  expect(toWorkspaceContextError(error)).toMatchObject({ code: "organization_context_required", status: 412 });
});

it("learns the platform's time in browsers too, where nobody has signed in", async () => {
  installDashboardRuntimeConfig({ apiBaseUrl: "https://api.trovela.example" } as DashboardRuntimeConfig);
  uninstall = installDashboardPlatform({ surface: "web" } as DashboardPlatform);
  const date = new Date("2026-05-04T12:00:00Z");
  // Even a failed answer carries a Date header, and that is all the clock needs.
  vi.stubGlobal("fetch", async () => new Response(null, { status: 503, headers: { date: date.toUTCString() } }));
  const orders = createClient(OrderService, createServiceTransport("order"));
  await expect(orders.getOrder({ id: "o" })).rejects.toThrow();
  // The header counts whole seconds and the test itself takes time, hence the tolerance.
  expect(Math.abs(platformNow() - date.getTime())).toBeLessThan(2_000);
  vi.unstubAllGlobals();
});

it("takes the page of a machine on the way for an outage, not for a refusal", async () => {
  // With no routes, every path gets the empty 404. Connect by itself reads that status as
  // Unimplemented, but here it has to come out as Unavailable.
  const host = serve(() => {});
  const orders = createClient(OrderService, orderTransport);
  await expect(orders.cancelOrder({ id: "o" })).rejects.toMatchObject({ code: Code.Unavailable });
  // The transport must not repeat the call on its own.
  expect(host.requests).toHaveLength(1);
});
