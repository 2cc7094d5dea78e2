import { createContextValues, type HandlerContext } from "@connectrpc/connect";
import type { Caller } from "../auth/caller";
import { callerKey } from "../rpc/caller-context";

/** Calls one of the platform's own methods in somebody's name: with his rights, and with all of its checks. */
export async function callAs<Request, Answer>(
  caller: Caller,
  method: ((request: Request, context: HandlerContext) => Answer | Promise<Answer>) | undefined,
  request: Request,
): Promise<Answer> {
  if (!method) throw new Error("the platform has no such method");
  const values = createContextValues().set(callerKey, caller);
  return method(request, { values, requestHeader: new Headers() } as unknown as HandlerContext);
}
