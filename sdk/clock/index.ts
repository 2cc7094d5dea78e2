/** The `Date` of an answer names whole seconds. */
const STEP_MS = 1_000;

export type PlatformClock = {
  /** How late it is at the platform. */
  now(): number;
  /** Sends a request, and reads the platform's clock off the answer. */
  listen(send: () => Promise<Response>): Promise<Response>;
};

/**
 * Goes by the platform's clock, as far as its answers tell: this machine's may be wrong by hours. What an answer leaves open
 * stays as it is, so the time neither jumps nor flickers.
 */
export function createPlatformClock(ownNow: () => number = () => Date.now()): PlatformClock {
  let aheadMs = 0;
  return {
    now: () => ownNow() + aheadMs,
    async listen(send) {
      const sentAt = ownNow();
      const response = await send();
      const date = Date.parse(response.headers.get("date") ?? "");
      if (!Number.isNaN(date)) aheadMs = Math.max(date - ownNow(), Math.min(aheadMs, date + STEP_MS - sentAt));
      return response;
    },
  };
}
