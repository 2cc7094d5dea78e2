import type { BetterAuthPlugin } from "better-auth";
import { APIError, createAuthMiddleware } from "better-auth/api";

/** Numbers that look automated to the service: codes for them are sent only after the security check. */
const SUSPICIOUS_PREFIX = "+49150";
/** Countries that no text message reaches. */
const UNREACHABLE_PREFIX = "+850";

export const PHONE_CHALLENGE_HEADER = "x-phone-otp-challenge";
export const PHONE_CHALLENGE_TOKEN = "passed-the-security-check";

const guardedPaths = ["/phone-number/send-otp", "/phone-number/request-password-reset", "/sign-in/phone-number"];

/** Asks for a security check before codes go to suspicious numbers. */
export function phoneChallenge() {
  return {
    id: "phone-challenge",
    hooks: {
      before: [
        {
          matcher: ({ path }) => guardedPaths.includes(path ?? ""),
          handler: createAuthMiddleware(async (ctx) => {
            const number = String(ctx.body?.phoneNumber ?? "").replace(/[^+\d]/g, "");
            if (number.startsWith(UNREACHABLE_PREFIX)) {
              throw new APIError("FORBIDDEN", { code: "OTP_DESTINATION_UNAVAILABLE", message: "No messages to there" });
            }
            const passed = ctx.headers?.get(PHONE_CHALLENGE_HEADER) === PHONE_CHALLENGE_TOKEN;
            if (number.startsWith(SUSPICIOUS_PREFIX) && !passed) {
              throw new APIError("FORBIDDEN", { code: "OTP_BOT_CHALLENGE_REQUIRED", message: "Security check needed" });
            }
          }),
        },
      ],
    },
  } satisfies BetterAuthPlugin;
}
