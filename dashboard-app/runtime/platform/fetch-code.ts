const IDLE_FALLBACK_MS = 2_000;

/** What comes first: pages that are one click away, then what opens on this one, then what nobody opens. */
const TURNS = ["page", "piece", "rest"] as const;
export type Turn = (typeof TURNS)[number];

const awaited = new Set<Promise<unknown>>();
const waiting: { turn: Turn; fetch: () => Promise<void> }[] = [];
let isFetching = false;

/** Code that somebody waits for. Until it is there, no other piece begins. */
export function fetchAtOnce<Code>(code: Promise<Code>): Promise<Code> {
  awaited.add(code);
  const end = () => awaited.delete(code);
  code.then(end, end);
  return code;
}

/** Code that nobody waits for yet. It comes piece by piece: all at once would stand in the way of what a click asks for. */
export function fetchInTurn<Code>(load: () => Promise<Code>, turn: Turn): Promise<Code> {
  return new Promise((resolve, reject) => {
    waiting.push({ turn, fetch: () => load().then(resolve, reject) });
    if (!isFetching) fetchWaiting();
  });
}

async function fetchWaiting(): Promise<void> {
  isFetching = true;
  while (waiting.length > 0) {
    while (awaited.size > 0) await Promise.allSettled(awaited);
    waiting.sort((one, other) => TURNS.indexOf(one.turn) - TURNS.indexOf(other.turn));
    await waiting.shift()?.fetch();
  }
  isFetching = false;
}

/** Calls back when the browser has nothing else to do. Returns the function that prevents it. */
export function onIdle(work: () => void): () => void {
  if (typeof requestIdleCallback === "function") {
    const handle = requestIdleCallback(work);
    return () => cancelIdleCallback(handle);
  }
  const timer = setTimeout(work, IDLE_FALLBACK_MS);
  return () => clearTimeout(timer);
}
