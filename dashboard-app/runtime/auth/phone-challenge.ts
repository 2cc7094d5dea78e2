/**
 * Wraps a fetch so that a phone code request refused for want of a proof is sent once more with
 * one. The handler keeps a copy of the request, looks at the refusal, asks a runner for the proof
 * and puts it in a header. The runner may come from the module's single registration slot. Without
 * a proof the caller gets the first refusal, its body unread.
 */
export const PHONE_CHALLENGE_HEADER = "X-Phone-OTP-Challenge";
export const PHONE_CHANNEL_HEADER = "X-Phone-OTP-Channel";
export const PHONE_CHALLENGE_PATH = "/auth/phone-challenge";
export const PHONE_CHALLENGE_MESSAGE_TYPE = "trovela-phone-challenge";
export const PHONE_CHALLENGE_REQUIRED = "OTP_BOT_CHALLENGE_REQUIRED";
export const PHONE_DESTINATION_UNAVAILABLE = "OTP_DESTINATION_UNAVAILABLE";

const MAX_TOKEN_LENGTH = 2048;
const CHALLENGED_PATHS = [
  "/auth/api/phone-number/send-otp",
  "/auth/api/phone-number/request-password-reset",
  "/auth/api/sign-in/phone-number",
];

/** Lets the user prove that no program asks for the code; yields the proof, or nothing. */
export type PhoneChallengeRunner = (challengeOrigin: string, signal: AbortSignal) => Promise<string | null | undefined>;

let registeredRunner: PhoneChallengeRunner | undefined;

/** Whoever can show the security check registers here. Returns the function that ends it. */
export function registerPhoneChallengeRunner(runner: PhoneChallengeRunner): () => void {
  registeredRunner = runner;
  return () => {
    // A late end must not remove a successor: if A registers, then B, ending A leaves B in place.
    if (registeredRunner === runner) registeredRunner = undefined;
  };
}

/**
 * Looks up the runner at the call, so one registered later counts too. With none registered it
 * yields undefined, which the handler takes as no proof.
 */
export const runRegisteredPhoneChallenge: PhoneChallengeRunner = async (challengeOrigin, signal) =>
  registeredRunner?.(challengeOrigin, signal);

/** Repeats a refused request for a phone code once, with the user's proof. */
export function phoneOtpChallengeHandler(
  fetch: (request: Request) => Promise<Response>,
  runChallenge: PhoneChallengeRunner,
  { challengeOrigin }: { challengeOrigin?: string } = {},
): typeof globalThis.fetch {
  return async (input, init) => {
    const request = new Request(input, init);
    // Sending uses up the body, and a used request can't be cloned, so the copy comes first.
    const repeat = request.clone();
    const refused = await fetch(request);
    if (!(await asksForChallenge(repeat, refused))) return refused;
    const { signal } = request;
    const origin = challengeOrigin ?? new URL(request.url).origin;
    // A check that fails or is closed ends like one without a proof: the caller sees the refusal,
    // not the runner's error.
    const token = await runChallenge(origin, signal).catch(() => null);
    if (!token || signal.aborted) return refused;
    // Headers given to a new Request replace the old ones as a whole, so the proof is added to a
    // copy of them.
    const headers = new Headers(repeat.headers);
    headers.set(PHONE_CHALLENGE_HEADER, token);
    return fetch(new Request(repeat, { headers }));
  };
}

async function asksForChallenge({ method, url }: Request, response: Response): Promise<boolean> {
  // The query doesn't count, nor do slashes at the end: "/send-otp/" compares as "/send-otp".
  const path = new URL(url).pathname.replace(/\/+$/, "");
  if (method !== "POST" || response.status !== 403 || !CHALLENGED_PATHS.includes(path)) return false;
  // Reads a clone, because the caller may still want the body. One that isn't JSON becomes null
  // and asks for no proof.
  const body: unknown = await response
    .clone()
    .json()
    .catch(() => null);
  return isPhoneChallengeRequired(body);
}

export function isPhoneChallengeRequired(body: unknown): boolean {
  return readField(body, "code") === PHONE_CHALLENGE_REQUIRED;
}

/** The proof in a message of the security check's page, if the message is one and answers this check. */
export function readPhoneChallengeToken(message: unknown, expectedId: string): string | null {
  const token = readField(message, "token");
  const isAnswer =
    readField(message, "type") === PHONE_CHALLENGE_MESSAGE_TYPE && readField(message, "id") === expectedId;
  return isAnswer && typeof token === "string" && token !== "" && token.length <= MAX_TOKEN_LENGTH ? token : null;
}

export function phoneOtpErrorMessageKey(error: unknown): "phoneChallengeRetry" | "phoneCountryUnavailable" | null {
  const code = readField(error, "code");
  if (code === PHONE_CHALLENGE_REQUIRED) return "phoneChallengeRetry";
  return code === PHONE_DESTINATION_UNAVAILABLE ? "phoneCountryUnavailable" : null;
}

/**
 * Anything but an object has no fields here, so callers can pass unknown values without checking
 * them first.
 */
function readField(value: unknown, name: string): unknown {
  return typeof value === "object" && value !== null ? (value as Record<string, unknown>)[name] : undefined;
}
