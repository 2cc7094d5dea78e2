/*
 * Maps each operation name to a method, a path and a set of field checks, and turns an unknown
 * value into a checked record for one of those operations. Small factories build the checks, and
 * the table puts them together per field. parseDesktopAuthOperation finds the entry by name,
 * refuses fields the entry does not declare, runs each field's check and copies the value into a
 * new record. A check reports a bad value by throwing, so the first problem ends the parse and no
 * partial record comes out.
 */
import { isSupportedLocale, type Locale } from "../locale";
import { sanitizeDesktopAuthMetadata } from "./auth-metadata";

/**
 * Returns nothing and throws on a bad value, so a check can refuse a value but never convert it.
 * What passes is handed on as it came.
 */
type Check = (value: unknown) => void;
/**
 * In the table, GET operations mark their fields with `in: "query"`, and fields without `in` occur
 * in POST operations alone. A header entry names the header the value belongs to.
 */
type Field = { check: Check; optional?: boolean; in?: "query" | { header: string } };
type OperationDefinition = { method: "GET" | "POST"; path: string; fields: Record<string, Field> };

/**
 * Has no "@" and no dot, which lets memberOrEmail tell an id from an address.
 */
const identifierForm = /^[A-Za-z0-9_-]{1,128}$/;
const roleForm = /^[A-Za-z0-9_-]{1,64}$/;
const emailForm = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
/**
 * Hyphens stand singly between groups: "north-2" fits, while "-north", "north-" and "north--2" do
 * not.
 */
const slugForm = /^[a-z0-9]+(?:-[a-z0-9]+)*$/;
const phoneForm = /^\+?[0-9 ()-]{3,32}$/;
/**
 * Visible ASCII without the space. It also keeps line breaks out of a challenge token, which is
 * meant for a header.
 */
const printableForm = /^[!-~]+$/;
const codeForm = /^[A-Za-z0-9]{4,12}$/;
const pictureDataForm = /^data:image\/(?:jpeg|png|webp);base64,[A-Za-z0-9+/]*={0,2}$/;
/**
 * Counts the characters of the whole data URL, prefix included. Base64 spends 4 characters on 3
 * bytes, so the picture itself stays below 147,456 bytes.
 */
const MAX_PICTURE_LENGTH = 196_608;
const MAX_TOKEN_LENGTH = 4096;
const MAX_PAGE = 1000;
const MAX_OFFSET = 1_000_000;

/**
 * Is no type assertion, so TypeScript does not narrow the value after a call. That is why some
 * checks below still convert or cast a value that has already been tested.
 */
function refuseUnless(holds: boolean, message: string): void {
  if (!holds) throw new Error(message);
}

/**
 * Builds a check for a string of 1 to 256 UTF-16 units unless the caller sets other bounds.
 */
const text =
  (label: string, { min = 1, max = 256, form }: { min?: number; max?: number; form?: RegExp } = {}): Check =>
  (value) => {
    // The length is tested before the form, so a pattern never runs over an overlong string.
    // Without a form, the `?? true` lets the length alone decide. The forms carry no `g` flag, so
    // `test` keeps no position between calls.
    const fits = typeof value === "string" && value.length >= min && value.length <= max && (form?.test(value) ?? true);
    refuseUnless(fits, `${label} is invalid`);
  };

const oneOf =
  (label: string, values: readonly string[]): Check =>
  (value) =>
    refuseUnless(typeof value === "string" && values.includes(value), `${label} is invalid`);

/**
 * Takes whole numbers from 0 up to and including the limit. The string "10" is refused, as are 1.5
 * and NaN, because isSafeInteger does not convert. Number(value) therefore changes nothing and
 * only satisfies the types.
 */
const count =
  (label: string, max: number): Check =>
  (value) =>
    refuseUnless(Number.isSafeInteger(value) && Number(value) >= 0 && Number(value) <= max, `${label} is invalid`);

const flag =
  (label: string): Check =>
  (value) =>
    refuseUnless(typeof value === "boolean", `${label} is invalid`);

const identifier = (label: string) => text(label, { max: 128, form: identifierForm });
const email = text("Email", { max: 320, form: emailForm });
const code = text("Code", { form: codeForm });

/**
 * Takes one role or a list of 1 to 16. The list's entries go through this same check, so a bad
 * entry gives "Role is invalid" and a bad length "Role list is invalid".
 */
const role: Check = (value) => {
  if (Array.isArray(value)) {
    refuseUnless(value.length >= 1 && value.length <= 16, "Role list is invalid");
    for (const entry of value) role(entry);
    return;
  }
  text("Role", { max: 64, form: roleForm })(value);
};

const picture =
  (label: string): Check =>
  (value) => {
    // Null and the empty string pass as "no picture". An undefined value does not: it fails the
    // string test below.
    if (value === null || value === "") return;
    // Bounds an https address as well as a data URL, and does so before the pattern or the URL
    // parser sees the value.
    const fits = typeof value === "string" && value.length <= MAX_PICTURE_LENGTH;
    refuseUnless(fits && (pictureDataForm.test(value) || isPlainHttpsUrl(value)), `${label} is invalid`);
  };

function isPlainHttpsUrl(value: string): boolean {
  // The URL constructor throws its own error on a malformed address. Asking first lets the caller
  // answer with its labelled message instead.
  if (!URL.canParse(value)) return false;
  const url = new URL(value);
  // An address with a user name or password in it is refused, so a login cannot travel along
  // inside a picture link.
  return url.protocol === "https:" && !url.username && !url.password;
}

const metadata: Check = (value) => {
  // The sanitizer by itself also accepts null, strings, numbers and lists, so the outer shape has
  // to be settled here.
  refuseUnless(typeof value === "object" && value !== null && !Array.isArray(value), "Metadata must be an object");
  // The result can be dropped, because the sanitizer returns the very value it was given and
  // signals trouble by throwing.
  sanitizeDesktopAuthMetadata(value);
};

const organizationFields: Record<string, Check> = {
  name: text("Name"),
  slug: text("Slug", { form: slugForm }),
  logo: picture("Logo"),
  // Null empties it.
  metadata: (value) => {
    // Applies to updates. organization.create uses the `metadata` check directly and so refuses
    // null.
    if (value !== null) metadata(value);
  },
};

/** The changed fields of an organization: the ones people can edit, each under its own rule. */
const organizationChange: Check = (value) => {
  refuseUnless(typeof value === "object" && value !== null && !Array.isArray(value), "Data must be an object");
  for (const [key, item] of Object.entries(value as object)) {
    // Looks at own keys alone. Otherwise a key such as "constructor" would find an inherited
    // function and be taken for a declared field.
    const check = Object.hasOwn(organizationFields, key) ? organizationFields[key] : undefined;
    if (!check) throw new Error(`Unexpected desktop auth field: ${key}`);
    check(item);
  }
};

/**
 * The "@" decides which rule applies. A value that is no string falls to the identifier check,
 * which refuses it with "Member is invalid".
 */
const memberOrEmail: Check = (value) =>
  typeof value === "string" && value.includes("@") ? email(value) : identifier("Member")(value);

/**
 * These four describe how a field is carried. Query and header fields are optional in each case,
 * so a field that must be present needs `required`.
 */
const required = (check: Check): Field => ({ check });
const optional = (check: Check): Field => ({ check, optional: true });
const inQuery = (check: Check): Field => ({ check, optional: true, in: "query" });
const inHeader = (header: string, check: Check): Field => ({ check, optional: true, in: { header } });

/**
 * The `as const` keeps the method as the literal "GET". Widened to string, the entry would no
 * longer satisfy OperationDefinition.
 */
const get = (path: string, fields: Record<string, Field> = {}) => ({ method: "GET", path, fields }) as const;
const post = (path: string, fields: Record<string, Field> = {}) => ({ method: "POST", path, fields }) as const;

/** Each request that a page may ask of the auth service: where it goes, and the fields it carries. */
export const DESKTOP_AUTH_OPERATIONS = {
  "session.get": get("/get-session"),
  "account.list": get("/list-accounts"),
  "account.unlink": post("/unlink-account", {
    providerId: required(identifier("Provider")),
    accountId: optional(identifier("Account")),
  }),
  "user.update": post("/update-user", { image: optional(picture("Image")), name: optional(text("Name")) }),
  "user.delete": post("/delete-user", { callbackURL: required(text("Callback URL", { max: 2048 })) }),
  "emailOtp.sendVerification": post("/email-otp/send-verification-otp", {
    email: required(email),
    type: required(text("Type", { max: 64, form: printableForm })),
  }),
  "emailOtp.verifyEmail": post("/email-otp/verify-email", { email: required(email), otp: required(code) }),
  "emailOtp.requestEmailChange": post("/email-otp/request-email-change", { newEmail: required(email) }),
  "emailOtp.changeEmail": post("/email-otp/change-email", { newEmail: required(email), otp: required(code) }),
  "phone.sendOtp": post("/phone-number/send-otp", {
    phoneNumber: required(text("Phone number", { form: phoneForm })),
    challengeToken: inHeader(
      "X-Phone-OTP-Challenge",
      text("Challenge token", { max: MAX_TOKEN_LENGTH, form: printableForm }),
    ),
    channel: inHeader("X-Phone-OTP-Channel", oneOf("Channel", ["whatsapp", "sms", "voice"])),
  }),
  "phone.verify": post("/phone-number/verify", {
    code: required(code),
    phoneNumber: required(text("Phone number", { form: phoneForm })),
  }),
  "organization.list": get("/organization/list"),
  "organization.getFull": get("/organization/get-full-organization", {
    membersLimit: inQuery(count("Members limit", MAX_PAGE)),
    organizationId: inQuery(identifier("Organization")),
  }),
  "organization.getActiveMember": get("/organization/get-active-member"),
  "organization.listMembers": get("/organization/list-members", {
    limit: inQuery(count("Limit", MAX_PAGE)),
    offset: inQuery(count("Offset", MAX_OFFSET)),
    organizationId: inQuery(identifier("Organization")),
    sortBy: inQuery(oneOf("Member sort field", ["createdAt"])),
    sortDirection: inQuery(oneOf("Member sort direction", ["asc", "desc"])),
  }),
  "organization.listInvitations": get("/organization/list-invitations", {
    organizationId: inQuery(identifier("Organization")),
  }),
  "organization.create": post("/organization/create", {
    name: required(text("Name")),
    slug: required(text("Slug", { form: slugForm })),
    type: required(oneOf("Organization type", ["business", "driver", "fleet", "personal"])),
    logo: optional(picture("Logo")),
    metadata: optional(metadata),
  }),
  "organization.update": post("/organization/update", {
    data: required(organizationChange),
    organizationId: required(identifier("Organization")),
  }),
  "organization.checkSlug": post("/organization/check-slug", { slug: required(text("Slug", { form: slugForm })) }),
  "organization.inviteMember": post("/organization/invite-member", {
    email: required(email),
    role: required(role),
    organizationId: optional(identifier("Organization")),
    resend: optional(flag("Resend")),
  }),
  "organization.cancelInvitation": post("/organization/cancel-invitation", {
    invitationId: required(identifier("Invitation")),
  }),
  "organization.updateMemberRole": post("/organization/update-member-role", {
    memberId: required(identifier("Member")),
    role: required(role),
    organizationId: optional(identifier("Organization")),
  }),
  "organization.removeMember": post("/organization/remove-member", {
    memberIdOrEmail: required(memberOrEmail),
    organizationId: optional(identifier("Organization")),
  }),
  "organization.acceptInvitation": post("/organization/accept-invitation", {
    invitationId: required(identifier("Invitation")),
  }),
  "passkey.list": get("/passkey/list-user-passkeys"),
  "passkey.delete": post("/passkey/delete-passkey", { id: required(identifier("Passkey")) }),
  "password.change": post("/change-password", {
    currentPassword: required(text("Current password")),
    newPassword: required(text("New password")),
    revokeOtherSessions: optional(flag("Revoke other sessions")),
  }),
  "password.requestReset": post("/request-password-reset", {
    email: required(email),
    redirectTo: required(text("Redirect address", { max: 2048 })),
  }),
} as const satisfies Record<string, OperationDefinition>;

/**
 * Follows the table's keys, which `satisfies` leaves as literals. A new entry in the table extends
 * this type by itself.
 */
export type DesktopAuthOperationName = keyof typeof DESKTOP_AUTH_OPERATIONS;

/** One request to the auth service on its way from a page to the host. */
export type DesktopAuthOperation = {
  /**
   * The type ties no fields to an operation: the index signature admits any name with an unknown
   * value. Which fields belong together is settled at run time by parseDesktopAuthOperation.
   */
  operation: DesktopAuthOperationName;
  locale?: Locale;
  [field: string]: unknown;
};

/** The code of a request that did not leave, since the system's proxy setting cannot be kept to. */
export const PROXY_REFUSED_CODE = "AUTH_PROXY_UNSUPPORTED";

/**
 * A failure is a value here, not an exception. Test `ok` before reading `data` or `error`.
 */
export type DesktopAuthResult =
  | { ok: true; data: unknown }
  | { ok: false; error: { code: string; message: string; status: number; statusText: string } };

/**
 * Expects a name that is known to be in the table. The parser makes sure of that before it calls.
 */
export function authOperationDefinition(name: DesktopAuthOperationName): OperationDefinition {
  return DESKTOP_AUTH_OPERATIONS[name];
}

export function assertDesktopAuthLocale(value: unknown): Locale {
  if (isSupportedLocale(value)) return value;
  throw new Error("Desktop auth locale is invalid");
}

/** Checks a record before it leaves the page, and again before the host acts on it. */
export function parseDesktopAuthOperation(candidate: unknown): DesktopAuthOperation {
  if (typeof candidate !== "object" || candidate === null || Array.isArray(candidate)) {
    throw new Error("Desktop auth operation must be an object");
  }
  const record = candidate as Record<string, unknown>;
  const name = record.operation;
  // An `in` test would let "toString" through, since objects inherit it. Object.hasOwn accepts the
  // table's own names alone.
  if (typeof name !== "string" || !Object.hasOwn(DESKTOP_AUTH_OPERATIONS, name)) {
    throw new Error("Desktop auth operation is invalid");
  }
  const operation = name as DesktopAuthOperationName;
  const { fields } = authOperationDefinition(operation);
  // Runs before the field checks, so an undeclared field is reported even when a required one is
  // missing or wrong too.
  for (const key of Object.keys(record)) {
    if (key !== "operation" && key !== "locale" && !Object.hasOwn(fields, key)) {
      throw new Error(`Unexpected desktop auth field: ${key}`);
    }
  }
  // Starts from a new object, so the result holds declared fields and nothing else. The values are
  // not cloned: a metadata object is shared with the candidate.
  const checked: DesktopAuthOperation = { operation };
  for (const [key, field] of Object.entries(fields)) {
    const value = record[key];
    // Skips an absent optional field. An absent required one goes on to its check, which refuses
    // undefined. Null is not absence: it reaches the check, where a picture accepts it and a name
    // does not.
    if (value === undefined && field.optional) continue;
    field.check(value);
    checked[key] = value;
  }
  // An explicit undefined counts as no locale and leaves the key out of the result.
  if (record.locale !== undefined) checked.locale = assertDesktopAuthLocale(record.locale);
  return checked;
}
