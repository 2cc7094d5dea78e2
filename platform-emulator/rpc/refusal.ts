import { Code, ConnectError } from "@connectrpc/connect";
import { ORDERS_ERROR_DOMAIN, type RefusalReason } from "#sdk/errors";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";

/** Why a call is refused, in the form that screens map to texts. Metadata keys are in snake case. */
export function refusal(
  code: Code,
  reason: RefusalReason,
  message: string,
  metadata: Record<string, string> = {},
  domain = ORDERS_ERROR_DOMAIN,
) {
  const info = { desc: ErrorInfoSchema, value: { reason, domain, metadata } };
  return new ConnectError(message, code, undefined, [info]);
}

/** Whoever would make a second order is led to the one that exists. */
export const keyReused = (metadata: { order_id?: string }) =>
  refusal(Code.AlreadyExists, "IDEMPOTENCY_KEY_REUSED", "the key belongs to another request", metadata);

export const notFound = (what: string) => new ConnectError(`${what} not found`, Code.NotFound);

export const invalid = (message: string) => new ConnectError(message, Code.InvalidArgument);

export const forbidden = (message = "your role does not allow this") =>
  new ConnectError(message, Code.PermissionDenied);

/** Refuses a write that was made for an older state of the record. A write without an etag takes any state. */
export function assertCurrent(sent: string | bigint, current: string | bigint, what: string): void {
  if (sent && sent !== current) throw new ConnectError(`${what} has changed`, Code.Aborted);
}
