/*
 * Runs the rules for names and phone codes against tables of cases, without rendering or a server.
 * The name cases cover reading a profile and checking typed input; the phone cases cover the
 * channel, the offers beside it and the wait between two codes.
 */
import { expect, it } from "vitest";
import { canResendPhoneOtp, type PhoneOtpChannel, phoneOtpDelivery } from "./phone-otp-delivery";
import { checkName, profileNameParts } from "./profile-name";

/**
 * Passed as the fallback email, since no profile below has one. Its part before the @ is what
 * makes a name a placeholder.
 */
const email = "mia.winter@example.org";

it.each([
  [{ first_name: " Mia ", last_name: "", name: "Someone Else" }, "Mia", ""],
  [{ name: "Mia  Sophie van Winter" }, "Mia", "Sophie van Winter"],
  [{ name: "Trovela USER" }, "", ""],
  [{ name: "MIA.Winter@example.org" }, "", ""],
  [{ name: "Mia.Winter" }, "", ""],
  [{ name: "+49 (171) 392-0010" }, "", ""],
  [null, "", ""],
])("reads the name in %j", (profile, firstName, lastName) => {
  expect(profileNameParts(profile, email)).toEqual({ firstName, lastName });
});

// The lengths 80 and 81 stand on both sides of the limit.
it.each([
  ["  Mia  Sophie ", "Winter", { ok: true, parts: { firstName: "Mia Sophie", lastName: "Winter" } }],
  ["Mia", "  ", { ok: false, reason: "missing" }],
  ["M".repeat(80), "Winter", { ok: true, parts: { firstName: "M".repeat(80), lastName: "Winter" } }],
  ["M".repeat(81), "Winter", { ok: false, reason: "too_long" }],
])("checks the name %s %s", (firstName, lastName, result) => {
  expect(checkName({ firstName, lastName })).toEqual(result);
});

const german = "+4917139200100";
const swiss = "+41781234567";

// Each row has the number, the channel of the last send or null for none, the expected channel,
// and the other ways on offer, joined by a blank.
it.each<[string, PhoneOtpChannel | null, PhoneOtpChannel, offers: string]>([
  [german, null, "whatsapp", "sms call"],
  ["+33612345678", null, "whatsapp", "sms"],
  ["+4922155501004", null, "voice", ""],
  ["+33142685300", null, "sms", ""],
  [swiss, "voice", "voice", ""],
  [swiss, "sms", "sms", "call"],
])("sends a code to %s after %s by %s", (phoneNumber, last, channel, offers) => {
  const delivery = phoneOtpDelivery(phoneNumber, last && { phoneNumber, channel: last });
  expect(delivery.resendChannel).toBe(channel);
  expect([delivery.canOfferSms && "sms", delivery.canOfferCall && "call"].filter(Boolean).join(" ")).toBe(offers);
});

it("forgets how a code went to another number, and waits before the next one", () => {
  expect(phoneOtpDelivery(german, { phoneNumber: swiss, channel: "voice" }).deliveredBy).toBe("whatsapp");
  // At 100 seconds, a code sent at 71 has one second left (71 + 30 - 100), one sent at 70 has
  // none, and 0 stands for no code sent.
  expect([0, 71, 70].map((sentAt) => canResendPhoneOtp(sentAt, 100))).toEqual([true, false, true]);
});
