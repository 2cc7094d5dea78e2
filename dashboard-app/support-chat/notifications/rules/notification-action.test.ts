/*
 * Checks where a notice leads and when it pops up. The table sends each payload through action and
 * link together, so a row fails if either step changes. The second test calls one memory three
 * times, and its order matters because each call builds on what the earlier ones remembered.
 */
import { expect, it } from "vitest";
import type { InboxNotification } from "./inbox-notification";
import { createNoticeMemory } from "./native-notification";
import { notificationActionOf } from "./notification-action";
import { notificationActionHref, type WorkspaceBasePath } from "./notification-href";

/**
 * Valid apart from the missing action. Its programme is not in the restriction table, so rows can
 * add fleet and customer actions alike.
 */
const reminder = { kind: "lifecycle.reminder", programKey: "fleet.first_steps", stepKey: "day_3" };
/**
 * A full id, which the successful rebooking row needs; the row with "7" shows that a short one
 * yields no link.
 */
const order = "7f7fd642-0795-4055-a808-210e3e219219";

// Each row holds a name, a payload, the base path of the workspace and the expected link, where
// undefined means that the notice leads nowhere. Rows that repeat a payload under another base
// path show that the same action can have a link in one workspace and none in another.
it.each<[string, Record<string, string>, WorkspaceBasePath, string | undefined]>([
  [
    "a message",
    { kind: "chat.message_created", conversationId: "c 1", orderId: "o" },
    "/fleet",
    "/fleet/inbox?conversationId=c%201",
  ],
  [
    "a message about an issue",
    { kind: "chat.message_created", conversationId: "c", orderId: "o", issueId: "i" },
    "",
    "/help?case=i&order=o",
  ],
  [
    "the same for a driver",
    { kind: "chat.message_created", conversationId: "c", orderId: "o", issueId: "i" },
    "/driver",
    undefined,
  ],
  [
    "an unknown kind with an order",
    { kind: "something.new", orderId: "o", conversationId: "c" },
    "/business",
    "/business/orders?orderId=o",
  ],
  ["an order for dispatch", { orderId: "o", audience: "fleet_operator" }, "/fleet", "/fleet/dispatch?orderId=o"],
  ["the same elsewhere", { orderId: "o", audience: "fleet_operator" }, "/business", undefined],
  ["a reward without campaign", { kind: "mission.reward_available", orderId: "o" }, "", undefined],
  [
    "a tender for nobody known",
    { kind: "tender.invited", tenderId: "t", recipientKind: "carrier", orderId: "o" },
    "/fleet",
    undefined,
  ],
  [
    "a broadcast",
    { broadcastId: "b", actionUrl: "https://www.trovela.example/news" },
    "",
    "https://www.trovela.example/news",
  ],
  [
    "a broadcast to a look-alike",
    { broadcastId: "b", actionUrl: "https://trovela.example.evil.test/", orderId: "o" },
    "",
    "/orders?orderId=o",
  ],
  ["a reminder", { ...reminder, actionKey: "fleet.invite_driver" }, "/fleet", "/fleet/fleet?tab=drivers"],
  [
    "a reminder of a wrong programme",
    { ...reminder, programKey: "A.b", actionKey: "fleet.invite_driver" },
    "/fleet",
    undefined,
  ],
  [
    "rebooking without a real order",
    { ...reminder, actionKey: "customer.rebook", orderId: "7" },
    "/business",
    undefined,
  ],
  [
    "rebooking",
    { ...reminder, actionKey: "customer.rebook", orderId: order, organizationId: "org" },
    "/business",
    `/account-select?organizationId=org&returnTo=${encodeURIComponent(`/business/reorder?orderId=${order}&organizationId=org`)}`,
  ],
])("leads from %s", (_, payload, base, href) => {
  // The surface is always the dashboard here, so only the payload and the base path vary.
  expect(notificationActionHref(notificationActionOf(payload, "dashboard"), base)).toBe(href);
});

it("tells of each new notice once, and of none that was there before", () => {
  // Only `id` and `unread` are filled in, as `takeNew` reads nothing else; the cast covers the
  // remaining fields.
  const notice = (id: string, unread = true) => ({ id, unread }) as InboxNotification;
  const memory = createNoticeMemory();
  const told = (...notices: InboxNotification[]) => memory.takeNew(notices).map(({ id }) => id);
  // The first call only sets the starting point: both ids are remembered, including the one
  // already read.
  expect(told(notice("old"), notice("read", false))).toEqual([]);
  // "read" is unread now but known from the start, so it stays silent. "later" is still read, so
  // it is neither told nor remembered.
  expect(told(notice("new"), notice("later", false), notice("old"), notice("read"))).toEqual(["new"]);
  // "later" has become unread and was never remembered, so it is told now, whereas "new" was told
  // in the call before.
  expect(told(notice("new"), notice("later"))).toEqual(["later"]);
});
