/*
 * Gives a repeated unary call its first answer again instead of doing the work twice. attemptKey
 * names the attempt, and createAttempts gets the request as bytes to tell it from others, plus
 * functions that turn the answer into JSON and back. Streams and calls without a key go straight
 * on.
 */
import { type DescMessage, fromJson, type JsonValue, type Message, toBinary, toJson } from "@bufbuild/protobuf";
import type { Interceptor, UnaryRequest, UnaryResponse } from "@connectrpc/connect";
import { createAttempts } from "../store/attempts";
import type { Store } from "../store/store";
import { callerKey } from "./caller-context";
import { keyReused } from "./refusal";

/** Request fields that name one attempt, whichever the method has. */
const KEY_FIELDS = ["clientIntentId", "idempotencyKey", "requestId", "actionId"] as const;

/** Does a call once that comes again under the same key. */
export function idempotency(store: Store): Interceptor {
  const once = createAttempts(store);

  return (next) => async (call) => {
    const key = call.stream ? undefined : attemptKey(call);
    if (call.stream || !key) return next(call);
    return once({
      key,
      request: toBinary(call.method.input, call.message),
      work: () => next(call) as Promise<UnaryResponse>,
      save: ({ message }) => toJson(call.method.output, message),
      restore: (saved) => answerOf(call, fromJson(call.method.output, saved)),
      refuse: (saved) => keyReused(orderNamedIn(saved)),
    });
  };
}

function attemptKey({ method, message, header, contextValues }: UnaryRequest): string | undefined {
  const fields = message as Message & Partial<Record<(typeof KEY_FIELDS)[number], string>>;
  // An empty field counts as absent, so the search moves on to the next name; the header matters
  // only when no field is filled.
  const key = KEY_FIELDS.map((name) => fields[name]).find(Boolean) ?? header.get("idempotency-key");
  if (!key) return undefined;
  const caller = contextValues.get(callerKey);
  // Method and caller are part of the key, so two users may send the same one without meeting. The
  // caller must already be in the context values; without one, its two places stay empty.
  return ["answer", method.parent.typeName, method.name, caller?.organizationId, caller?.userId, key].join("/");
}

function orderNamedIn(response: JsonValue): { order_id?: string } {
  // The order's own id comes first, then the booking's; with neither, the refusal names no order.
  const { order, booking } = response as { order?: { id?: string }; booking?: { orderId?: string } };
  const id = order?.id ?? booking?.orderId;
  return id ? { order_id: id } : {};
}

const answerOf = (call: UnaryRequest, message: Message): UnaryResponse<DescMessage, DescMessage> => ({
  stream: false,
  service: call.service,
  method: call.method,
  // The answer is in the format of the question.
  header: new Headers({ "content-type": call.header.get("content-type") ?? "application/json" }),
  trailer: new Headers(),
  message,
});
