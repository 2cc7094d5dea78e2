/*
 * Treats the clock as an outside store: a chain of timers announces each new second, and the
 * snapshot works out the seconds left from the present time, so a late timer can't make the count
 * drift.
 */
import { useCallback, useSyncExternalStore } from "react";
import { platformNow } from "#app/runtime";
import { resendSecondsLeft, untilNextSecondMs } from "../rules/resend-countdown";

/** Counts the seconds down until an invitation to a phone may be sent again. */
export function usePhoneInvitationResendCountdown(resendAvailableAt: string | null | undefined): number {
  const subscribe = useCallback(
    (onChange: () => void) => {
      let timer: ReturnType<typeof setTimeout> | undefined;
      const wait = () => {
        // At zero no timer is set, which ends the chain.
        if (resendSecondsLeft(resendAvailableAt, platformNow()) === 0) return;
        timer = setTimeout(
          () => {
            onChange();
            wait();
          },
          untilNextSecondMs(resendAvailableAt, platformNow()),
        );
      };
      wait();
      return () => clearTimeout(timer);
    },
    [resendAvailableAt],
  );
  return useSyncExternalStore(
    subscribe,
    () => resendSecondsLeft(resendAvailableAt, platformNow()),
    () => 0,
  );
}
