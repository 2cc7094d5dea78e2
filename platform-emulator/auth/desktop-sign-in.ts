/*
 * Hands a sign-in from the browser to the desktop application through a one-time record kept in
 * memory. The first endpoint needs a session and stores its user with a state and a challenge; the
 * second needs none and trades the record for a new session, if the caller sends the same state
 * and the verifier behind the challenge.
 */
import { createHash, randomBytes } from "node:crypto";
import type { BetterAuthPlugin } from "better-auth";
import { APIError, createAuthEndpoint, sessionMiddleware } from "better-auth/api";
import { setSessionCookie } from "better-auth/cookies";
import { z } from "zod";
import type { Clock } from "../clock";

const HAND_OVER_LIFETIME_MS = 5 * 60_000;

type HandOver = { userId: string; state: string; challenge: string; expiresAt: number };

const base64url = z.string().regex(/^[A-Za-z0-9_-]+$/);

/**
 * Sign-in of the desktop application through the system browser: the hosted page asks for a one-time record for the
 * signed-in person, and the application's host exchanges it for a session of its own, proving that it began the sign-in.
 */
export function desktopSignIn(clock: Clock) {
  // Both endpoints close over this map, so a record can be exchanged only at the plugin instance
  // that made it.
  const handOvers = new Map<string, HandOver>();
  return {
    id: "desktop-sign-in",
    endpoints: {
      createDesktopHandOver: createAuthEndpoint(
        "/electron/hand-over",
        {
          method: "POST",
          body: z.object({ state: base64url, code_challenge: base64url }),
          use: [sessionMiddleware],
        },
        async (ctx) => {
          const identifier = randomBytes(24).toString("base64url");
          handOvers.set(identifier, {
            userId: ctx.context.session.user.id,
            state: ctx.body.state,
            challenge: ctx.body.code_challenge,
            expiresAt: clock.now().getTime() + HAND_OVER_LIFETIME_MS,
          });
          return ctx.json({ identifier });
        },
      ),
      exchangeDesktopHandOver: createAuthEndpoint(
        "/electron/token",
        { method: "POST", body: z.object({ token: base64url, state: base64url, code_verifier: base64url }) },
        async (ctx) => {
          const { token, state, code_verifier: verifier } = ctx.body;
          const handOver = handOvers.get(token);
          // Removed before any check, so a failed attempt uses up the record as well.
          handOvers.delete(token);
          const challenge = createHash("sha256").update(verifier).digest("base64url");
          // The challenge must be the SHA-256 of the verifier in base64url. For an unknown token
          // handOver is undefined and the comparison gives false.
          const matches = handOver?.state === state && handOver.challenge === challenge;
          // A record still holds at exactly 300,000 ms and fails one millisecond later.
          if (!handOver || !matches || handOver.expiresAt < clock.now().getTime()) {
            throw new APIError("BAD_REQUEST", { code: "INVALID_TOKEN", message: "The sign-in has expired" });
          }
          const user = await ctx.context.internalAdapter.findUserById(handOver.userId);
          if (!user) throw new APIError("BAD_REQUEST", { code: "USER_NOT_FOUND", message: "The account is gone" });
          const session = await ctx.context.internalAdapter.createSession(user.id);
          await setSessionCookie(ctx, { session, user });
          return ctx.json({ user });
        },
      ),
    },
  } satisfies BetterAuthPlugin;
}
