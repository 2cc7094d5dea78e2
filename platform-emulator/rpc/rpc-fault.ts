import type { Code } from "@connectrpc/connect";
import { codeToHttpStatus, errorToJson } from "@connectrpc/connect/protocol-connect";
import type { Fault } from "../faults";
import { refusal } from "./refusal";

/** A refusal that a test asks for: `faults.add(rpcFault("/orders.v1.OrderService/CancelOrder", Code.Aborted))`. */
export function rpcFault(path: string, code: Code, reason = "", metadata: Record<string, string> = {}): Fault {
  const error = refusal(code, reason, reason || "refused on request", metadata);
  return { path, times: 1, status: codeToHttpStatus(code), body: errorToJson(error, undefined) };
}
