/** The platform's one clock; tests can set it. */
export type Clock = { now: () => Date; set: (date: Date) => void; advance: (ms: number) => void; reset: () => void };

/**
 * Stores just an offset from the system time, so a clock that was set or advanced keeps running
 * from there, and several advances add up.
 */
export function createClock(): Clock {
  let offsetMs = 0;
  return {
    now: () => new Date(Date.now() + offsetMs),
    set: (date) => {
      offsetMs = date.getTime() - Date.now();
    },
    advance: (ms) => {
      offsetMs += ms;
    },
    reset: () => {
      offsetMs = 0;
    },
  };
}
