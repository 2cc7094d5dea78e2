/*
 * Gives short status messages for the booking form, either boxed with an optional action or as a
 * line with a spinner.
 */
import type { ReactNode } from "react";
import { cn, Spinner } from "#ui/foundation";

/**
 * The keys double as the allowed values of tone, so a new entry here is at once a tone that
 * callers can use.
 */
const TONES = {
  plain: "border-trovela-creme-dark/70 bg-white",
  warning: "border-amber-border bg-amber-surface",
};

type BookingNoticeProps = { tone?: keyof typeof TONES; action?: ReactNode; children: ReactNode };

/** One line above the form, with what can be done about it. */
export const BookingNotice = ({ tone = "plain", action, children }: BookingNoticeProps) => (
  <div
    role="status"
    className={cn("flex flex-wrap items-center gap-x-4 gap-y-2 rounded-xl border px-4 py-3 text-sm", TONES[tone])}
  >
    <p className="min-w-0 flex-1 basis-60">{children}</p>
    {action}
  </div>
);

export const BookingWaiting = ({ children }: { children: ReactNode }) => (
  <p role="status" className="flex items-center gap-2 text-sm text-trovela-grey">
    <Spinner className="size-4" />
    {children}
  </p>
);
