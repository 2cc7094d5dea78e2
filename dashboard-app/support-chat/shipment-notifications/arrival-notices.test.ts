/*
 * Checks how a stored profile becomes a rule, what state a stop's notice gets, how the message
 * reads and what is kept when a stop is switched. Most cases spread a few changes over the shared
 * `rule` or `notice`, so a change to those shifts many expectations at once. `toMatchObject`
 * compares just the fields that a case names.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  ArrivalNoticeSettingsSchema,
  ShipmentNotificationChannel as Channel,
  GetShipmentNotificationProfileResponseSchema as Profile,
  ShipmentStopKind,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";
import { type ArrivalNoticeText, arrivalNoticePreviewText, fitsOneMessage } from "./arrival-notice-text";
import {
  type ArrivalNoticeRule,
  arrivalNoticeRuleFor,
  type StopNoticeMode,
  stopArrivalNoticeMode,
  stopArrivalNoticeState,
} from "./arrival-rule";

/**
 * Covers deliveries only and channels that need a phone; the cases below rely on both.
 */
const rule: ArrivalNoticeRule = {
  enabled: true,
  onDeparture: false,
  leadMinutes: 30,
  channels: ["sms", "whatsapp"],
  stopKinds: ["delivery"],
  source: "own",
};

it("reads a rule from the profile that is in force", () => {
  const arrivalNotice = create(ArrivalNoticeSettingsSchema, {
    enabled: true,
    leadMinutes: 20,
    channels: [Channel.EMAIL, Channel.SMS],
    stopKinds: [ShipmentStopKind.DELIVERY],
  });
  const answer = create(Profile, { profile: { arrivalNotice }, inheritsDefault: true });
  // 20 is not among the offered lead times and becomes 30. The channels come back in the order of
  // the channel table, not of the profile, and the inherited default outweighs the customer's id
  // in `source`.
  const read = arrivalNoticeRuleFor(answer, { crmAccountId: "c" }, "fleet");
  expect(read).toMatchObject({ leadMinutes: 30, channels: ["sms", "email"], source: "fleet_default" });
});

/**
 * Written without a country code on purpose: it is reduced to 491711234567, just like "+49 171
 * 1234567", so the booker is recognised in the second case.
 */
const phone = "0171 1234567";
const email = "jana@trovela.example";

it.each<[string, Partial<ArrivalNoticeRule>, StopNoticeMode, object, object, object]>([
  ["a phone", {}, "rule", { phone }, {}, { state: "planned", source: "own" }],
  [
    "the booker's own number",
    { channels: ["sms"] },
    "rule",
    { phone: "+49 171 1234567" },
    { phone },
    { state: "none" },
  ],
  ["only an e-mail address", {}, "rule", { email }, {}, { state: "missing_contact", missing: "phone" }],
  ["no phone for texts by e-mail", { channels: ["email"] }, "rule", { phone }, {}, { missing: "email" }],
  ["nobody", {}, "rule", {}, {}, { state: "missing_contact", missing: "contact" }],
  ["a stop that is left out", {}, "off", { phone }, {}, { state: "off", checked: false }],
  ["a stop that is added", { stopKinds: [] }, "on", { phone }, {}, { state: "planned", source: "stop" }],
  ["a rule for other stops", { stopKinds: ["pickup"] }, "rule", { phone }, {}, { state: "none" }],
])("with %s", (_name, change, mode, contact, booker, state) => {
  // "off" is expected only where the rule would otherwise apply; a stop that the rule leaves out
  // gives "none". An address alone gives missing "phone", because the rule's channels both need
  // one.
  expect(stopArrivalNoticeState({ ...rule, ...change }, mode, contact, booker, "delivery")).toMatchObject(state);
});

/**
 * 13:20 UTC is 14:20 in the display time zone in winter, the time that the texts below expect.
 */
const notice: ArrivalNoticeText = {
  locale: "de",
  now: new Date("2026-12-30T09:00:00Z"),
  stopKind: "delivery",
  timing: "eta",
  etaAt: new Date("2026-12-30T13:20:00Z"),
};

// Covers a sender named like the platform, which is left out, and a pickup, which does not name
// the customer. The window has no start, so it begins at the expected time, 14:20.
it.each<[Partial<ArrivalNoticeText>, string]>([
  [
    { senderName: "Trovela", customerName: "Kaffee Kranz" },
    "Ihre Lieferung von Kaffee Kranz kommt heute gegen 14:20 Uhr.",
  ],
  [
    { stopKind: "pickup", customerName: "Kranz", senderName: "RT" },
    "RT: Ihre Sendung wird heute gegen 14:20 Uhr abgeholt.",
  ],
  [{ timing: "day", windowStart: new Date("2027-01-02T09:00:00Z") }, "Ihre Lieferung kommt am Sa. 2.1."],
  [
    { locale: "en", timing: "window", windowEnd: new Date("2026-12-30T15:00:00Z"), link: "https://t.example/t/R3" },
    "Your delivery arrives today between 14:20 and 16:00. Track shipment: t.example/t/R3",
  ],
])("writes %j", (change, text) => expect(arrivalNoticePreviewText({ ...notice, ...change })).toBe(text));

it("shortens names until it is one message", () => {
  // 119 characters after trimming. With the sender the text would have 189, so the customer's name
  // shrinks to six whole words, 89 characters, and the text to 159. The sender has 20 and stays
  // whole, as the longer name is cut first.
  const customerName = "Kaffeerösterei ".repeat(8);
  const text = arrivalNoticePreviewText({ ...notice, customerName, senderName: "Rheinland Transporte" });
  expect(fitsOneMessage(text)).toBe(true);
  expect(text).toMatch(/^Rheinland Transporte: Ihre Lieferung von Kaffeerösterei .* kommt heute/);
  expect([fitsOneMessage("€".repeat(81)), fitsOneMessage("ц".repeat(70)), fitsOneMessage("ц".repeat(71))]).toEqual([
    false,
    true,
    false,
  ]);
});

it("keeps only what the rule does not say", () => {
  // Runs through on for delivery and pickup, then off for both. Since the rule covers deliveries
  // only, the two answers that agree with it are stored as "rule".
  const modes = [true, false].flatMap((checked) =>
    (["delivery", "pickup"] as const).map((kind) => stopArrivalNoticeMode(checked, rule, kind)),
  );
  expect(modes).toEqual(["rule", "on", "off", "rule"]);
});
