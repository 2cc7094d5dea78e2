/*
 * Builds a one-time fault whose HTTP status and JSON body match what a Connect client expects of a
 * real refusal; Code.Aborted, for example, becomes status 409.
 */
import { type Code, ConnectError } from "@connectrpc/connect";
import { codeToHttpStatus, errorToJson } from "@connectrpc/connect/protocol-connect";
import type { RefusalReason } from "#sdk/errors";
import type { Fault } from "../faults";
import { refusal } from "./refusal";

/** A refusal that a test asks for: `faults.add(rpcFault("/orders.v1.OrderService/CancelOrder", Code.Aborted))`. */
export function rpcFault(
  path: string,
  code: Code,
  reason?: RefusalReason,
  metadata: Record<string, string> = {},
): Fault {
  // With a reason, the error carries it as a detail and also as its message.
  const error = reason ? refusal(code, reason, reason, metadata) : new ConnectError("refused on request", code);
  return { path, times: 1, status: codeToHttpStatus(code), body: errorToJson(error, undefined) };
}
