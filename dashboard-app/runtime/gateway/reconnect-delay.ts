import { isGatewayRateLimitError } from "./gateway-errors";
import { configuredTimeout, type GatewayOptions, type GatewayRetryOptions } from "./gateway-options";

const MAX_ATTEMPTS = 10;
/** A long row of failures still waits no longer than the cap. */
const MAX_EXPONENT = 16;

/** Half of the time is fixed, the other half random, so that not all clients come back at once. */
const withJitter = (capped: number, random: () => number) => capped / 2 + (capped / 2) * random();

/** Counts failures of one connection. After a refusal for too many requests it goes on at a much slower pace. */
export class ReconnectSchedule {
  #attempts = 0;
  #rateLimitedAttempts = 0;
  readonly #options: GatewayOptions;

  constructor(options: GatewayOptions) {
    this.#options = options;
  }

  get attempts(): number {
    return this.#attempts;
  }

  get isRateLimited(): boolean {
    return this.#rateLimitedAttempts > 0;
  }

  next(rateLimited: boolean, random: () => number = Math.random): { delayMs: number; attempts: number } {
    this.#attempts = Math.min(this.#attempts + 1, MAX_ATTEMPTS);
    if (rateLimited) this.#rateLimitedAttempts = Math.min(this.#rateLimitedAttempts + 1, MAX_ATTEMPTS);
    const attempts = Math.max(this.#attempts, this.#rateLimitedAttempts);
    const read = (name: Parameters<typeof configuredTimeout>[1]) => configuredTimeout(this.#options, name);
    const capped = this.isRateLimited
      ? Math.min(read("rateLimitReconnectBaseDelayMs") * 2 ** (attempts - 1), read("rateLimitReconnectMaxDelayMs"))
      : Math.min(read("reconnectBaseDelayMs") * 1.5 ** attempts, read("reconnectMaxDelayMs"));
    return { delayMs: withJitter(capped, random), attempts };
  }

  /** A connection stands. Refusals stay counted until it has lasted a while. */
  succeeded(): void {
    this.#attempts = 0;
  }

  forgetRateLimit(): void {
    this.#rateLimitedAttempts = 0;
  }
}

/** How long to wait before a subscription that could not be had is tried again, counted from 0. */
export function computeGatewayRetryDelayMs(
  attempt: number,
  { baseDelayMs, maxDelayMs }: GatewayRetryOptions = {},
  error?: unknown,
  random: () => number = Math.random,
): number {
  const isLimited = isGatewayRateLimitError(error);
  const base = isLimited ? 30_000 : (baseDelayMs ?? 1_000);
  const cap = isLimited ? 300_000 : (maxDelayMs ?? 30_000);
  return withJitter(Math.min(base * 2 ** Math.min(attempt, MAX_EXPONENT), cap), random);
}
