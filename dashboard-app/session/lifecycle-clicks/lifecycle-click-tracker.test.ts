/*
 * Checks the tracker from taking a click out of an address to sending it, with storage, clock and
 * receiver all replaced by plain objects in memory.
 */
import { expect, it } from "vitest";
import { createLifecycleClickTracker } from "./lifecycle-click-tracker";

const DAY_MS = 86_400_000;

/**
 * The clock moves only when a test moves it. When nobody is signed in, the receiver rejects, so
 * the click stays stored as unsent.
 */
function createTracker() {
  const entries = new Map<string, string>();
  const clock = { now: 1_000_000 };
  const storage = {
    getString: (key: string) => entries.get(key) ?? null,
    set: (key: string, value: string) => void entries.set(key, value),
    remove: (key: string) => void entries.delete(key),
  };
  const tracker = createLifecycleClickTracker(storage, () => clock.now);
  const sent: string[] = [];
  const flush = (isSignedIn = true) =>
    tracker.flush(async ({ stepKey, source }) => {
      if (!isSignedIn) throw new Error("nobody is signed in");
      sent.push(`${stepKey} ${source}`);
    });
  return { capture: (query: string) => tracker.capture(new URLSearchParams(query)), flush, sent, clock };
}

const reminder = "utm_source=lifecycle&utm_campaign=fleet_onboarding&utm_content=day_3";

it.each([
  [reminder, true],
  ["utm_source=Lifecycle&utm_campaign=fleet_onboarding&utm_content=day_3", false],
  [`utm_source=lifecycle&utm_campaign=${"a".repeat(101)}&utm_content=day_3`, false],
  ["utm_source=lifecycle&utm_campaign=Fleet&utm_content=day_3", false],
])("takes %s for a reminder's link: %s", (query, isTaken) => {
  expect(createTracker().capture(query)).toBe(isTaken);
});

// The first flush fails and the second sends; the third finds the click marked as sent. The mark
// also keeps the click known, so capturing it again is refused.
it("reports a click once a day, as soon as somebody is signed in", async () => {
  const { capture, flush, sent, clock } = createTracker();
  capture(reminder);
  await flush(false);
  await flush();
  await flush();
  expect(capture(reminder)).toBe(false);
  // Another source makes another click. It is never flushed within its day, so it is missing from
  // the list at the end.
  expect(capture(`${reminder}&utm_medium=sms`)).toBe(true);
  // One millisecond past the lifetime; at exactly one day the click would still be known.
  clock.now += DAY_MS + 1;
  expect(capture(reminder)).toBe(true);
  await flush();
  expect(sent).toEqual(["day_3 email", "day_3 email"]);
});

// Steps 0 to 20 make 21 clicks, so the oldest, day_0, falls out.
it("keeps the newest twenty", async () => {
  const { capture, flush, sent } = createTracker();
  for (let step = 0; step <= 20; step += 1) capture(reminder.replace("day_3", `day_${step}`));
  await flush();
  expect([sent.length, sent[0]]).toEqual([20, "day_1 email"]);
});
