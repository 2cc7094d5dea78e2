/*
 * Runs the platform clock against a made-up real time, with this machine's own clock right, an
 * hour ahead or a day behind. Each simulated request moves the real time by half its duration
 * before and after the answer is dated, so both legs of the trip count. After each answer the
 * clock may be off by less than 1.5 seconds.
 */
import { expect, it } from "vitest";
import { createPlatformClock } from "./index";

const MINUTE_MS = 60_000;
const NOON = Date.parse("2026-05-04T12:00:00Z");

it.each([
  { name: "a right clock", aheadMs: 0 },
  { name: "a clock an hour ahead", aheadMs: 60 * MINUTE_MS },
  { name: "a clock a day behind", aheadMs: -24 * 60 * MINUTE_MS },
])("tells the platform's time in spite of $name, steadily", async ({ aheadMs }) => {
  // Starts 400 ms into a second because toUTCString drops the milliseconds: the first answer is
  // dated at NOON + 550 but says NOON.
  let real = NOON + 400;
  const clock = createPlatformClock(() => real + aheadMs);
  const errors: number[] = [];
  for (const tookMs of [300, 5_000, 20, 900, 2_500]) {
    await clock.listen(async () => {
      real += tookMs / 2;
      const headers = { date: new Date(real).toUTCString() };
      real += tookMs / 2;
      return new Response(null, { headers });
    });
    errors.push(clock.now() - real);
    real += MINUTE_MS;
  }
  expect(Math.max(...errors.map(Math.abs))).toBeLessThan(1_500);
  // With a right clock an offset of 0 fits each of the answers, so it must not move at all, not
  // even by the cut-off milliseconds.
  if (aheadMs === 0) expect(errors).toEqual([0, 0, 0, 0, 0]);

  // An answer without a time, as from a machine between, changes nothing.
  const before = clock.now();
  await clock.listen(async () => new Response());
  expect(clock.now()).toBe(before);
});
