/*
 * Keeps the time of the last send and recounts every second how long the user has to wait. Calling
 * begin stamps a new time, which replaces the running timer.
 */
import { useEffect, useState } from "react";
import { platformNow } from "#app/runtime";
import { secondsUntilResend } from "../rules/phone-otp-delivery";

const nowInSeconds = () => platformNow() / 1000;

/** Counts down until another code may be sent. */
export function useResendWait() {
  const [lastSentAt, setLastSentAt] = useState(0);
  const [seconds, setSeconds] = useState(0);
  useEffect(() => {
    const count = () => setSeconds(secondsUntilResend(lastSentAt, nowInSeconds()));
    count();
    // Zero means that no code was sent yet, so one count is enough.
    if (lastSentAt === 0) return;
    const timer = setInterval(count, 1000);
    return () => clearInterval(timer);
  }, [lastSentAt]);
  return { seconds, begin: () => setLastSentAt(nowInSeconds()) };
}
