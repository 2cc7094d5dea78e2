import { createHash } from "node:crypto";
import type { JsonValue } from "@bufbuild/protobuf";
import type { Store } from "./store";

type Attempt<Answer> = {
  /** Names the attempt, with its caller and what is called. */
  key: string;
  /** All that was sent. */
  request: string | Uint8Array;
  work: () => Promise<Answer>;
  /** Nothing for an answer that can't be kept, such as a stream. */
  save: (answer: Answer) => JsonValue | undefined;
  restore: (saved: JsonValue) => Answer;
  /** Says that the key belongs to another request, which got this answer. */
  refuse: (saved: JsonValue) => Error;
};

type Held = { request: string; response: JsonValue };

/**
 * Does the work of one attempt once. A repeat gets the first answer, also when that never arrived; another request under
 * the same key is refused. Failed attempts leave nothing behind.
 */
export function createAttempts({ values }: Store) {
  const underWay = new Map<string, Promise<unknown>>();

  return async <Answer>({ key, request, work, save, restore, refuse }: Attempt<Answer>): Promise<Answer> => {
    const digest = createHash("sha256").update(request).digest("hex");
    while (underWay.has(key)) await underWay.get(key)?.catch(() => undefined);

    const held = values.get(key) as Held | undefined;
    if (held) {
      if (held.request !== digest) throw refuse(held.response);
      return restore(held.response);
    }

    const working = work();
    underWay.set(key, working);
    try {
      const answer = await working;
      const response = save(answer);
      if (response !== undefined) values.set(key, { request: digest, response });
      return answer;
    } finally {
      underWay.delete(key);
    }
  };
}
