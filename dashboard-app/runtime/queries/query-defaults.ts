import { Code, ConnectError } from "@connectrpc/connect";
import {
  type DefaultOptions,
  MutationCache,
  onlineManager,
  type Query,
  QueryCache,
  QueryClient,
} from "@tanstack/react-query";
import { isAuthRecoveryError } from "../auth/auth-recovery-error";
import { classifyClientError, isTimeUp } from "./classify-client-error";
import { readWhenBack } from "./read-when-back";
import { queryRetryDelay } from "./retry-delay";

declare module "@tanstack/react-query" {
  interface Register {
    queryMeta: FailureMeta;
    mutationMeta: FailureMeta;
  }
}

/** `silent`: the screen shows a failure itself, so there is no notice. */
type FailureMeta = { silent?: boolean; [name: string]: unknown };

const SECOND_MS = 1_000;
const MINUTE_MS = 60 * SECOND_MS;

/** How long an answer counts as fresh: what rarely changes, ordinary lists and records, what events also refresh. */
export const QUERY_STALE_TIMES = Object.freeze({
  STATIC: 30 * MINUTE_MS,
  DYNAMIC: MINUTE_MS,
  REALTIME: 10 * SECOND_MS,
});

/** How long an answer stays after its last reader has gone. */
export const QUERY_GC_TIMES = Object.freeze({
  STATIC: 60 * MINUTE_MS,
  DYNAMIC: 5 * MINUTE_MS,
  REALTIME: 2 * MINUTE_MS,
});

export const MAX_RETRIES = 2;
export const MAX_RETRY_DELAY_MS = 10 * SECOND_MS;

const FINAL_CODES: readonly Code[] = [
  Code.Canceled,
  Code.InvalidArgument,
  Code.NotFound,
  Code.AlreadyExists,
  Code.PermissionDenied,
  Code.Unauthenticated,
  Code.FailedPrecondition,
  Code.OutOfRange,
  Code.Unimplemented,
];

/** Whether asking again would only bring the same refusal. */
export function isNonRetryableQueryError(error: unknown): boolean {
  if (isAuthRecoveryError(error)) return true;
  if (error instanceof ConnectError) return FINAL_CODES.includes(error.code);
  const status = (error as { status?: unknown } | null | undefined)?.status;
  return typeof status === "number" && status >= 400 && status <= 499;
}

export const dashboardQueryDefaults = {
  queries: {
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    refetchOnWindowFocus: false,
    refetchOnReconnect: "always",
    // Without a line, and after a minute of silence, the screen says so. It is read again once the platform is back.
    retry: (failures, error) =>
      failures < MAX_RETRIES && onlineManager.isOnline() && !isNonRetryableQueryError(error) && !isTimeUp(error),
    retryDelay: (attempt) => queryRetryDelay(attempt, MAX_RETRY_DELAY_MS),
    // The first try goes out without a line too. "offlineFirst" would also hold a second one that waits when the line goes: the
    // reading would neither fail nor end.
    networkMode: "always",
  },
  mutations: { retry: false, networkMode: "offlineFirst" },
} satisfies DefaultOptions;

/** Hears of every failure that is left after the retries. */
export type QueryFailureHandler = (error: Error, options: { silent: boolean }) => void;

/**
 * The page's one copy of what the server knows. `onSending` hears of every change. What it returns is called when the change
 * has succeeded, before its screen hears of it.
 */
export function createDashboardQueryClient(
  onFailure: QueryFailureHandler = () => {},
  onSending: () => () => unknown = () => () => {},
): QueryClient {
  const report = (error: Error, meta: FailureMeta | undefined) => onFailure(error, { silent: meta?.silent === true });
  const noteAnswers = new WeakMap<object, () => unknown>();
  const client = new QueryClient({
    defaultOptions: dashboardQueryDefaults,
    queryCache: new QueryCache({
      onError(error, query) {
        keepWhatIsKnown(error, query);
        // Without a line, whatever reads by itself fails again and again behind what stands there.
        const isBehind = query.state.data !== undefined && !onlineManager.isOnline();
        report(error, isBehind ? { silent: true } : query.meta);
      },
    }),
    mutationCache: new MutationCache({
      onMutate: (_variables, mutation) => void noteAnswers.set(mutation, onSending()),
      onSuccess: (_answer, _variables, _result, mutation) => noteAnswers.get(mutation)?.(),
      onError: (error, _variables, _result, mutation) => report(error, mutation.meta),
    }),
  });
  readWhenBack(client);
  return client;
}

/**
 * What was read before stays on the screen while the platform is in trouble: a query with data is `isError` only when the
 * platform refuses it. Its `error` tells of every last reading that failed.
 */
function keepWhatIsKnown(error: Error, query: Query<unknown, unknown, unknown>): void {
  // A list that grows by itself would else ask for its next page without end.
  const isNextPage = query.state.fetchMeta?.fetchMore !== undefined;
  if (query.state.data === undefined || isNextPage || classifyClientError(error) === "expected") return;
  query.setState({ status: "success" });
}
