import type { AuthAnswer, AuthClient, AuthRequest } from "./auth-client";
import type { SessionCookies } from "./session-cookies";

/** A page that opens has asked its first questions by then. */
const FRESH_MS = 10_000;

export type AnswersAhead = {
  /** Asks what somebody will soon want to know. */
  ask(request: AuthRequest): Promise<AuthAnswer>;
  /** Sends a request, or takes the answer that is already there. Each serves once. */
  send: AuthClient;
};

type Options = { send: AuthClient; cookies: Pick<SessionCookies, "generation">; now: () => number };

/** Answers of the auth service that the host has before the page asks for them. They end with their session. */
export function createAnswersAhead({ send, cookies, now }: Options): AnswersAhead {
  const held = new Map<string, { answer: Promise<AuthAnswer>; generation: number; askedAt: number }>();
  const nameOf = ({ path, query }: AuthRequest) => `${path}?${new URLSearchParams(query)}`;
  return {
    ask(request) {
      const answer = send(request);
      held.set(nameOf(request), { answer, generation: cookies.generation(), askedAt: now() });
      return answer;
    },
    async send(request) {
      const ahead = held.get(nameOf(request));
      held.delete(nameOf(request));
      // Whatever changes something may change the answers too.
      if (request.method !== "GET") held.clear();
      const isValid = ahead?.generation === cookies.generation() && now() - ahead.askedAt < FRESH_MS;
      const known = isValid && (await ahead.answer.catch(() => null));
      return known && !known.error ? known : send(request);
    },
  };
}
