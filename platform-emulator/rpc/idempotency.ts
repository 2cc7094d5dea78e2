import { createHash } from "node:crypto";
import { type DescMessage, fromJson, type JsonValue, type Message, toBinary, toJson } from "@bufbuild/protobuf";
import { Code, type Interceptor, type UnaryRequest, type UnaryResponse } from "@connectrpc/connect";
import type { Store } from "../store/store";
import { callerKey } from "./caller-context";
import { refusal } from "./refusal";

/** Request fields that name one attempt, whichever the method has. */
const KEY_FIELDS = ["clientIntentId", "idempotencyKey", "requestId", "actionId"] as const;

type Answer = { request: string; response: JsonValue };

/**
 * Does the work of one attempt once. A repeat gets the first answer, also when that never arrived; another request under
 * the same key is refused. Failed attempts leave nothing behind.
 */
export function idempotency({ values }: Store): Interceptor {
  const underWay = new Map<string, Promise<UnaryResponse>>();

  return (next) => async (call) => {
    const key = call.stream ? undefined : attemptKey(call);
    if (call.stream || !key) return next(call);
    const request = createHash("sha256").update(toBinary(call.method.input, call.message)).digest("hex");
    while (underWay.has(key)) await underWay.get(key)?.catch(() => undefined);

    const held = values.get(key) as Answer | undefined;
    if (held) {
      if (held.request !== request) {
        const text = "the key belongs to another request";
        throw refusal(Code.AlreadyExists, "IDEMPOTENCY_KEY_REUSED", text, orderNamedIn(held.response));
      }
      return answerOf(call, fromJson(call.method.output, held.response));
    }

    const work = next(call) as Promise<UnaryResponse>;
    underWay.set(key, work);
    try {
      const response = await work;
      values.set(key, { request, response: toJson(call.method.output, response.message) });
      return response;
    } finally {
      underWay.delete(key);
    }
  };
}

function attemptKey({ method, message, header, contextValues }: UnaryRequest): string | undefined {
  const fields = message as Message & Partial<Record<(typeof KEY_FIELDS)[number], string>>;
  const key = KEY_FIELDS.map((name) => fields[name]).find(Boolean) ?? header.get("idempotency-key");
  if (!key) return undefined;
  const caller = contextValues.get(callerKey);
  return ["answer", method.parent.typeName, method.name, caller?.organizationId, caller?.userId, key].join("/");
}

/** Whoever tries another order under the same key is led to the one that exists. */
function orderNamedIn(response: JsonValue): Record<string, string> {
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
