/*
 * Issues short-lived support tokens to signed-in people and later tells from such a token who is
 * speaking. Both halves meet in `store.values`: issuing writes an entry under the whole token, and
 * identifying looks that entry up. The stored entry, not the claims inside the token, decides the
 * user, the organization and the expiry.
 */
import { randomBytes } from "node:crypto";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { AUTH_BASE_PATH } from "../auth/auth-server";
import { type Caller, describeCaller } from "../auth/caller";
import type { Backend } from "../backend";

const LIFETIME_MS = 10 * 60_000;
const PATH = /^\/support\/(token|data-token)$/;

type Visitor = { userId: string; organizationId: string; expiresAt: string };

const segment = (value: unknown) => Buffer.from(JSON.stringify(value)).toString("base64url");

/** Tells for whom a support token speaks: a user with the rights of nobody, who may not even have a workspace yet. */
export function createIdentifyVisitor({ store, clock, accounts }: Pick<Backend, "store" | "clock" | "accounts">) {
  return (headers: Headers): Caller | undefined => {
    const [, token] = /^Bearer (\S+)$/i.exec(headers.get("authorization") ?? "") ?? [];
    const visitor = token && (store.values.get(`support-token/${token}`) as Visitor | undefined);
    // The moment of expiry already counts as expired: a token issued at 12:00 works until just
    // before 12:10 on the backend's clock.
    if (!visitor || new Date(visitor.expiresAt) <= clock.now()) return undefined;
    // Membership is looked up on every request. Someone no longer found in that organization is
    // still recognized as a user, but with an empty workspace.
    const member = describeCaller(accounts, visitor.userId, visitor.organizationId);
    if (member) return { ...member, roles: [] };
    const user = accounts.user.find(({ id }) => id === visitor.userId);
    if (!user) return undefined;
    return {
      userId: visitor.userId,
      name: String(user.name),
      email: String(user.email),
      organizationId: "",
      organizationName: "",
      organizationType: "personal",
      memberId: "",
      roles: [],
    };
  };
}

/** Hands out the tokens with which the chat with the support team speaks. */
export async function answerSupportToken(backend: Backend, request: Request): Promise<Response | undefined> {
  const { pathname } = new URL(request.url);
  // Another method or path leaves `kind` undefined through the empty list.
  const [, kind] = (request.method === "POST" && PATH.exec(pathname.replace(AUTH_BASE_PATH, ""))) || [];
  // Undefined tells the caller that the request is not meant for this function. The prefix is
  // tested separately because `replace` would also remove it from the middle of a path.
  if (!kind || !pathname.startsWith(AUTH_BASE_PATH)) return undefined;
  const person = await backend.identifyPerson(request.headers);
  if (!person) return Response.json({ code: "UNAUTHORIZED", message: "sign in first" }, { status: 401 });
  const { userId, organizationId = "" } = person;
  const expiresAt = new Date(backend.clock.now().getTime() + LIFETIME_MS);
  // Without an active organization the context claim is left out instead of being sent empty.
  // `exp` is in whole seconds, rounded down.
  const claims = {
    sub: userId,
    organization_id: SUPPORT_ORGANIZATION_ID,
    ...(organizationId && { support_context_organization_id: organizationId }),
    exp: Math.floor(expiresAt.getTime() / 1000),
  };
  const token = [segment({ alg: "none" }), segment(claims), randomBytes(24).toString("base64url")].join(".");
  // Only this kind is stored, so a data token is not recognized by `createIdentifyVisitor`.
  if (kind === "token") {
    const visitor: Visitor = { userId, organizationId, expiresAt: expiresAt.toISOString() };
    backend.store.values.set(`support-token/${token}`, visitor);
  }
  return Response.json({ token });
}
