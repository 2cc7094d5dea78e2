/*
 * Checks which message the personal details schema attaches to which field, and how first and last
 * names are joined. Each table row changes one valid person, and a row without expected messages
 * must pass. The phone rule is a plain string here, so phone formats are not covered.
 */
import { expect, it } from "vitest";
import { z } from "zod";
import { joinFullName, driverRegistrationMessages as messages, personalDetailsSchema } from "./registration-fields";

/**
 * The fixed clock makes the sample birthday exactly eighteen years old: 20260301 - 20080301 =
 * 180000, the lowest difference that passes.
 */
const now = () => new Date("2026-03-01T10:00:00Z");
const schema = personalDetailsSchema(messages, z.string(), now);
const person = {
  fullName: "Aylin Krüger",
  email: "aylin@example.org",
  phone: "+4930123456",
  dateOfBirth: "2008-03-01",
};

it.each([
  { change: {} },
  { change: { dateOfBirth: "2008-03-02" }, says: { dateOfBirth: messages.dateOfBirthInvalid } },
  { change: { dateOfBirth: "2001-02-29" }, says: { dateOfBirth: messages.dateOfBirthInvalid } },
  { change: { dateOfBirth: "1899-12-31" }, says: { dateOfBirth: messages.dateOfBirthInvalid } },
  { change: { dateOfBirth: " " }, says: { dateOfBirth: messages.dateOfBirthRequired } },
  { change: { email: "" }, says: { email: messages.emailRequired } },
  { change: { email: "aylin@" }, says: { email: messages.emailInvalid } },
  { change: { fullName: "x".repeat(121) }, says: { fullName: messages.fullNameTooLong } },
  { change: { firstName: "Aylin", lastName: " " }, says: { lastName: messages.lastNameRequired } },
  { change: { lastName: "Krüger" }, says: { firstName: messages.firstNameRequired } },
  { change: { requiresPassword: true }, says: { password: messages.passwordRequired } },
  { change: { requiresPassword: true, password: "1234567" }, says: { password: messages.passwordTooShort } },
])("$change says $says", ({ change, says = {} }) => {
  // A valid person has no error and gives an empty list. Messages are keyed by field, so two
  // issues on one field would show as the later one only.
  const issues = schema.safeParse({ ...person, ...change }).error?.issues ?? [];
  expect(Object.fromEntries(issues.map((issue) => [issue.path.join("."), issue.message]))).toEqual(says);
});

it("counts eighteen years on a leap day", () => {
  const onLeapDay = personalDetailsSchema(messages, z.string(), () => new Date("2028-02-29T10:00:00Z"));
  const isAdult = (dateOfBirth: string) => onLeapDay.safeParse({ ...person, dateOfBirth }).success;
  // 20280229 - 20100228 = 180001 passes, while 20280229 - 20100301 = 179928 falls short of 180000.
  expect([isAdult("2010-02-28"), isAdult("2010-03-01")]).toEqual([true, false]);
});

it("joins the names that there are", () => {
  expect([joinFullName(" Aylin ", "Krüger"), joinFullName("Aylin", " ")]).toEqual(["Aylin Krüger", "Aylin"]);
});
