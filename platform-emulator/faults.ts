/** A failure that a test asks for: the next matching requests meet it. */
export type Fault = {
  /** The beginning of the paths that it meets, such as `/orders.v1.OrderService/CreateOrder`. */
  path: string;
  /** Meets only requests of this method, where a path both lists and changes something. */
  method?: string;
  /** How many requests meet it; without a number, all until it is lifted. */
  times?: number;
  delayMs?: number;
  /** Keeps the request waiting for this. */
  until?: Promise<unknown>;
  /** Answers with this status instead of doing the work. */
  status?: number;
  /** The body of that answer, as JSON. */
  body?: unknown;
  /** Cuts the connection: before the work is done, or after it, so that only the answer is lost. */
  drop?: "before" | "after";
};

export type Faults = {
  add: (fault: Fault) => () => void;
  clear: () => void;
  take: (path: string, method?: string) => Fault | undefined;
};

export function createFaults(): Faults {
  const faults = new Set<Fault & { left: number }>();
  return {
    add: (fault) => {
      const entry = { ...fault, left: fault.times ?? Number.POSITIVE_INFINITY };
      faults.add(entry);
      return () => faults.delete(entry);
    },
    clear: () => faults.clear(),
    take: (path, method) => {
      const fault = [...faults].find(
        (entry) => path.startsWith(entry.path) && (entry.method === undefined || entry.method === method),
      );
      if (!fault) return undefined;
      fault.left -= 1;
      if (fault.left <= 0) faults.delete(fault);
      return fault;
    },
  };
}
