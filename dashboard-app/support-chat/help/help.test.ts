/*
 * Checks the pure rules of the help area without rendering anything: who is offered a hotline, how
 * an order's state becomes a status key, and how parameters are removed from an address.
 */
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderExecutionOutcome } from "#sdk/gen/orders/v1/order_pb";
import { hrefWith, orderHelpStatusKey } from "./rules/help-workspace";
import { resolveSupportHotline } from "./rules/hotline";

/**
 * A valid base that each case changes in one point. The display number is a single blank, so it
 * counts as not given.
 */
const settings = {
  enabled: true,
  phoneNumber: "+4922155509000",
  displayPhoneNumber: " ",
  serviceHoursDe: "Mo–Fr 7–19 Uhr",
  serviceHoursEn: "Mon–Fri, 7 am to 7 pm",
  shortInfoDe: "",
  shortInfoEn: "",
};

// A case without hours expects undefined, meaning that no hotline is offered. Digits are counted
// without the plus: seven pass, six and sixteen do not.
it.each([
  { name: "a German company", hours: "Mo–Fr 7–19 Uhr", locale: "DE-at" },
  { name: "others in English", hours: "Mon–Fri, 7 am to 7 pm", locale: "pl" },
  { name: "nobody without a company", type: "personal" },
  { name: "nobody while it is switched off", changes: { enabled: false } },
  { name: "nobody without hours in his language", changes: { serviceHoursDe: " " } },
  { name: "numbers of seven digits", changes: { phoneNumber: "+1234567" }, hours: "Mo–Fr 7–19 Uhr" },
  { name: "no number of six digits", changes: { phoneNumber: "+123456" } },
  { name: "no number of sixteen digits", changes: { phoneNumber: "+1234567890123456" } },
  { name: "no number with a blank", changes: { phoneNumber: "+49 22155509" } },
  { name: "no number with a leading zero", changes: { phoneNumber: "+0221555090" } },
])("offers the hotline to $name", ({ type = "fleet", locale = "de", changes, hours }) => {
  // The optional chaining lets one assertion cover both outcomes, as a missing hotline gives
  // undefined hours.
  expect(resolveSupportHotline({ ...settings, ...changes }, type, locale)?.serviceHours).toBe(hours);
});

it("shows the number itself where it is written in no other way", () => {
  expect(resolveSupportHotline(settings, "business", "de")).toMatchObject({
    displayNumber: settings.phoneNumber,
    callUrl: `tel:${settings.phoneNumber}`,
  });
});

const { UNSPECIFIED, RETURNED } = OrderExecutionOutcome;
// The outcome RETURNED counts for a completed order but not for one still in transit, which keeps
// its own key. An unspecified status reads as pending.
it.each([
  [OrderStatus.COMPLETED, RETURNED, "returned"],
  [OrderStatus.IN_TRANSIT, RETURNED, "in_transit"],
  [OrderStatus.UNSPECIFIED, UNSPECIFIED, "pending"],
])("says how an order stands: %s, %s is %s", (status, executionOutcome, key) => {
  expect(orderHelpStatusKey({ status, executionOutcome })).toBe(key);
});

// Null removes a parameter. When none is left, the question mark goes too, so "chat=open" without
// chat gives plain "/help".
it("leaves the other parameters of an address alone", () => {
  const params = new URLSearchParams("case=a&order=b&tab=c");
  expect(hrefWith("/help", params, { case: null, order: null })).toBe("/help?tab=c");
  expect(hrefWith("/help", new URLSearchParams("chat=open"), { chat: null })).toBe("/help");
});
