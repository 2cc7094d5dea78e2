/*
 * Shows a value beside a button that writes it to the platform's clipboard. A successful write
 * switches icon and label, and an effect switches them back after a moment.
 */
import { Check, Copy } from "lucide-react";
import { useEffect, useState } from "react";
import { useDashboardPlatform } from "#app/runtime";

/**
 * In milliseconds, counted from the first press: another press within that time leaves the state
 * as it is and does not restart the timer.
 */
const DONE_MS = 1500;

type CopyableValueProps = { value: string; copyLabel: string; copiedLabel: string };

/** A value that is typed into a banking app: shown, and copied with one press. */
export function CopyableValue({ value, copyLabel, copiedLabel }: CopyableValueProps) {
  const { clipboard } = useDashboardPlatform();
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), DONE_MS);
    // Stops the timer when the component goes away first.
    return () => clearTimeout(timer);
  }, [isCopied]);
  const Icon = isCopied ? Check : Copy;
  // A refused write is swallowed, and the unchanged icon is the only sign of it. The label names
  // the value, so that several such buttons on one card can be told apart.
  return (
    <span className="inline-flex items-center gap-1">
      <span className="break-all tabular-nums">{value}</span>
      <button
        type="button"
        aria-label={`${isCopied ? copiedLabel : copyLabel}: ${value}`}
        className="inline-flex size-8 shrink-0 cursor-pointer items-center justify-center rounded-md text-trovela-grey outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue"
        onClick={() =>
          clipboard.writeText(value).then(
            () => setCopied(true),
            () => undefined,
          )
        }
      >
        <Icon aria-hidden="true" className="size-4" />
      </button>
    </span>
  );
}
