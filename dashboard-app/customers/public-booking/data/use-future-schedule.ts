/*
 * Checks the chosen pickup at once, at each full minute, and whenever the window gains focus or
 * the tab becomes visible. A pickup that normalizing changes is handed back through onChange.
 */
import { useEffect, useEffectEvent } from "react";
import { platformDate, platformNow } from "#app/runtime";
import { type BookingSchedule, normalizeBookingSchedule } from "../rules/public-booking-form";

const MINUTE_MS = 60_000;

/** Keeps the pickup in the future while the page stays open. */
export function useFutureSchedule(
  { scheduledDate, selectedTime }: BookingSchedule,
  onChange: (schedule: BookingSchedule) => void,
  isEnabled: boolean,
): void {
  const refresh = useEffectEvent(() => {
    const next = normalizeBookingSchedule({ scheduledDate, selectedTime }, platformDate());
    // A new schedule restarts the effect, which checks again at once. Reporting real differences
    // alone lets that come to rest.
    if (next.scheduledDate !== scheduledDate || next.selectedTime !== selectedTime) onChange(next);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another pickup is checked at once.
  useEffect(() => {
    if (!isEnabled) return;
    let timer = 0;
    const tick = () => {
      refresh();
      // Aims at the next full minute: 20 seconds into a minute the remainder is 20,000, so it
      // waits 40,000 ms.
      timer = window.setTimeout(tick, MINUTE_MS - (platformNow() % MINUTE_MS));
    };
    const whenSeen = () => document.visibilityState === "visible" && refresh();
    tick();
    window.addEventListener("focus", refresh);
    document.addEventListener("visibilitychange", whenSeen);
    return () => {
      window.clearTimeout(timer);
      window.removeEventListener("focus", refresh);
      document.removeEventListener("visibilitychange", whenSeen);
    };
  }, [isEnabled, scheduledDate, selectedTime]);
}
