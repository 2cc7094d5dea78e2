/*
 * Holds the parts of a top-up that need no screen: reading the amount, reading why a card form did
 * not load, and polling until the money has arrived. The polling runs its asks and its pauses
 * alike through within, which sets a promise against a time limit and an abort signal. The code of
 * a failed ask decides whether another one follows or the error goes to the caller.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { plainNumber } from "#sdk/locale";

/** An amount as it was typed, in cents; null when it is none. */
export function parseTopUpAmount(text: string, locale: string): number | null {
  // Text that is no number gives NaN, and Number reads an empty string as 0; the next line answers
  // null to both.
  const amount = Number(plainNumber(text, locale));
  return Number.isFinite(amount) && amount > 0 ? Math.round(amount * 100) : null;
}

/** What the provider said about a form that did not load. */
export type PaymentFormFailure = Partial<Record<"code" | "type" | "message" | "request_id", string>>;

export function readPaymentFormFailure(event: unknown): PaymentFormFailure | undefined {
  // The details may sit in the event's error field or be the event itself.
  const source = (event as { error?: unknown } | undefined)?.error ?? event;
  if (typeof source !== "object" || source === null) return undefined;
  const texts = (["code", "type", "message", "request_id"] as const).flatMap((name) => {
    const value = (source as Record<string, unknown>)[name];
    return typeof value === "string" ? [[name, value] as const] : [];
  });
  // Answers undefined rather than an empty object, so that the caller can tell a failure without
  // any details.
  return texts.length > 0 ? Object.fromEntries(texts) : undefined;
}

/** The text in `walletPage.topUp`; other failures speak for themselves. */
export const topUpLoadErrorKey = ({ code }: PaymentFormFailure) =>
  code === "livemode_mismatch" ? "modeMismatch" : code === "resource_missing" ? "sessionInvalid" : undefined;

export function maskPaymentIntentId(id: string): string {
  if (!id) return "unknown";
  // Eight characters from the front and four from the end: abcdefgh1234wxyz becomes
  // abcdefgh...wxyz. Up to 12 characters the two ends would show the whole id anyway.
  return id.length <= 12 ? id : `${id.slice(0, 8)}...${id.slice(-4)}`;
}

export function publishableKeyMode(key: string | undefined): "test" | "live" | "unknown" {
  if (key?.startsWith("pk_test_")) return "test";
  return key?.startsWith("pk_live_") ? "live" : "unknown";
}

/** Answers that may be different in a second. */
const PASSING_CODES = [
  Code.Aborted,
  Code.Canceled,
  Code.DeadlineExceeded,
  Code.Internal,
  Code.ResourceExhausted,
  Code.Unavailable,
  Code.Unknown,
];

type PollOptions<Answer> = {
  verify: () => Promise<Answer>;
  isVerified: (answer: Answer) => boolean;
  timeoutMs?: number;
  pollIntervalMs?: number;
  signal?: AbortSignal;
};

/**
 * While processing, response is the last answer that came, and is left out when none did.
 */
type PollResult<Answer> = { state: "verified"; response: Answer } | { state: "processing"; response?: Answer };

/** Asks until a top-up has arrived. After the time has run out, it may still arrive. */
export async function pollTopUpVerification<Answer>({
  verify,
  isVerified,
  timeoutMs = 30_000,
  pollIntervalMs = 1_000,
  signal,
}: PollOptions<Answer>): Promise<PollResult<Answer>> {
  // With a timeoutMs of 0 or NaN the loop would not run, and the result would be "processing"
  // without a single ask.
  for (const [name, value] of Object.entries({ timeoutMs, pollIntervalMs })) {
    if (!(Number.isFinite(value) && value > 0)) throw new RangeError(`${name} must be a positive finite number`);
  }
  // performance.now only moves forward, so a change of the system clock does not shift the
  // deadline.
  const deadline = performance.now() + timeoutMs;
  let last: { response?: Answer } = {};
  while (performance.now() < deadline) {
    if (signal?.aborted) throw canceled(signal);
    try {
      // Each ask gets what is left of the whole time, so one that hangs cannot outlast the
      // deadline. It is then no longer awaited, but not canceled.
      const response = await within(verify(), Math.max(1, deadline - performance.now()), signal);
      if (response === TIME_IS_UP) break;
      last = { response };
      if (isVerified(response)) return { state: "verified", response };
    } catch (error) {
      // Comes first because Code.Canceled counts as passing: an ask that failed so after the
      // signal fired would otherwise lead into one more pause.
      if (signal?.aborted) throw canceled(signal);
      if (!(error instanceof ConnectError) || !PASSING_CODES.includes(error.code)) throw error;
    }
    const left = deadline - performance.now();
    // A promise that never settles turns within into a pause that the signal can cut short.
    if (left > 0) await within(new Promise<never>(() => {}), Math.min(pollIntervalMs, left), signal);
  }
  return { state: "processing", ...last };
}

const TIME_IS_UP = Symbol("time is up");

const canceled = (signal: AbortSignal) =>
  signal.reason instanceof Error ? signal.reason : new DOMException("Top-up verification was canceled", "AbortError");

/** The answer, or that it did not come in time. Fails at once when the signal fires. */
function within<Answer>(
  answer: Promise<Answer>,
  ms: number,
  signal: AbortSignal | undefined,
): Promise<Answer | typeof TIME_IS_UP> {
  return new Promise((resolve, reject) => {
    const stop = () => settle(() => signal && reject(canceled(signal)));
    const timer = setTimeout(() => settle(() => resolve(TIME_IS_UP)), ms);
    // Whichever comes first, answer, time or signal, takes down the timer and the listener. What
    // comes later changes nothing, as a promise settles once.
    function settle(finish: () => void): void {
      clearTimeout(timer);
      signal?.removeEventListener("abort", stop);
      finish();
    }
    // A signal that has fired already does not call the listener, which is why the loop looks at
    // signal.aborted before it asks.
    signal?.addEventListener("abort", stop);
    answer.then(
      (value) => settle(() => resolve(value)),
      (error) => settle(() => reject(error)),
    );
  });
}
