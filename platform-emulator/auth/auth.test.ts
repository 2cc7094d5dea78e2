/*
 * Drives one running platform over HTTP and checks sign-in, tokens, codes and account deletion
 * from the outside. The cases share that platform and run in order, so what one does stays for the
 * next: the clock keeps its advance, deleted accounts are gone and the outbox keeps growing. Each
 * case therefore signs in for itself, and the mail cases look up their messages by recipient.
 */
import { afterAll, beforeAll, expect, it } from "vitest";
import { type Platform, SEED_PASSWORD, startPlatform } from "../index";
import { cookieOf, postAuth, serviceToken, signInOnDesktop } from "../testing/sign-in";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

it("signs the desktop in with a one-time record and issues a token for the active organization", async () => {
  const cookie = await signInOnDesktop(platform, "sabine.kessler@trovela.example");
  const { access_token: token, refresh_token: refresh } = await serviceToken(platform, cookie);
  // A token is three base64url parts joined by dots; the first two are JSON and are read here
  // without checking the signature.
  const [head, payload] = token
    .split(".")
    .slice(0, 2)
    .map((part) => JSON.parse(Buffer.from(part, "base64url").toString()));
  expect(head.typ).toBe("at+jwt");
  expect(payload).toMatchObject({
    sub: "user-sabine",
    organization_id: "org-rheinland",
    client_id: "trovela-desktop-dashboard",
  });
  expect(refresh).toBeTruthy();

  // The switch is stored with the session, so the same cookie afterwards yields a token for the
  // other organization.
  const switched = await postAuth(
    platform,
    "/electron/organization/set-active",
    { organizationId: "org-kessler" },
    { cookie },
  );
  expect(switched.status).toBe(200);
  const next = (await serviceToken(platform, cookie)).access_token.split(".")[1] ?? "";
  expect(JSON.parse(Buffer.from(next, "base64url").toString()).organization_id).toBe("org-kessler");
});

it("asks for a security check before codes go to suspicious numbers", async () => {
  const cookie = cookieOf(
    await postAuth(platform, "/sign-in/email", { email: "jana.hoffmann@trovela.example", password: SEED_PASSWORD }),
  );
  const body = { phoneNumber: "+4915012345678" };
  const refused = await postAuth(platform, "/phone-number/send-otp", body, { cookie });
  // The matcher compares only the fields named here, so the wording of the message may change
  // while status and code may not.
  expect([refused.status, await refused.json()]).toMatchObject([403, { code: "OTP_BOT_CHALLENGE_REQUIRED" }]);
  const sent = await postAuth(platform, "/phone-number/send-otp", body, {
    cookie,
    "x-phone-otp-challenge": "passed-the-security-check",
  });
  expect(sent.status).toBe(200);
  expect(platform.outbox.at(-1)?.text).toMatch(/^\d{6}$/);
});

it("lets a service token run out by the platform's clock", async () => {
  const cookie = await signInOnDesktop(platform, "tobias.arndt@trovela.example");
  const statusWith = async (token: string) =>
    (await fetch(`${platform.origin}/api/users/me/onboarding`, { headers: { authorization: `Bearer ${token}` } }))
      .status;
  const { access_token: token } = await serviceToken(platform, cookie);
  expect(await statusWith(token)).toBe(200);
  // 61 * 60,000 = 3,660,000 ms, an hour and a minute, without any real waiting. The advance stays
  // in force for the cases after this one.
  platform.clock.advance(61 * 60_000);
  expect(await statusWith(token)).toBe(401);
  // The session outlives the token: the same cookie still gets a fresh one, stamped with the
  // advanced time.
  expect(await statusWith((await serviceToken(platform, cookie)).access_token)).toBe(200);
});

it("confirms a new address, sets a new password and deletes the account by mail", async () => {
  const email = "tom.reuter@trovela.example";
  const account = { email, password: SEED_PASSWORD, name: "Tom Reuter", callbackURL: "/de/onboarding/verified" };
  const cookie = cookieOf(await postAuth(platform, "/sign-up/email", account));
  // Reads the outbox anew at each call, so at(-1) further down means the latest mail to this
  // address at that moment.
  const sentTo = () => platform.outbox.filter(({ to }) => to === email).map(({ text }) => text);
  // Signing up sends both a code and a link; each is told by its form, not by its place in the
  // outbox.
  const code = sentTo().find((text) => /^\d{6}$/.test(text)) ?? "";
  const link = sentTo().find((text) => text.startsWith("http")) ?? "";
  const german = { cookie, "accept-language": "de" };
  const refused = await postAuth(platform, "/email-otp/verify-email", { email, otp: "000000" }, german);
  expect(await refused.json()).toMatchObject({ code: "INVALID_OTP", message: "Dieser Code stimmt nicht." });
  expect((await postAuth(platform, "/email-otp/verify-email", { email, otp: code }, { cookie })).status).toBe(200);
  const followed = await fetch(link, { headers: { cookie }, redirect: "manual" });
  expect(followed.headers.get("location")).toBe("/de/onboarding/verified");

  const redirectTo = `${platform.origin}/de/reset-password?app=dashboard`;
  await postAuth(platform, "/request-password-reset", { email, redirectTo }, { cookie });
  // The redirect from the mailed link is followed here, so page.url is the final address, with the
  // token in its query.
  const page = await fetch(sentTo().at(-1) ?? "");
  expect(await page.text()).toContain("Neues Passwort");
  const token = new URL(page.url).searchParams.get("token");
  await postAuth(platform, "/reset-password", { token, newPassword: "Another-2026!" });
  const signIn = (password: string) => postAuth(platform, "/sign-in/email", { email, password });
  expect([(await signIn(SEED_PASSWORD)).status, (await signIn("Another-2026!")).status]).toEqual([401, 200]);

  const own = { cookie: cookieOf(await signIn("Another-2026!")) };
  const fleet = { name: "Reuter Fracht", slug: "reuter-fracht", type: "fleet" };
  expect((await postAuth(platform, "/organization/create", fleet, own)).status).toBe(200);
  await postAuth(platform, "/delete-user", { callbackURL: `${platform.origin}/de/login` }, own);
  const open = (headers = {}) => fetch(sentTo().at(-1) ?? "", { headers, redirect: "manual" });
  // Without a session the link only leads to the login page and deletes nothing, so the same link
  // still works in the next step.
  expect((await open()).headers.get("location")).toContain("/de/login?returnTo=%2Fauth%2Fapi%2Fdelete-user");
  expect((await open(own)).headers.get("location")).toBe(`${platform.origin}/de/login`);
  expect((await signIn("Another-2026!")).status).toBe(401);
  expect(platform.accounts.organization.filter(({ slug }) => slug === fleet.slug)).toEqual([]);
});

it("keeps the last owner of a shared workspace, whatever was true when he asked for the mail", async () => {
  const [sabine, renate] = ["sabine.kessler@trovela.example", "renate.fuchs@trovela.example"];
  // This is the live row, not a copy: setting its role makes a second owner without any request.
  const membership = platform.accounts.member.find(({ userId }) => userId === "user-renate");
  if (!membership) throw new Error("Renate is no member");
  membership.role = "owner";
  // Returns a function that opens the link later, so both mails can be asked for while there are
  // still two owners.
  const askAs = async (email: string) => {
    const own = { cookie: cookieOf(await postAuth(platform, "/sign-in/email", { email, password: SEED_PASSWORD })) };
    await postAuth(platform, "/delete-user", { callbackURL: `${platform.origin}/de/login` }, own);
    const link = platform.outbox.findLast(({ to }) => to === email)?.text ?? "";
    return () => fetch(link, { headers: own, redirect: "manual" });
  };
  const [openAsRenate, openAsSabine] = [await askAs(renate), await askAs(sabine)];
  // The redirect means that this deletion went through, which leaves the other person as the last
  // owner.
  expect((await openAsRenate()).status).toBe(302);
  const refused = await openAsSabine();
  expect([refused.status, await refused.text()]).toEqual([
    409,
    expect.stringContaining("Account wurde nicht gelöscht"),
  ]);
  expect((await postAuth(platform, "/sign-in/email", { email: sabine, password: SEED_PASSWORD })).status).toBe(200);
});
