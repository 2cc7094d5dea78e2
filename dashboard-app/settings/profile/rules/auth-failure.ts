/** The result of a change at the auth service, as forms show it. */
export type ChangeResult = { ok: true } | { ok: false; error: string };

/** What the auth service says about a failure, or else our own words. */
export function authFailureText(error: unknown, fallback: string): string {
  if (typeof error === "string") return error;
  const message = typeof error === "object" && error !== null && "message" in error ? error.message : undefined;
  return typeof message === "string" && message.trim() ? message : fallback;
}

const codeOf = (error: unknown): string =>
  typeof error === "object" && error !== null && "code" in error ? String(error.code).toUpperCase() : "";

/** The service wants to know that it is still the same person. */
export const needsFreshSignIn = (error: unknown): boolean =>
  ["SESSION_NOT_FRESH", "SESSION_STEP_UP_REQUIRED"].includes(codeOf(error));

/** The last one is what browsers say when somebody closes their prompt, or lets it run out. */
const CANCELLED_CODES = [
  "REGISTRATION_CANCELLED",
  "AUTH_CANCELLED",
  "ERROR_CEREMONY_ABORTED",
  "ERROR_PASSTHROUGH_SEE_CAUSE_PROPERTY",
];

/** The device has a passkey for this account already. */
export const isPasskeyKnown = (error: unknown): boolean =>
  codeOf(error) === "ERROR_AUTHENTICATOR_PREVIOUSLY_REGISTERED";

/** The user has closed the system's prompt. */
export const isPasskeyCancelled = (error: unknown): boolean => CANCELLED_CODES.includes(codeOf(error));
