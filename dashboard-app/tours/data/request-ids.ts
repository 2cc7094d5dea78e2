import { Code, ConnectError } from "@connectrpc/connect";
import { useState } from "react";
import { sendChange } from "#app/runtime";

export function tourRequestId(action: string): string {
  const id = globalThis.crypto?.randomUUID?.() ?? `${Date.now()}-${performance.now()}`;
  return `tour-${action}:${id}`;
}

const withoutBigInts = (_key: string, value: unknown) => (typeof value === "bigint" ? `${value}` : value);

/**
 * Gives each write its request id. The same write tried again keeps its id until it has succeeded: when only the answer was
 * lost, the platform does it no second time and answers again, which is asked for at once.
 */
export class RequestIds {
  private readonly pending = new Map<string, string>();

  async send<Request extends object, Answer>(
    action: string,
    request: Request,
    call: (request: Request & { requestId: string }) => Promise<Answer>,
  ): Promise<Answer> {
    const key = `${action} ${JSON.stringify(request, withoutBigInts)}`;
    const requestId = this.pending.get(key) ?? tourRequestId(action);
    this.pending.set(key, requestId);
    const write = () => call({ ...request, requestId });
    const answer = await sendChange(write, () => write().catch(stopAtOtherVersion));
    this.pending.delete(key);
    return answer;
  }
}

/** However often it is tried, a tour that somebody else has changed stays changed. */
function stopAtOtherVersion(failure: unknown): undefined {
  if (ConnectError.from(failure).code !== Code.Aborted) throw failure;
}

export const useRequestIds = (): RequestIds => useState(() => new RequestIds())[0];
