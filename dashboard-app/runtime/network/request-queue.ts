import { abortReason, throwIfAborted } from "./abort";

type Waiting = { isWrite: boolean; begin: () => void };

export type RequestQueue = {
  /** Waits for a free place. Returns the function that gives it back. */
  enter(options: { isWrite: boolean; signal?: AbortSignal }): Promise<() => void>;
};

/** Lets so many requests run at once; of those that wait, what a user saves goes before what a screen loads. */
export function createRequestQueue(places: number): RequestQueue {
  const waiting: Waiting[] = [];
  let free = places;

  function beginNext(): void {
    if (free === 0 || waiting.length === 0) return;
    const firstWrite = waiting.findIndex(({ isWrite }) => isWrite);
    const [next] = waiting.splice(Math.max(firstWrite, 0), 1);
    free -= 1;
    next?.begin();
  }

  function createRelease(): () => void {
    let isReleased = false;
    return () => {
      if (isReleased) return;
      isReleased = true;
      free += 1;
      beginNext();
    };
  }

  return {
    async enter({ isWrite, signal }) {
      throwIfAborted(signal);
      await new Promise<void>((resolve, reject) => {
        const entry: Waiting = {
          isWrite,
          begin() {
            signal?.removeEventListener("abort", leave);
            resolve();
          },
        };
        function leave(): void {
          waiting.splice(waiting.indexOf(entry), 1);
          if (signal) reject(abortReason(signal));
        }
        signal?.addEventListener("abort", leave, { once: true });
        waiting.push(entry);
        beginNext();
      });
      return createRelease();
    },
  };
}
