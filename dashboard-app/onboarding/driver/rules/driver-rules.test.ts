/*
 * Checks the rules behind a driver's sign-up as plain functions, without rendering anything.
 * Tables of cases feed date parsing, identity validation, the row of the identity check, the path
 * after startup and the type of an uploaded document. Where input cannot be used, the expected
 * answer is null, undefined or a map of field errors rather than an exception.
 */
import { expect, it } from "vitest";
import { localDateKey } from "#app/runtime";
import { driverRegistrationMessages as messages } from "#sdk/forms";
import { maskDateDigits, parseDateInput, readBirthday } from "./driver-date-of-birth";
import { driverDocumentMimeType } from "./driver-documents";
import { driverIdentityCheckRowState } from "./driver-identity-check-row";
import { validateDriverIdentityProfile } from "./driver-identity-profile";
import { driverStartupIntentPath } from "./driver-startup-intent";

// The language matters just for the slashed form: 5/6/2004 is 6 May in English but 5 June in
// German. A day that does not exist, such as 31.02.2004, gives null and does not roll over into
// March.
it.each([
  ["2004-05-06", "en", "2004-05-06"],
  ["06.05.2004", "en", "2004-05-06"],
  ["6.5.2004", "de", "2004-05-06"],
  ["May 6, 2004", "en", "2004-05-06"],
  ["5/6/2004", "en", "2004-05-06"],
  ["5/6/2004", "de", "2004-06-05"],
  ["12312004", "de", "2004-12-31"],
  ["31.02.2004", "de", null],
  [" ", "de", null],
])("reads %j in %s as %s", (text, language, day) => {
  const date = parseDateInput(text, language);
  // A null date passes through the && untouched, so refused input is compared with null itself.
  expect(date && localDateKey(date)).toBe(day);
});

it("takes the birthdays of adults", () => {
  // Months count from zero, so this is 10 March 2026. Whoever was born on 10.03.2008 turns 18 that
  // very day and is taken; one day younger is refused. At the other end, 1900 begins the accepted
  // years.
  const now = new Date(2026, 2, 10);
  expect(maskDateDigits("3112200x0")).toBe("31.12.2000");
  expect(["10.03.2008", "11.03.2008", "31.12.1899", "01.01.1900"].map((text) => readBirthday(text, now))).toEqual([
    "2008-03-10",
    null,
    null,
    "1900-01-01",
  ]);
});

/**
 * Valid as it stands, with a birthday that lacks leading zeros. The cases below copy it and spoil
 * one field.
 */
const identity = {
  fullName: "Nora Lindner",
  firstName: "Nora",
  lastName: "Lindner",
  email: "nora@trovela.example",
  phone: "0221 55501009",
  dateOfBirth: "1990-5-6",
};
const profile = {
  address: { street: "Lindenallee 12", postalCode: "50667", city: "Köln", country: "de" },
  licenseClasses: ["B"],
  licenseSince: 2010,
};

// Error keys are dotted paths into the given object. The last case leaves out licenseSince as
// well, so three errors must come back together.
it.each([
  [{ identity, profile }, {}],
  [{ identity: { ...identity, lastName: "" }, profile }, { "identity.lastName": messages.lastNameRequired }],
  [{ identity: { ...identity, phone: "12" }, profile }, { "identity.phone": messages.phoneInvalid }],
  [
    { identity: { ...identity, dateOfBirth: "1990-02-30" }, profile },
    { "identity.dateOfBirth": messages.dateOfBirthInvalid },
  ],
  [
    { identity, profile: { address: { ...profile.address, city: undefined }, licenseClasses: [] } },
    {
      "profile.address.city": messages.cityRequired,
      "profile.licenseClasses": messages.licenseClassesRequired,
      "profile.licenseSince": messages.licenseSinceInvalid,
    },
  ],
])("finds what is wrong with somebody's details (%#)", (given, fieldErrors) => {
  const checked = validateDriverIdentityProfile({ ...given, requireLicenseDetails: true, messages });
  expect(checked.ok ? {} : checked.fieldErrors).toEqual(fieldErrors);
  // The national number loses its leading zero and its space: 0221 55501009 becomes
  // +4922155501009.
  if (checked.ok) expect(checked.identity.phone).toBe("+4922155501009");
});

const idle = { view: "start", error: null, busy: false, attention: null } as const;

// The order of precedence shows in the combined cases: a verified check stays verified despite an
// error, and a camera error beats the view "continue". That same error leads to the settings in
// the native app, but to another start elsewhere.
it.each([
  [idle, { status: "notStarted", tone: "todo", action: "start" }],
  [
    { ...idle, attention: "submit" },
    { status: "notStarted", tone: "attention", detail: "required" },
  ],
  [
    { ...idle, view: "continue" },
    { status: "notFinished", tone: "started" },
  ],
  [
    { ...idle, view: "continue", error: "camera" },
    { status: "tryAgain", detail: "camera", action: "start" },
  ],
  [
    { ...idle, view: "continue", error: "camera", isNativeApp: true },
    { status: "openSettings", action: "settings" },
  ],
  [
    { ...idle, view: null, error: "unavailable" },
    { status: "tryAgain", detail: "unavailable", action: "refresh" },
  ],
  [
    { ...idle, view: "verified", error: "failed" },
    { status: "verified", tone: "success" },
  ],
  [
    { ...idle, error: "exhausted" },
    { status: "contactSupport", action: "support" },
  ],
] as const)("describes the identity check (%#)", (state, row) => {
  // Compares just the listed fields, so a row may carry more than a case names.
  expect(driverIdentityCheckRowState(state)).toMatchObject(row);
});

it.each([
  [{ type: "workspace", workspaceType: "fleet-driver" }, "/de/fleet/driver"],
  [{ type: "workspace", workspaceType: "other" }, null],
  [{ type: "onboarding", onboardingType: "customer:business" }, "/de/onboarding/business"],
  [{ type: "fleet_matching" }, "/de/onboarding/driver"],
  [{ type: "rejected" }, "/de/account-select?mode=select"],
  [{ type: "user-setup" }, null],
])("leads %o to %s", (intent, path) => {
  expect(driverStartupIntentPath(intent, "de")).toBe(path);
});

// A type that the file states wins over its name, which is why image/heic stays refused under a
// .jpg name. The ending counts when the type is empty, whatever its case.
it.each([
  [{ type: "application/pdf", name: "licence" }, "application/pdf"],
  [{ type: "", name: "Licence.front.JPG" }, "image/jpeg"],
  [{ type: "", name: "IMG_0412.HEIC" }, undefined],
  [{ type: "image/heic", name: "IMG_0412.jpg" }, undefined],
])("sends %o as %s", (file, mimeType) => {
  expect(driverDocumentMimeType(file)).toBe(mimeType);
});
