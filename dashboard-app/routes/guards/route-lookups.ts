import { Code } from "@connectrpc/connect";
import { type FetchQueryOptions, isCancelledError, type QueryClient } from "@tanstack/react-query";
import { classifyClientError, QUERY_GC_TIMES, toCauseChain, UnfittingAnswerError } from "#app/runtime";

type Question<Answer> = Pick<FetchQueryOptions<Answer>, "queryKey"> & {
  queryFn: (context: { signal: AbortSignal }) => Promise<Answer>;
  staleTime: number;
};

/** Who waits for a page learns within half a minute that there is no answer, however often it is asked for behind him. */
const ANSWER_LIMIT_MS = 25_000;

/** Asks something of the platform, or remembers the answer. */
export type Lookup = <Answer>(question: Question<Answer>) => Promise<Answer>;

/**
 * Lets a guard decide on what is known. Who may pass by that passes at once, and the answers are refreshed behind; nobody
 * is turned away on old news.
 */
export async function decideQuickly<Result>(
  queryClient: QueryClient,
  decide: (lookup: Lookup) => Promise<Result>,
): Promise<Result> {
  for (;;) {
    try {
      return await decideOnce(queryClient, decide);
    } catch (error) {
      // The session changed, and its clean-up took the question away: the answers so far were the old session's.
      if (!isCancelledError(error)) throw error;
    }
  }
}

async function decideOnce<Result>(
  queryClient: QueryClient,
  decide: (lookup: Lookup) => Promise<Result>,
): Promise<Result> {
  const ask: Lookup = (question) =>
    inTime(queryClient.fetchQuery({ ...question, gcTime: QUERY_GC_TIMES.STATIC, meta: { silent: true } }));
  let usedOldNews = false;
  const remember: Lookup = async <Answer>(question: Question<Answer>) => {
    const known = queryClient.getQueryState<Answer>(question.queryKey);
    const { data } = known ?? {};
    if (data === undefined) return ask(question);
    // Nobody answered the last time: who goes on meanwhile does not wait for it again.
    if (known?.error && isUnanswered(known.error)) {
      ask(question).catch(() => {});
      return data;
    }
    if (known?.isInvalidated) {
      // While the platform is away, what was known holds; a refusal counts.
      return ask(question).catch((failure): Answer => {
        if (isUnanswered(failure)) return data;
        throw failure;
      });
    }
    // biome-ignore lint/plugin: the cache notes its ages by this clock
    if (Date.now() - (known?.dataUpdatedAt ?? 0) >= question.staleTime) {
      usedOldNews = true;
      ask(question).catch(() => {});
    }
    return data;
  };
  try {
    return await decide(remember);
  } catch (refusal) {
    if (!usedOldNews || isCancelledError(refusal)) throw refusal;
    return await decide(ask);
  }
}

/** The platform has not said no. Somebody who is signed in no longer, or elsewhere, has been answered. */
function isUnanswered(failure: unknown): boolean {
  const isOver = toCauseChain(failure).some((link) => {
    const { code, status } = Object(link);
    return code === Code.Unauthenticated || status === 401 || link instanceof UnfittingAnswerError;
  });
  return !isOver && classifyClientError(failure) !== "expected";
}

function inTime<Answer>(answer: Promise<Answer>): Promise<Answer> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new DOMException("The platform does not answer", "TimeoutError")), ANSWER_LIMIT_MS);
  });
  return Promise.race([answer, limit]).finally(() => clearTimeout(timer));
}
