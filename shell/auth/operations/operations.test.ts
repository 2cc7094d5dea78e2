/*
 * Checks the way of an operation from page to service and back, with a stub in place of the
 * network. The first tests run whole operations to see which mail addresses are refused or
 * rewritten before sending. The others call the request builder and the sanitizers directly and
 * compare what they keep, move or drop.
 */
import { expect, it, vi } from "vitest";
import { PUBLIC_ORIGINS } from "#sdk/addresses";
import { sanitizeDesktopAuthUser } from "../desktop-auth-user";
import { executeDesktopAuthOperation, toAuthServiceRequest } from "./execute-auth-operation";
import { sanitizeAuthResponseValue } from "./response-values";

const signIn = "https://auth.example";
const reset = `${signIn}/en/reset-password?app=dashboard`;

it.each([
  [reset, true],
  [`${reset}&returnTo=/de/orders`, true],
  [`${reset}&app=dashboard`, false],
  [`${reset}&returnTo=//evil.example`, false],
  [`${reset}&returnTo=/%5Cevil.example`, false],
  [`${reset}&token=1`, false],
  [`${reset}#`, false],
  [`${signIn}/en/reset-password`, false],
  [`${signIn}/fr/reset-password?app=dashboard`, false],
  ["https://auth.example.evil.example/en/reset-password?app=dashboard", false],
  ["https://me@auth.example/en/reset-password?app=dashboard", false],
])("a password mail leading to %s is sent: %s", async (redirectTo, sent) => {
  const send = vi.fn(async () => ({ data: { status: true }, error: null }));
  const operation = { operation: "password.requestReset", email: "a@b.example", redirectTo } as const;
  const options = { signInOrigin: signIn, send, signal: new AbortController().signal, onDispatched: vi.fn() };
  const result = await executeDesktopAuthOperation(operation, options);
  expect(result).toMatchObject(
    sent ? { ok: true, data: { status: true } } : { error: { code: "PASSWORD_RESET_REDIRECT_NOT_ALLOWED" } },
  );
  expect(send).toHaveBeenCalledTimes(sent ? 1 : 0);
  // A refused address must not count as dispatched, so both calls are counted.
  expect(options.onDispatched).toHaveBeenCalledTimes(sent ? 1 : 0);
});

it("leads a mail to the sign-in that this host was started with", async () => {
  const send = vi.fn(async () => ({ data: {}, error: null }));
  const options = { signInOrigin: signIn, send, signal: new AbortController().signal, onDispatched: vi.fn() };
  // This origin differs from signIn, so the address would fail the callback check if it were not
  // rewritten first.
  const address = `${PUBLIC_ORIGINS.auth}/de/login?app=dashboard`;
  await executeDesktopAuthOperation({ operation: "user.delete", callbackURL: address }, options);
  expect(send).toHaveBeenCalledWith(
    expect.objectContaining({ body: { callbackURL: `${signIn}/de/login?app=dashboard` } }),
  );
});

it("sends each field where the service reads it", () => {
  const phone = { phoneNumber: "+49123456", channel: "sms", locale: "de" } as const;
  // Comparing the whole request also proves that channel and locale moved to headers and left no
  // copy in the body.
  expect(toAuthServiceRequest({ operation: "phone.sendOtp", ...phone })).toEqual({
    method: "POST",
    path: "/phone-number/send-otp",
    query: {},
    headers: { "accept-language": "de", "X-Phone-OTP-Channel": "sms" },
    body: { phoneNumber: "+49123456" },
  });
  const members = { operation: "organization.listMembers", limit: 10 } as const;
  // The number 10 becomes the text "10", because query values are strings.
  expect(toAuthServiceRequest(members)).toMatchObject({ method: "GET", query: { limit: "10" } });
  const verify = { operation: "phone.verify", phoneNumber: "+49123456", code: "123456" } as const;
  // The operation above does not carry this field; it comes from the fixed fields.
  expect(toAuthServiceRequest(verify).body).toMatchObject({ updatePhoneNumber: true });
});

it("lets no credential through to a page, at any depth", () => {
  // The last key is no credential. It is dropped because ordinary records keep only listed names.
  const secrets = { accessToken: "x", setCookie: "x", refresh_token: "x", token: "x", password: "x", unknown: "x" };
  const value = {
    ...secrets,
    user: { id: "u", ...secrets, name: "n".repeat(200_000) },
    members: [{ role: "driver", ...secrets }],
    metadata: { fleetSize: 25, nested: { apiSecret: "x", colour: "red" } },
  };
  // The name loses 3,392 of its 200,000 characters. Metadata has no list of readable names, so
  // colour stays while apiSecret is still refused by its key.
  expect(sanitizeAuthResponseValue(value)).toEqual({
    user: { id: "u", name: "n".repeat(196_608) },
    members: [{ role: "driver" }],
    metadata: { fleetSize: 25, nested: { colour: "red" } },
  });
});

const person = { id: "u", email: "a@b.example", name: "Anna", emailVerified: true };

// A locale is trimmed and cut to its language, while "fr" yields none. Anonymous users and an
// emailVerified that is not a boolean give no user at all.
it.each([
  { record: { ...person, locale: " de-AT " }, user: { locale: "de" } },
  { record: { ...person, language: "fr", phone: "+49" }, user: { phoneNumber: "+49", phoneNumberVerified: false } },
  { record: { ...person, isAnonymous: true }, user: null },
  { record: { ...person, emailVerified: "yes" }, user: null },
])("shows pages $user of a user record", ({ record, user }) => {
  // A null user stays null. Otherwise the expectation starts from person, not from the record, so
  // raw fields such as phone or language must not come through.
  const expected = user && { ...person, phoneNumber: null, phoneNumberVerified: false, ...user };
  expect(sanitizeDesktopAuthUser(record)).toEqual(expected);
});
