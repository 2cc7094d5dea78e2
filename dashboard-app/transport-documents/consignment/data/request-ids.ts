import { useState } from "react";

type Sent = { fingerprint: string; id: string };

const fingerprintOf = (request: unknown) =>
  JSON.stringify(request, (_, value: unknown) => (typeof value === "bigint" ? value.toString() : value));

/**
 * Names each wish once: the same request again, after a failure, carries the id of the first try, so that the platform does
 * it only once. What has succeeded is forgotten: whoever asks for it again wants it again.
 */
export function createConsignmentRequestIds(newId: () => string = () => crypto.randomUUID()) {
  const known = new Map<string, Sent>();
  return async function send<Request extends object, Answer>(
    action: string,
    request: Request,
    call: (request: Request & { requestId: string }) => Promise<Answer>,
  ): Promise<Answer> {
    const fingerprint = fingerprintOf(request);
    const earlier = known.get(action);
    const sent = earlier?.fingerprint === fingerprint ? earlier : { fingerprint, id: newId() };
    known.set(action, sent);
    const answer = await call({ ...request, requestId: sent.id });
    if (known.get(action) === sent) known.delete(action);
    return answer;
  };
}

export const useConsignmentRequestIds = () => useState(() => createConsignmentRequestIds())[0];
