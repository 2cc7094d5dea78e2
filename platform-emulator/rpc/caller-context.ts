import { Code, ConnectError, createContextKey, type HandlerContext } from "@connectrpc/connect";
import { PERMISSION_ROLES, type Permission } from "#auth-config";
import type { Caller } from "../auth/caller";
import { forbidden } from "./refusal";

export const callerKey = createContextKey<Caller | undefined>(undefined, { description: "caller" });

export function callerOf(context: HandlerContext): Caller {
  const caller = context.values.get(callerKey);
  if (!caller) throw new ConnectError("sign in first", Code.Unauthenticated);
  return caller;
}

export function hasPermission(caller: Caller, permission: Permission): boolean {
  const allowed: readonly string[] = PERMISSION_ROLES[permission];
  return caller.roles.some((role) => allowed.includes(role));
}

/** The caller, who must have the permission and may name no organization but his own. */
export function callerWith(context: HandlerContext, permission: Permission, organizationId = ""): Caller {
  const caller = callerIn(context, organizationId);
  if (!hasPermission(caller, permission)) throw forbidden();
  return caller;
}

/** The caller, who may name no organization but his own. */
export function callerIn(context: HandlerContext, organizationId = ""): Caller {
  const caller = callerOf(context);
  if (organizationId && organizationId !== caller.organizationId) throw forbidden("that is another organization");
  return caller;
}

/** The language that the caller reads: German when he asks for it, else English. */
export const languageOf = ({ requestHeader }: Pick<HandlerContext, "requestHeader">): "de" | "en" =>
  requestHeader.get("accept-language")?.toLowerCase().startsWith("de") ? "de" : "en";
