import type { SessionChangedEvent } from "#sdk/bridge";
import type { DashboardSessionEvent } from "../platform/dashboard-platform";

export type SessionTransition = SessionChangedEvent & DashboardSessionEvent;

type TransitionSteps = {
  begin(epoch: number): void;
  cleanup(epoch: number): Promise<void>;
  invalidate(): Promise<void>;
  retire(event: SessionTransition): Promise<void>;
  complete(epoch: number): boolean;
  notify(event: SessionTransition): Promise<void>;
};

export type SessionTransitionQueue = {
  enqueue(event: SessionTransition): Promise<void>;
  /** Resolves once the pages have left the old session behind. */
  waitUntilReady(): Promise<void>;
};

/** A newer change of the session began before this one was done. */
export class SessionTransitionSupersededError extends Error {
  override readonly name = "SessionTransitionSupersededError";
  constructor(options?: ErrorOptions) {
    super("Desktop session transition was superseded", options);
  }
}

/** Leads the page from one session to the next: nothing of the old one is left when anybody hears of the new one. */
export function createSessionTransitionQueue(steps: TransitionSteps): SessionTransitionQueue {
  let latestWork: Promise<void> = Promise.resolve();
  let latestEvent: Promise<void> = Promise.resolve();
  let latestEpoch = 0;

  async function leaveOldSession(event: SessionTransition): Promise<void> {
    try {
      await steps.cleanup(event.epoch);
      await steps.invalidate();
      await steps.retire(event);
    } catch (cause) {
      // The host refuses work for a session that has ended meanwhile; the next change cleans up for both.
      if (latestEpoch > event.epoch) throw new SessionTransitionSupersededError({ cause });
      throw cause;
    }
    if (!steps.complete(event.epoch)) throw new SessionTransitionSupersededError();
  }

  return {
    enqueue(event) {
      steps.begin(event.epoch);
      latestEpoch = event.epoch;
      const work = settled(latestEvent).then(() => leaveOldSession(event));
      const whole = work.then(() => steps.notify(event));
      latestWork = work;
      latestEvent = whole;
      // Those who wait hear of a failure; nobody else has to.
      settled(work);
      return whole;
    },
    async waitUntilReady() {
      let awaited: Promise<void>;
      do {
        awaited = latestWork;
        await settled(awaited);
      } while (awaited !== latestWork);
      await awaited;
    },
  };
}

const settled = (promise: Promise<void>) => promise.catch(() => {});
